/** The levels that the linearity of a pedal can have. */
const pedalLevels = [-3, -2, -1, 0, 1, 2, 3];

/**
 * Settings for the D-pad and two pedals. No driver uses them yet. The percentages are assumptions: ask the maker before
 * sending them.
 */
export const crossKeyTables = {
  /**
   * How far the D-pad has to move at each of six levels, in per cent of its travel: from `on`, a direction is pressed,
   * and below `off`, it's released again. `on45` and `off45` are the same for diagonals.
   */
  DPad: {
    on: [20, 30, 40, 50, 60, 70],
    off: [10, 20, 30, 40, 50, 60],
    on45: [14, 21, 28, 35, 42, 49],
    off45: [7, 14, 21, 28, 35, 42],
  },
  LeftPedal: pedalLevels,
  RightPedal: pedalLevels,
};
