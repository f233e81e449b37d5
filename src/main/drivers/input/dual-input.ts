import type { DualGamepadState } from '#common/records/gamepad.ts';
import { backKeys, inputParser, usualKeys, type InputLayout, type InputParser } from './input-report.ts';

/** Where these controllers tell what is really pressed. */
const REAL_KEYS = 58;
const { buttons } = usualKeys(REAL_KEYS);

/** The second and third pair on the back. */
export const secondBackKeys: InputLayout['buttons'] = {
  FL2: [63, 1],
  FR2: [63, 2],
  FL3: [63, 4],
  FR3: [63, 8],
};

/** Reads controllers that report their controls twice: as they map them, and as they are. */
export function dualInput(
  original: Pick<InputLayout, 'axes' | 'triggers'>,
  /** Besides those that every such controller has. */
  extraKeys: InputLayout['buttons'],
): InputParser<DualGamepadState> {
  const length = 64;
  const real = { ...backKeys, ...extraKeys, RealOptions: buttons.Options!, RealB: buttons.CIR! };
  const parserOf = (keysAt: number, parts: typeof original): ReturnType<typeof inputParser> => {
    const keys = usualKeys(keysAt);
    return inputParser({ length, ...keys, ...parts, buttons: { ...keys.buttons, ...real } });
  };
  const mapped = parserOf(5, { axes: [[1], [2], [3], [4]], triggers: [8, 9] });
  const unmapped = parserOf(REAL_KEYS, original);
  return {
    length,
    places: [...new Set([...mapped.places, ...unmapped.places])],
    isKeyChanged: (before, report) =>
      mapped.isKeyChanged(before, report) || unmapped.isKeyChanged(before, report),
    parse: (report) => ({ Mapped: mapped.parse(report), Original: unmapped.parse(report) }),
  };
}
