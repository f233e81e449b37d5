const labels = ['256', '128', '64', '32', '<16'];

/** What the bubble of the resolution slider shows for one of its steps. */
export const formatStickResolutionBubble = (step: number, prefix = ''): string =>
  `${prefix}${labels[step] ?? step}`;
