import { highByteFirst } from './bytes.ts';
import { functionKeyPosition, type KeyLayout } from './keys.ts';

/** One press of a key. Times are those of `performance.now()`. */
interface RecordedStep {
  code: number;
  pressedAt: number;
  /** When the key was released. Undefined while it's held. */
  releasedAt?: number;
}

/** Positions in the bytes that an image has for a function key. */
const FLAGS_AT = 7;
const STEP_COUNT_AT = 10;
const STEPS_AT = 11;
/** A step has the code of its key, then two bytes for how long the key is held, and two for the pause after that. */
const STEP_LENGTH = 5;
const PAUSE_LENGTH = 2;
/** The bit among the flags that makes the key play its macro. */
const IS_ENABLED = 1;

/** Two bytes are enough for 65 seconds. Longer durations are cut off. */
const durationBytes = (milliseconds: number): number[] =>
  highByteFirst(Math.min(Math.round(milliseconds), 0xffff));

/** Converts steps into bytes of an image. A step that overlaps with the next one has no pause after it. */
const encodeSteps = (steps: readonly RecordedStep[]): number[] =>
  steps.flatMap(({ code, pressedAt, releasedAt = pressedAt }, index) => {
    const nextPressedAt = steps[index + 1]?.pressedAt ?? releasedAt;
    const holdTime = releasedAt - pressedAt;
    const pause = Math.max(nextPressedAt - releasedAt, 0);
    return [code, ...durationBytes(holdTime), ...durationBytes(pause)];
  });

/** Records the keys that a player presses as the steps of a macro. */
export class MacroRecording {
  readonly #steps: RecordedStep[] = [];

  constructor(
    /** The key that gets the macro. */
    readonly key: string,
    /** Returns the code of a key. Undefined for keys that macros can't press. */
    private readonly codeOf: (key: string) => number | undefined,
  ) {}

  /** Begins a step for each new key, and ends those of released keys. Call this whenever the pressed keys change. */
  followKeys(pressedKeys: ReadonlySet<string>): void {
    const now = performance.now();
    const pressedCodes = [...pressedKeys].map(this.codeOf).filter((code) => code !== undefined);
    const unfinishedSteps = this.#steps.filter(({ releasedAt }) => releasedAt === undefined);
    for (const step of unfinishedSteps) if (!pressedCodes.includes(step.code)) step.releasedAt = now;
    for (const code of pressedCodes) {
      const isNew = !unfinishedSteps.some((step) => step.code === code);
      if (isNew) this.#steps.push({ code, pressedAt: now });
    }
  }

  /** Ends the recording by releasing all keys. */
  finish(): readonly RecordedStep[] {
    this.followKeys(new Set());
    return this.#steps;
  }

  /** Writes the macro into an image, and returns the changed range. Without any pressed key, nothing changes. */
  writeTo(image: Uint8Array, layout: KeyLayout): { offset: number; length: number } | undefined {
    if (this.#steps.length === 0) return undefined;
    const keyAt = functionKeyPosition(this.key, layout);
    const keyBytes = image.subarray(keyAt, keyAt + layout.functionKeyLength);
    const roomForSteps = keyBytes.length - STEPS_AT;
    // Each step ends with a pause. That of the last step isn't needed, and is cut off if it doesn't fit.
    const maxSteps = Math.floor((roomForSteps + PAUSE_LENGTH) / STEP_LENGTH);
    const steps = this.finish().slice(0, maxSteps);
    const stepBytes = encodeSteps(steps).slice(0, roomForSteps);

    // Removes the previous macro, which can be longer.
    keyBytes.fill(0, STEP_COUNT_AT);
    keyBytes[FLAGS_AT]! |= IS_ENABLED;
    keyBytes[STEP_COUNT_AT] = steps.length;
    keyBytes.set(stepBytes, STEPS_AT);
    return { offset: keyAt + FLAGS_AT, length: keyBytes.length - FLAGS_AT };
  }
}
