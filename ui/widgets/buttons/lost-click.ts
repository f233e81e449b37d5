/** Calls `tap` if the mouse is released over a button that was covered meanwhile: the browser then sends no click. */
export function catchLostClick({ currentTarget }: MouseEvent, tap: () => void): void {
  const button = currentTarget as Element;
  const { left, right, top, bottom } = button.getBoundingClientRect();
  const onRelease = ({ target: releasedElement, clientX: x, clientY: y }: MouseEvent): void => {
    const isInsideButton = x >= left && x <= right && y >= top && y <= bottom;
    const isButtonCovered = !button.contains(releasedElement as Node);
    if (isInsideButton && isButtonCovered) tap();
  };
  // Only the next release counts, wherever the pointer is then.
  window.addEventListener('mouseup', onRelease, { capture: true, once: true });
}
