/** The large surfaces that fade from one theme's background to the next. */
export const surfaces = ['app', 'appbar', 'topbar', 'bottom'] as const;
export type Surface = (typeof surfaces)[number];

export const properties = ['bg', 'bg-size', 'bg-position', 'bg-repeat'] as const;
type Property = (typeof properties)[number];

export const current = (surface: Surface, property: Property): string => `--${surface}-${property}`;
export const previous = (surface: Surface, property: Property): string =>
  `--theme-transition-${surface}-${property}-old`;
