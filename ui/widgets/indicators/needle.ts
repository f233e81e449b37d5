import { onScopeDispose, watch, type Ref } from 'vue';
import type { StickPosition } from '#common/records/gamepad.ts';
import { store } from '#ui/core/store/store.ts';
import { watchPixelSize } from '#ui/core/utils/watch-pixel-size.ts';
import { rafUpdater } from '#ui/core/utils/frame-updater.ts';

/** The distance from the middle to the dot when the stick is tilted all the way, in units of the drawing. */
const RANGE_RADIUS = 50;
/** The width and the height of the drawing, with some room for the dot around the stick's range. */
const SIZE = 110;
const DOT_RADIUS = 4;

/**
 * Returns a function that draws a stick's position on a canvas. This is faster than moving elements, for which the
 * browser would compute the styles in every frame.
 */
export function useNeedle(
  canvas: Readonly<Ref<HTMLCanvasElement | null>>,
): (position: StickPosition) => void {
  let position: StickPosition = { x: 0, y: 0 };
  let [lineColour, dotColour, edgeColour] = ['', '', ''];
  let context: CanvasRenderingContext2D | null = null;

  /** Draws the line and the dot. Called in every frame while the stick moves. */
  function draw(): void {
    if (!context) return;
    // The middle of the canvas is at 0, 0. Both for sticks and on canvases, y goes down.
    const [x, y] = [RANGE_RADIUS * position.x, RANGE_RADIUS * position.y];
    context.clearRect(-SIZE / 2, -SIZE / 2, SIZE, SIZE);

    context.beginPath();
    context.moveTo(0, 0);
    context.lineTo(x, y);
    context.lineWidth = 1.5;
    context.strokeStyle = lineColour;
    context.stroke();

    context.beginPath();
    context.arc(x, y, DOT_RADIUS, 0, 2 * Math.PI);
    context.fillStyle = dotColour;
    context.fill();
    context.lineWidth = 1;
    context.strokeStyle = edgeColour;
    context.stroke();
  }

  function updateColours(): void {
    if (!context) return;
    const { color, fill, stroke } = getComputedStyle(context.canvas);
    [lineColour, dotColour, edgeColour] = [color, fill, stroke];
    draw();
  }

  /** Sets the size of the canvas, in pixels of the screen. This empties the canvas, so everything is drawn again. */
  function resize(width: number, height: number): void {
    context = Object.assign(canvas.value!, { width, height }).getContext('2d');
    // Makes the canvas `SIZE` units wide and high, and puts 0, 0 in its middle.
    context?.setTransform(width / SIZE, 0, 0, height / SIZE, width / 2, height / 2);
    updateColours();
  }
  watchPixelSize(() => canvas.value, resize);
  // When the player switches the theme, the styles only have the new colours in the next frame.
  const { schedule, cancel } = rafUpdater(updateColours);
  watch(() => store.getters.getEffectiveTheme, schedule);
  onScopeDispose(cancel);

  return (newPosition) => {
    position = newPosition;
    draw();
  };
}
