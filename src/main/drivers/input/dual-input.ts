import type { DualGamepadState } from '#common/records/gamepad.ts';
import { backKeys, inputParser, usualKeys, type InputLayout, type InputParser } from './input-report.ts';

/** Where reports hold the keys as they are mapped, and where as they are pressed. Byte offsets. */
const MAPPED_KEYS_AT = 5;
const PRESSED_KEYS_AT = 58;
const pressedButtons = usualKeys(PRESSED_KEYS_AT).buttons;

/** The second and third pair of keys on the back. */
export const secondBackKeys: InputLayout['buttons'] = {
  FL2: [63, 1],
  FR2: [63, 2],
  FL3: [63, 4],
  FR3: [63, 8],
};

/** Creates the parser for controllers that report their controls twice: after their mapping, and as they really are. */
export function dualInput(
  /** Where the report holds the sticks and triggers as they really are. */
  original: Pick<InputLayout, 'axes' | 'triggers'>,
  /** The model's keys besides those that all these controllers have. */
  extraKeys: InputLayout['buttons'],
): InputParser<DualGamepadState> {
  const length = 64;
  /** These keys are part of both states, always as they are pressed. */
  const unmappedKeys = {
    ...backKeys,
    ...extraKeys,
    RealOptions: pressedButtons.Options!,
    RealB: pressedButtons.CIR!,
  };
  const createParser = (keysAt: number, axesAndTriggers: typeof original): ReturnType<typeof inputParser> => {
    const { hat, buttons } = usualKeys(keysAt);
    return inputParser({ length, hat, ...axesAndTriggers, buttons: { ...buttons, ...unmappedKeys } });
  };
  const mapped = createParser(MAPPED_KEYS_AT, { axes: [[1], [2], [3], [4]], triggers: [8, 9] });
  const unmapped = createParser(PRESSED_KEYS_AT, original);
  return {
    length,
    offsets: [...new Set([...mapped.offsets, ...unmapped.offsets])],
    isKeyChanged: (reportBefore, report) =>
      mapped.isKeyChanged(reportBefore, report) || unmapped.isKeyChanged(reportBefore, report),
    parse: (report) => ({ Mapped: mapped.parse(report), Original: unmapped.parse(report) }),
  };
}
