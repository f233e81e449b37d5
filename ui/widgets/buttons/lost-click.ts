/**
 * For a button's press: when something has come to lie over the button until the release, no click
 * follows, and `tap` is called in its place.
 */
export function catchLostClick({ currentTarget }: MouseEvent, tap: () => void): void {
  const button = currentTarget as Element;
  const { left, right, top, bottom } = button.getBoundingClientRect();
  const release = ({ target, clientX: x, clientY: y }: MouseEvent): void => {
    const isInside = x >= left && x <= right && y >= top && y <= bottom;
    if (isInside && !button.contains(target as Node)) tap();
  };
  window.addEventListener('mouseup', release, { capture: true, once: true });
}
