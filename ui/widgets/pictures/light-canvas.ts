import type { Ref } from 'vue';
import { followPixels } from '#ui/core/utils/follow-pixels.ts';
import { aroundKeys } from './around-keys.ts';
import { lampLines } from './lamps.ts';
import type { Light, LightColours } from './light-zones.ts';
import { lightLines, type LightLine } from './lights.ts';
import { boxAround, type Box, type Point } from './outline.ts';

/** How strongly a light shines on what lies beside it, and how far. */
interface Shine {
  most: number;
  reach: number;
}
const onShell: Shine = { most: 0.7, reach: 15 };
const onGlass: Shine = { most: 0.5, reach: 8 };

interface Lamp {
  line: LightLine;
  path: Path2D;
  shine: Shine;
  /** All that it shines on, in pixels of the screen. */
  ground: Box;
  /** Where its ground lies on a sheet, on which all lie side by side. */
  start: number;
}

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
type Fill = (line: LightLine) => string | CanvasGradient;

/** Where the picture's plane lies on the screen, in its pixels. */
interface Plane {
  scale: number;
  left: number;
  top: number;
}

/** From here on, the context draws on the plane, with this pixel of the screen in its corner. */
function drawFrom(context: Context, { scale, left, top }: Plane, x: number, y: number): void {
  context.setTransform(scale, 0, 0, scale, left - x, top - y);
}

function lampsOf(folder: string, { scale, left, top }: Plane): Lamp[] {
  const lines = lightLines(folder);
  let end = 0;
  return [...lines, ...lampLines(folder)].map((line, index) => {
    const shine = index < lines.length ? onShell : onGlass;
    const margin = line.width / 2 + shine.reach;
    const { x, y, width, height } = line.box;
    const ground = boxAround([
      [Math.floor(left + (x - margin) * scale), Math.floor(top + (y - margin) * scale)],
      [Math.ceil(left + (x + width + margin) * scale), Math.ceil(top + (y + height + margin) * scale)],
    ]);
    const start = end;
    end += ground.width;
    return { line, path: new Path2D(line.path), shine, ground, start };
  });
}

function drawShine(sheet: Context, { line, path, shine }: Lamp): void {
  let before = 0;
  for (let distance = shine.reach - 1; distance >= 0; distance--) {
    const now = shine.most * (1 - distance / shine.reach) ** 2;
    sheet.globalAlpha = (now - before) / (1 - before);
    sheet.lineWidth = line.width + 2 * distance;
    sheet.stroke(path);
    before = now;
  }
  sheet.globalAlpha = 1;
}

/** What the lamps shine on is drawn once. With new colours, it is only filled anew, on a second sheet. */
function shinePainter(folder: string, lamps: readonly Lamp[], place: Plane): (fill: Fill) => OffscreenCanvas {
  const width = lamps.reduce((sum, { ground }) => sum + ground.width, 0);
  const height = Math.max(...lamps.map(({ ground }) => ground.height));
  const newSheet = () => new OffscreenCanvas(width, height).getContext('2d')!;
  const [drawn, filled] = [newSheet(), newSheet()];
  const outline = (sheet: Context, { ground, start }: Lamp): void => {
    sheet.resetTransform();
    sheet.beginPath();
    sheet.rect(start, 0, ground.width, ground.height);
    drawFrom(sheet, place, ground.x - start, ground.y);
  };

  const shell = new Path2D(aroundKeys(folder));
  for (const lamp of lamps) {
    drawn.save();
    outline(drawn, lamp);
    drawn.clip();
    drawn.lineCap = 'round';
    drawShine(drawn, lamp);
    drawn.globalCompositeOperation = 'destination-in';
    drawn.fill(shell, 'evenodd');
    drawn.restore();
  }

  return (fill) => {
    filled.resetTransform();
    filled.clearRect(0, 0, width, height);
    for (const lamp of lamps) {
      outline(filled, lamp);
      filled.fillStyle = fill(lamp.line);
      filled.fill();
    }
    filled.resetTransform();
    filled.globalCompositeOperation = 'destination-in';
    filled.drawImage(drawn.canvas, 0, 0);
    filled.globalCompositeOperation = 'source-over';
    return filled.canvas;
  };
}

type Painter = (colours: LightColours) => void;

/** Fits the canvas in `frame` to an edition's lights and to the pixels of the screen, so that nothing is blurred. */
function lightPainter(folder: string, frame: SVGForeignObjectElement): Painter | undefined {
  const { a: zoom, e, f } = (frame.parentNode as SVGGElement).getScreenCTM()!;
  if (!zoom) return undefined;
  const place = { scale: zoom * devicePixelRatio, left: e * devicePixelRatio, top: f * devicePixelRatio };
  const lamps = lampsOf(folder, place);
  const paintShine = shinePainter(folder, lamps, place);

  const corners = lamps.flatMap(({ ground: { x, y, width, height } }): Point[] => [
    [x, y],
    [x + width, y + height],
  ]);
  const { x: left, y: top, width, height } = boxAround(corners);
  const canvas = Object.assign(frame.querySelector('canvas')!, { width, height });
  const context = canvas.getContext('2d')!;
  const [x, y] = [(left - place.left) / place.scale, (top - place.top) / place.scale];
  frame.setAttribute('transform', `translate(${x} ${y}) scale(${1 / zoom})`);
  frame.setAttribute('width', String(width / devicePixelRatio));
  frame.setAttribute('height', String(height / devicePixelRatio));

  // Runs with every other frame.
  return (colours) => {
    const fillWith =
      (light: keyof Light): Fill =>
      ({ zones, ends }) => {
        if (!ends || zones.length === 1) return colours[zones[0]!]![light];
        const gradient = context.createLinearGradient(...ends[0], ...ends[1]);
        for (const [index, zone] of zones.entries())
          gradient.addColorStop(index / (zones.length - 1), colours[zone]![light]);
        return gradient;
      };
    const strokeAll = (light: keyof Light, share: number): void => {
      const fill = fillWith(light);
      for (const { line, path } of lamps) {
        context.lineWidth = share * line.width;
        context.strokeStyle = fill(line);
        context.stroke(path);
      }
    };

    const shine = paintShine(fillWith('glow'));
    context.resetTransform();
    context.clearRect(0, 0, width, height);
    for (const { ground, start } of lamps) {
      const { x, y, width, height } = ground;
      context.drawImage(shine, start, 0, width, height, x - left, y - top, width, height);
    }
    drawFrom(context, place, left, top);
    context.lineCap = 'round';
    strokeAll('light', 1);
    // Lines that meet do not overlap here.
    context.lineCap = 'butt';
    strokeAll('core', 0.35);
  };
}

/**
 * Draws an edition's lights in a frame on its picture. With every new colour of elements, the browser would work out
 * their styles and take down all their strokes anew.
 */
export function useLightCanvas(
  folder: string,
  frame: Readonly<Ref<SVGForeignObjectElement | null>>,
): Painter {
  let colours: LightColours = {};
  let paint: Painter | undefined;
  const findPicture = (): Element | null | undefined => {
    let picture = frame.value?.ownerSVGElement;
    while (picture?.ownerSVGElement) picture = picture.ownerSVGElement;
    return lightLines(folder).length ? picture : undefined;
  };
  followPixels(findPicture, () => {
    paint = lightPainter(folder, frame.value!);
    paint?.(colours);
  });

  return (next) => {
    colours = next;
    paint?.(colours);
  };
}
