/**
 * Call when a button is pressed. If something covers the button before the mouse is released, the browser sends no
 * click. Then this calls `tap` instead.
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
