/** The size of one px of the page's styles, in px of pointer events. In large windows, `base.css` enlarges the page. */
export const pageZoom = (): number => document.documentElement.currentCSSZoom;
