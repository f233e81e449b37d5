/** The resolutions of a stick, by the steps of the slider. */
const labels = ['256', '128', '64', '32', '<16'];

export const formatStickResolutionBubble = (step: number, prefix = ''): string =>
  `${prefix}${labels[step] ?? step}`;
