/** A press that moves the pointer by less than this, in px, is a click: hands are never quite still. */
const DRAG_DISTANCE = 3;

/**
 * Takes the event of a press. Returns a function that tells for each later event of the pointer whether it is dragging:
 * true as soon as the pointer has moved far enough, and from then on.
 */
export function dragFrom(press: PointerEvent): (event: PointerEvent) => boolean {
  let isDragging = false;
  return ({ clientX, clientY }) =>
    (isDragging ||= Math.hypot(clientX - press.clientX, clientY - press.clientY) >= DRAG_DISTANCE);
}
