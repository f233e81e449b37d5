/** How many px of pointer events and element boxes one px of the page's styles covers. More than 1 in large windows. */
export const pageZoom = (): number => document.documentElement.currentCSSZoom;
