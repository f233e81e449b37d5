const pedalLevels = [-3, -2, -1, 0, 1, 2, 3];

/**
 * For controllers that press the D-pad, or a pedal, by how far something is moved. No driver serves one yet. The
 * percentages are assumed: ask the maker before any controller gets them.
 */
export const crossKeyTables = {
  /**
   * In per cent of the way, from the lightest level to the firmest. A key is released later than it was pressed, so
   * that it never flickers; and on a diagonal, each axis goes less far.
   */
  DPad: {
    on: [20, 30, 40, 50, 60, 70],
    off: [10, 20, 30, 40, 50, 60],
    on45: [14, 21, 28, 35, 42, 49],
    off45: [7, 14, 21, 28, 35, 42],
  },
  /** How evenly a pedal answers: 0 is a straight line. */
  LeftPedal: pedalLevels,
  RightPedal: pedalLevels,
};
