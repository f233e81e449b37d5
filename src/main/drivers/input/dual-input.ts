import type { DualGamepadState, GamepadState } from '#common/records/gamepad.ts';
import { backKeys, inputParser, usualKeys, type InputLayout, type InputParser } from './input-report.ts';

/** Where the reports hold the keys: first after the player's key mappings, and then as they are really pressed. */
const MAPPED_KEYS_AT = 5;
const ORIGINAL_KEYS_AT = 58;
const originalButtons = usualKeys(ORIGINAL_KEYS_AT).buttons;

/** The second and third pair of keys on the back. */
export const secondBackKeys: InputLayout['buttons'] = {
  FL2: [63, 1],
  FR2: [63, 2],
  FL3: [63, 4],
  FR3: [63, 8],
};

/** Combines the parsers for both states in a report: the one after the player's key mappings, and the one before them. */
export const dualParser = (
  mapped: InputParser<GamepadState>,
  original: InputParser<GamepadState>,
): InputParser<DualGamepadState> => ({
  length: mapped.length,
  offsets: [...new Set([...mapped.offsets, ...original.offsets])],
  isKeyChanged: (reportBefore, report) =>
    mapped.isKeyChanged(reportBefore, report) || original.isKeyChanged(reportBefore, report),
  parse: (report) => ({ Mapped: mapped.parse(report), Original: original.parse(report) }),
});

type AxesAndTriggers = Pick<InputLayout, 'axes' | 'triggers'>;

/** Where the reports of all models with dual input hold the sticks and triggers after the player's mappings. */
const mappedAxesAndTriggers: AxesAndTriggers = { axes: [[1], [2], [3], [4]], triggers: [8, 9] };

/**
 * Returns the parser for reports that hold the state of the controls twice: `Original` is the state before the player's
 * key mappings, and `Mapped` the one after them.
 */
export function dualInput(
  /** Where the reports of the model hold the original state of the sticks and triggers. */
  originalAxesAndTriggers: AxesAndTriggers,
  /** The keys that only some models have, besides `usualKeys` and `backKeys`. */
  extraKeys: InputLayout['buttons'],
): InputParser<DualGamepadState> {
  const length = 64;
  /** These keys are in both states as they are really pressed. */
  const keysWithoutMapping = {
    ...backKeys,
    ...extraKeys,
    // The player operates the program with Options and B, whatever these keys are mapped to.
    RealOptions: originalButtons.Options!,
    // `usualKeys` calls the key B `CIR`, as other controllers have a circle in its place.
    RealB: originalButtons.CIR!,
  };
  const createParser = (keysAt: number, axesAndTriggers: AxesAndTriggers): InputParser<GamepadState> => {
    const { hat, buttons } = usualKeys(keysAt);
    return inputParser({ length, hat, ...axesAndTriggers, buttons: { ...buttons, ...keysWithoutMapping } });
  };
  return dualParser(
    createParser(MAPPED_KEYS_AT, mappedAxesAndTriggers),
    createParser(ORIGINAL_KEYS_AT, originalAxesAndTriggers),
  );
}
