/** A hand is never quite still: so few px are a click. */
const JITTER = 3;

/** For a press: whether the pointer drags what was pressed, as it has been farther away since. */
export function dragFrom(press: PointerEvent): (event: PointerEvent) => boolean {
  let isDrag = false;
  return ({ clientX, clientY }) =>
    (isDrag ||= Math.hypot(clientX - press.clientX, clientY - press.clientY) >= JITTER);
}
