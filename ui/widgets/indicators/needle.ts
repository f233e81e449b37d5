import { onScopeDispose, watch, type Ref } from 'vue';
import type { StickPosition } from '#common/records/gamepad.ts';
import { store } from '#ui/core/store/store.ts';
import { followPixels } from '#ui/core/utils/follow-pixels.ts';
import { rafUpdater } from '#ui/core/utils/frame-updater.ts';

/** Around the way of the stick, which is 100 across, there is room for the dot. */
const SIZE = 110;

/**
 * Draws a line from the middle to a stick, and a dot at its end, in the canvas's own `color`, `fill` and `stroke`. With
 * every frame of moved elements, their styles would be worked out and the page's layers put together anew.
 */
export function useNeedle(
  canvas: Readonly<Ref<HTMLCanvasElement | null>>,
): (position: StickPosition) => void {
  let position: StickPosition = { x: 0, y: 0 };
  let [line, dot, edge] = ['', '', ''];
  let context: CanvasRenderingContext2D | null = null;

  /** Runs with every frame. */
  function draw(): void {
    if (!context) return;
    const [x, y] = [50 * position.x, 50 * position.y];
    context.clearRect(-SIZE / 2, -SIZE / 2, SIZE, SIZE);
    context.beginPath();
    context.moveTo(0, 0);
    context.lineTo(x, y);
    context.lineWidth = 1.5;
    context.strokeStyle = line;
    context.stroke();
    context.beginPath();
    context.arc(x, y, 4, 0, 2 * Math.PI);
    context.fillStyle = dot;
    context.fill();
    context.lineWidth = 1;
    context.strokeStyle = edge;
    context.stroke();
  }

  function drawAnew(): void {
    if (context) ({ color: line, fill: dot, stroke: edge } = getComputedStyle(context.canvas));
    draw();
  }

  const fit = (width: number, height: number): void => {
    context = Object.assign(canvas.value!, { width, height }).getContext('2d');
    context?.setTransform(width / SIZE, 0, 0, height / SIZE, width / 2, height / 2);
    drawAnew();
  };
  followPixels(() => canvas.value, fit);
  // The page has the new theme's colours by the next frame.
  const { schedule, cancel } = rafUpdater(drawAnew);
  watch(() => store.getters.getEffectiveTheme, schedule);
  onScopeDispose(cancel);

  return (next) => {
    position = next;
    draw();
  };
}
