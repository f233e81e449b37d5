import type { Ref } from 'vue';
import { watchPixelSize } from '#ui/core/utils/watch-pixel-size.ts';
import { aroundKeys } from './around-keys.ts';
import { lampLines } from './lamps.ts';
import type { Light, LightColours } from './light-zones.ts';
import { lightLines, type LightLine } from './lights.ts';
import { boxAround, type Box, type Point } from './outline.ts';

/** The glow around a light: its opacity right beside the light, and how far it reaches. */
interface Glow {
  opacity: number;
  reach: number;
}
const glowOnShell: Glow = { opacity: 0.7, reach: 15 };
const glowOnGlass: Glow = { opacity: 0.5, reach: 8 };

interface Lamp {
  line: LightLine;
  path: Path2D;
  glow: Glow;
  /** The box around the lamp and its glow, in pixels of the screen. */
  area: Box;
  /** Where this area begins on a sheet, on which the areas of all lamps lie side by side. */
  sheetX: number;
}

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
/** Returns the colour, or the gradient, of a line. */
type Fill = (line: LightLine) => string | CanvasGradient;

/** Where the drawing plane of the controller lies on the screen, in pixels of the screen. */
interface Plane {
  scale: number;
  left: number;
  top: number;
}

/** Lets a context draw in the units of the plane. Its top left corner shows this pixel of the screen. */
function setPlaneTransform(context: Context, { scale, left, top }: Plane, x: number, y: number): void {
  context.setTransform(scale, 0, 0, scale, left - x, top - y);
}

function lampsOf(folder: string, { scale, left, top }: Plane): Lamp[] {
  const lines = lightLines(folder);
  let sheetWidth = 0;
  return [...lines, ...lampLines(folder)].map((line, index) => {
    const glow = index < lines.length ? glowOnShell : glowOnGlass;
    const margin = line.width / 2 + glow.reach;
    const { x, y, width, height } = line.box;
    const area = boxAround([
      [Math.floor(left + (x - margin) * scale), Math.floor(top + (y - margin) * scale)],
      [Math.ceil(left + (x + width + margin) * scale), Math.ceil(top + (y + height + margin) * scale)],
    ]);
    const sheetX = sheetWidth;
    sheetWidth += area.width;
    return { line, path: new Path2D(line.path), glow, area, sheetX };
  });
}

/** Draws a glow as ever narrower lines on top of each other. Each adds what is missing to the opacity there. */
function drawGlow(sheet: Context, { line, path, glow }: Lamp): void {
  let opacityBelow = 0;
  for (let distance = glow.reach - 1; distance >= 0; distance--) {
    const opacity = glow.opacity * (1 - distance / glow.reach) ** 2;
    sheet.globalAlpha = (opacity - opacityBelow) / (1 - opacityBelow);
    sheet.lineWidth = line.width + 2 * distance;
    sheet.stroke(path);
    opacityBelow = opacity;
  }
  sheet.globalAlpha = 1;
}

/**
 * Draws the glows of all lamps once, as a mask. Returns a function that only fills this mask with new colours, on a
 * second sheet.
 */
function glowPainter(folder: string, lamps: readonly Lamp[], plane: Plane): (fill: Fill) => OffscreenCanvas {
  const width = lamps.reduce((sum, { area }) => sum + area.width, 0);
  const height = Math.max(...lamps.map(({ area }) => area.height));
  const newSheet = () => new OffscreenCanvas(width, height).getContext('2d')!;
  const [mask, coloured] = [newSheet(), newSheet()];
  /** Makes the lamp's area the current path of the sheet, which then draws there in the units of the plane. */
  const selectArea = (sheet: Context, { area, sheetX }: Lamp): void => {
    sheet.resetTransform();
    sheet.beginPath();
    sheet.rect(sheetX, 0, area.width, area.height);
    setPlaneTransform(sheet, plane, area.x - sheetX, area.y);
  };

  const shell = new Path2D(aroundKeys(folder));
  for (const lamp of lamps) {
    mask.save();
    selectArea(mask, lamp);
    mask.clip();
    mask.lineCap = 'round';
    drawGlow(mask, lamp);
    mask.globalCompositeOperation = 'destination-in';
    mask.fill(shell, 'evenodd');
    mask.restore();
  }

  return (fill) => {
    coloured.resetTransform();
    coloured.clearRect(0, 0, width, height);
    for (const lamp of lamps) {
      selectArea(coloured, lamp);
      coloured.fillStyle = fill(lamp.line);
      coloured.fill();
    }
    coloured.resetTransform();
    coloured.globalCompositeOperation = 'destination-in';
    coloured.drawImage(mask.canvas, 0, 0);
    coloured.globalCompositeOperation = 'source-over';
    return coloured.canvas;
  };
}

type Painter = (colours: LightColours) => void;

/**
 * Fits the canvas in `frame` to the lights of an edition, and to the pixels of the screen, so that nothing is blurred.
 * Returns a function that draws the lights. Undefined while the picture has no size.
 */
function lightPainter(folder: string, frame: SVGForeignObjectElement): Painter | undefined {
  const { a: zoom, e: pictureLeft, f: pictureTop } = (frame.parentNode as SVGGElement).getScreenCTM()!;
  if (!zoom) return undefined;
  const plane = {
    scale: zoom * devicePixelRatio,
    left: pictureLeft * devicePixelRatio,
    top: pictureTop * devicePixelRatio,
  };
  const lamps = lampsOf(folder, plane);
  const paintGlow = glowPainter(folder, lamps, plane);

  const corners = lamps.flatMap(({ area: { x, y, width, height } }): Point[] => [
    [x, y],
    [x + width, y + height],
  ]);
  const { x: left, y: top, width, height } = boxAround(corners);
  const canvas = Object.assign(frame.querySelector('canvas')!, { width, height });
  const context = canvas.getContext('2d')!;
  const [x, y] = [(left - plane.left) / plane.scale, (top - plane.top) / plane.scale];
  frame.setAttribute('transform', `translate(${x} ${y}) scale(${1 / zoom})`);
  frame.setAttribute('width', String(width / devicePixelRatio));
  frame.setAttribute('height', String(height / devicePixelRatio));

  // While lights change, this runs up to every second frame.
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
    const strokeAll = (light: keyof Light, widthShare: number): void => {
      const fill = fillWith(light);
      for (const { line, path } of lamps) {
        context.lineWidth = widthShare * line.width;
        context.strokeStyle = fill(line);
        context.stroke(path);
      }
    };

    const glows = paintGlow(fillWith('glow'));
    context.resetTransform();
    context.clearRect(0, 0, width, height);
    for (const { area, sheetX } of lamps) {
      const { x, y, width, height } = area;
      context.drawImage(glows, sheetX, 0, width, height, x - left, y - top, width, height);
    }
    setPlaneTransform(context, plane, left, top);
    context.lineCap = 'round';
    strokeAll('light', 1);
    // Without round ends, the cores of adjoining lines don't overlap.
    context.lineCap = 'butt';
    strokeAll('core', 0.35);
  };
}

/**
 * Draws the lights of an edition in `frame`, which lies on its picture. Returns a function that shows new colours.
 *
 * This is a canvas, as new colours of SVG elements would make the browser compute their styles and record all their
 * strokes again each time.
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
  watchPixelSize(findPicture, () => {
    paint = lightPainter(folder, frame.value!);
    paint?.(colours);
  });

  return (newColours) => {
    colours = newColours;
    paint?.(colours);
  };
}
