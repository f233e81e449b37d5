import { onScopeDispose, watch, type Ref } from 'vue';
import type { StickPosition } from '#common/records/gamepad.ts';
import { store } from '#ui/core/store/store.ts';
import { watchPixelSize } from '#ui/core/utils/watch-pixel-size.ts';
import { rafUpdater } from '#ui/core/utils/frame-updater.ts';

/** Width and height of the drawing, in its own units. The stick's range takes 100, the rest is room for the dot. */
const SIZE = 110;

/**
 * Draws the position of a stick: a line from the middle, and a dot at its end. They have the colours of the canvas's
 * CSS properties `color`, `fill` and `stroke`. Returns a function that draws a new position.
 *
 * This is a canvas, as moving elements would make the browser compute styles and layers again in every frame.
 */
export function useNeedle(
  canvas: Readonly<Ref<HTMLCanvasElement | null>>,
): (position: StickPosition) => void {
  let position: StickPosition = { x: 0, y: 0 };
  let [lineColour, dotColour, edgeColour] = ['', '', ''];
  let context: CanvasRenderingContext2D | null = null;

  /** Runs in every frame. */
  function draw(): void {
    if (!context) return;
    const [x, y] = [50 * position.x, 50 * position.y];
    context.clearRect(-SIZE / 2, -SIZE / 2, SIZE, SIZE);
    context.beginPath();
    context.moveTo(0, 0);
    context.lineTo(x, y);
    context.lineWidth = 1.5;
    context.strokeStyle = lineColour;
    context.stroke();
    context.beginPath();
    context.arc(x, y, 4, 0, 2 * Math.PI);
    context.fillStyle = dotColour;
    context.fill();
    context.lineWidth = 1;
    context.strokeStyle = edgeColour;
    context.stroke();
  }

  function updateColours(): void {
    if (context)
      ({ color: lineColour, fill: dotColour, stroke: edgeColour } = getComputedStyle(context.canvas));
    draw();
  }

  const resize = (width: number, height: number): void => {
    context = Object.assign(canvas.value!, { width, height }).getContext('2d');
    context?.setTransform(width / SIZE, 0, 0, height / SIZE, width / 2, height / 2);
    updateColours();
  };
  watchPixelSize(() => canvas.value, resize);
  // A new theme's colours apply from the next frame on.
  const { schedule, cancel } = rafUpdater(updateColours);
  watch(() => store.getters.getEffectiveTheme, schedule);
  onScopeDispose(cancel);

  return (newPosition) => {
    position = newPosition;
    draw();
  };
}
