import { functionAt, type KeyLayout } from './keys.ts';

interface RecordedStep {
  code: number;
  from: number;
  until?: number;
}

/** Places in a function key's part of the image. */
const FLAGS_AT = 7;
const COUNT_AT = 10;
const STEPS_AT = 11;
const STEP_LENGTH = 5;
const ON = 1;

function twoBytes(milliseconds: number): number[] {
  const value = Math.min(Math.round(milliseconds), 0xffff);
  return [value >> 8, value & 255];
}

/** Listens to the keys until the macro is complete. */
export class MacroRecording {
  readonly #steps: RecordedStep[] = [];

  constructor(
    readonly key: string,
    /** Undefined for a key that no macro can press. */
    private readonly codeOf: (key: string) => number | undefined,
  ) {}

  listen(pressed: ReadonlySet<string>): void {
    const now = performance.now();
    const codes = [...pressed].map(this.codeOf).filter((code) => code !== undefined);
    const held = this.#steps.filter(({ until }) => until === undefined);
    for (const step of held) if (!codes.includes(step.code)) step.until = now;
    for (const code of codes)
      if (!held.some((step) => step.code === code)) this.#steps.push({ code, from: now });
  }

  /** Until now, with all keys released. */
  steps(): readonly RecordedStep[] {
    this.listen(new Set());
    return this.#steps;
  }

  /** Puts the macro into a profile and gives the part that changed. Without steps there is none. */
  store(profile: Uint8Array, layout: KeyLayout): { offset: number; length: number } | undefined {
    if (!this.#steps.length) return undefined;
    const at = functionAt(this.key, layout);
    const part = profile.subarray(at, at + layout.functionLength);
    // The last one has no room for its delay.
    const steps = this.steps().slice(0, Math.ceil((part.length - STEPS_AT) / STEP_LENGTH));
    const bytes = steps.flatMap(({ code, from, until = from }, index) => {
      const next = steps[index + 1]?.from ?? until;
      return [code, ...twoBytes(until - from), ...twoBytes(Math.max(next - until, 0))];
    });
    part[FLAGS_AT]! |= ON;
    part.fill(0, COUNT_AT);
    part.set([steps.length, ...bytes].slice(0, part.length - COUNT_AT), COUNT_AT);
    return { offset: at + FLAGS_AT, length: part.length - FLAGS_AT };
  }
}
