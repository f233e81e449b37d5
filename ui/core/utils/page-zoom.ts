/** In a large window, how much larger a px of the page's styles is than one of events and of what elements cover. */
export const pageZoom = (): number => document.documentElement.currentCSSZoom;
