import { functionKeyOffset, type KeyLayout } from './keys.ts';

interface RecordedStep {
  code: number;
  pressedAt: number;
  releasedAt?: number;
}

/** Offsets in a function key's part of the profile image. */
const FLAGS_AT = 7;
const COUNT_AT = 10;
const STEPS_AT = 11;
const STEP_LENGTH = 5;
const ENABLED = 1;

function twoBytes(milliseconds: number): number[] {
  const value = Math.min(Math.round(milliseconds), 0xffff);
  return [value >> 8, value & 255];
}

/** Records the keys that are pressed as the steps of a macro. */
export class MacroRecording {
  readonly #steps: RecordedStep[] = [];

  constructor(
    readonly key: string,
    /** Returns the code of a key, or undefined if macros can't press it. */
    private readonly codeOf: (key: string) => number | undefined,
  ) {}

  /** Call whenever other keys are pressed. */
  followKeys(pressed: ReadonlySet<string>): void {
    const now = performance.now();
    const codes = [...pressed].map(this.codeOf).filter((code) => code !== undefined);
    const held = this.#steps.filter(({ releasedAt }) => releasedAt === undefined);
    for (const step of held) if (!codes.includes(step.code)) step.releasedAt = now;
    for (const code of codes)
      if (!held.some((step) => step.code === code)) this.#steps.push({ code, pressedAt: now });
  }

  /** Ends the recording by releasing all keys, and returns its steps. */
  finish(): readonly RecordedStep[] {
    this.followKeys(new Set());
    return this.#steps;
  }

  /** Writes the macro into a profile, and returns the range that has changed. Undefined if no key was pressed. */
  writeTo(profile: Uint8Array, layout: KeyLayout): { offset: number; length: number } | undefined {
    if (!this.#steps.length) return undefined;
    const keyOffset = functionKeyOffset(this.key, layout);
    const keyBytes = profile.subarray(keyOffset, keyOffset + layout.functionKeyLength);
    // The last step that fits has no room for its delay.
    const steps = this.finish().slice(0, Math.ceil((keyBytes.length - STEPS_AT) / STEP_LENGTH));
    const bytes = steps.flatMap(({ code, pressedAt, releasedAt = pressedAt }, index) => {
      const nextPressedAt = steps[index + 1]?.pressedAt ?? releasedAt;
      return [
        code,
        ...twoBytes(releasedAt - pressedAt),
        ...twoBytes(Math.max(nextPressedAt - releasedAt, 0)),
      ];
    });
    keyBytes[FLAGS_AT]! |= ENABLED;
    keyBytes.fill(0, COUNT_AT);
    keyBytes.set([steps.length, ...bytes].slice(0, keyBytes.length - COUNT_AT), COUNT_AT);
    return { offset: keyOffset + FLAGS_AT, length: keyBytes.length - FLAGS_AT };
  }
}
