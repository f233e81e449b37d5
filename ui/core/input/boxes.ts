import { clamp } from '../utils/numbers.ts';
import { getFocusableEls } from './focus.ts';

export type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

/** Returns the part of a box that lies inside an area. If no part does, the result has no width or no height. */
const clip = ({ left, top, right, bottom }: Box, area: Box): Box => ({
  left: clamp(left, area.left, area.right),
  top: clamp(top, area.top, area.bottom),
  right: clamp(right, area.left, area.right),
  bottom: clamp(bottom, area.top, area.bottom),
});

/**
 * A control with buttons inside is either a row, with a label beside its buttons, or a tile, with a heading above them.
 * Only the height tells them apart, so tiles must be at least four times as high as a button.
 */
const isRow = (control: DOMRect, firstButton: DOMRect): boolean => control.height < 4 * firstButton.height;

const firstButtonBox = (element: Element): DOMRect | undefined =>
  getFocusableEls(element)[0]?.getBoundingClientRect();

/**
 * The part of a control that a move of the focus aims at. Of a tile, this is only the part above its buttons: if the
 * buttons were inside this part, no move could lead from the tile to them.
 */
export function targetBox(element: Element): Box {
  const box = element.getBoundingClientRect();
  const { left, top, right, bottom } = box;
  const firstButton = firstButtonBox(element);
  const isTile = firstButton && !isRow(box, firstButton);
  if (!isTile) return { left, top, right, bottom };
  // At least 1 px high, as boxes without height count as hidden.
  return { left, top, right, bottom: Math.max(firstButton.top, top + 1) };
}

/**
 * Like `targetBox`, but for a row, this is only the part before its buttons. So a horizontal move can lead from a
 * button to its row.
 */
export function labelBox(element: Element): Box {
  const box = element.getBoundingClientRect();
  const firstButton = firstButtonBox(element);
  const isRowWithButtons = firstButton && isRow(box, firstButton);
  if (!isRowWithButtons) return targetBox(element);
  // At least 1 px wide, as boxes without width count as hidden.
  return { ...targetBox(element), right: Math.max(firstButton.left, box.left + 1) };
}

const unlimited: Box = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };

/**
 * Returns a function that reduces an element's box to the part that the containers around the element show. What `root`
 * hides still counts, as a move can scroll there. The function caches positions, so don't use it after something has
 * scrolled.
 */
export function visiblePartWithin(root: Element): (element: Element, box: Box) => Box {
  /** The area in which each container shows its contents. Many elements share their containers. */
  const visibleAreas = new Map<Element, Box>([[root, unlimited]]);
  const visibleAreaOf = (container: Element | null): Box => {
    if (!container) return unlimited;
    const knownArea = visibleAreas.get(container);
    if (knownArea) return knownArea;
    const outerArea = visibleAreaOf(container.parentElement);
    const showsOverflow = getComputedStyle(container).overflow === 'visible';
    const area = showsOverflow ? outerArea : clip(container.getBoundingClientRect(), outerArea);
    visibleAreas.set(container, area);
    return area;
  };
  return (element, box) => clip(box, visibleAreaOf(element.parentElement));
}

/**
 * Returns the outermost control that contains an element, but not the start of the move, such as the tile around a
 * button. If there is none, returns the element itself.
 */
export function outermostControl(element: Element, start: Element): Element {
  const outerControl = element.parentElement?.closest('.focusable');
  if (!outerControl || outerControl.contains(start)) return element;
  return outermostControl(outerControl, start);
}
