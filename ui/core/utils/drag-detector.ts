/** In px. A press that moves less is a click: hands are never quite still. */
const DRAG_DISTANCE = 3;

/**
 * Returns a function that tells for each later event of a press whether the player is dragging. From the start of the
 * drag on, it always returns true.
 */
export function dragDetector(press: PointerEvent): (event: PointerEvent) => boolean {
  let isDragging = false;
  return ({ clientX, clientY }) => {
    const distance = Math.hypot(clientX - press.clientX, clientY - press.clientY);
    if (distance >= DRAG_DISTANCE) isDragging = true;
    return isDragging;
  };
}
