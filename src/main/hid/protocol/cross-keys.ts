const pedalLevels = [-3, -2, -1, 0, 1, 2, 3];

/**
 * Settings for controllers that press the D-pad or a pedal depending on how far a control is moved. No driver uses them
 * yet. The percentages are assumptions: ask the maker before sending them to a controller.
 */
export const crossKeyTables = {
  /**
   * Where a direction is pressed (`on`) and released (`off`), in per cent of the travel, for each level from the
   * lightest to the firmest. The gap between the two keeps the key from flickering. The values for diagonals (`on45`,
   * `off45`) are lower, as each axis moves less there.
   */
  DPad: {
    on: [20, 30, 40, 50, 60, 70],
    off: [10, 20, 30, 40, 50, 60],
    on45: [14, 21, 28, 35, 42, 49],
    off45: [7, 14, 21, 28, 35, 42],
  },
  /** The levels of a pedal's response: 0 is linear. */
  LeftPedal: pedalLevels,
  RightPedal: pedalLevels,
};
