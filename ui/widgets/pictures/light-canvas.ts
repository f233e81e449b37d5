import type { Ref } from 'vue';
import { watchPixelSize } from '#ui/core/utils/watch-pixel-size.ts';
import { pathAroundKeys } from './around-keys.ts';
import { lampLines } from './lamps.ts';
import type { ColoursByZone, LightColours } from './light-zones.ts';
import { lightLines, type LightLine } from './lights.ts';
import { boxAround, type Box, type Point } from './outline.ts';

// The lights of a controller are drawn in three layers: their glows, the lights themselves, and their bright cores.
// Drawing a glow takes many strokes. So the shape of a glow is only drawn once, and then filled with each new colour.

interface Glow {
  /** The opacity of the glow right beside the light. From there, the glow fades outwards. */
  opacity: number;
  /** How far the glow reaches from the light, in units of the drawing plane. */
  reach: number;
}
const glowOnShell: Glow = { opacity: 0.7, reach: 15 };
const glowOnGlass: Glow = { opacity: 0.5, reach: 8 };

interface Light {
  line: LightLine;
  path: Path2D;
  glow: Glow;
  /** The part of the screen that the light and its glow cover, in whole pixels. */
  area: Box;
  /** Where `area` begins on the hidden canvases, on which the areas of all lights lie side by side. */
  xOnHiddenCanvas: number;
}

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
/** Finds the colour of a line, which can be a gradient of several colours. */
type ColourOfLine = (line: LightLine) => string | CanvasGradient;

/** Where the drawing plane (1000 × 720 units) lies on the screen, in pixels. */
interface PlaneOnScreen {
  /** How many pixels wide a unit of the drawing plane is. */
  scale: number;
  left: number;
  top: number;
}

/**
 * Makes a context draw in units of the drawing plane. `x` and `y` are the pixel of the screen at the upper left corner
 * of the canvas.
 */
function usePlaneUnits(context: Context, plane: PlaneOnScreen, x: number, y: number): void {
  const { scale, left, top } = plane;
  context.setTransform(scale, 0, 0, scale, left - x, top - y);
}

/** The part of the screen that a line and its glow cover, in whole pixels. */
function areaAround({ box, thickness }: LightLine, glow: Glow, plane: PlaneOnScreen): Box {
  const margin = thickness / 2 + glow.reach;
  const [left, right] = [box.x - margin, box.x + box.width + margin];
  const [top, bottom] = [box.y - margin, box.y + box.height + margin];
  const toPixelX = (x: number): number => plane.left + x * plane.scale;
  const toPixelY = (y: number): number => plane.top + y * plane.scale;
  return boxAround([
    [Math.floor(toPixelX(left)), Math.floor(toPixelY(top))],
    [Math.ceil(toPixelX(right)), Math.ceil(toPixelY(bottom))],
  ]);
}

/** All lights of an edition: those on the shell, and the lamps behind the dark glass. */
function lightsOf(assetsFolder: string, plane: PlaneOnScreen): Light[] {
  const lights: Light[] = [];
  // The glows are prepared on hidden canvases, on which the areas of all lights lie side by side.
  let xOnHiddenCanvas = 0;
  const addLight = (line: LightLine, glow: Glow): void => {
    const area = areaAround(line, glow, plane);
    lights.push({ line, path: new Path2D(line.path), glow, area, xOnHiddenCanvas });
    xOnHiddenCanvas += area.width;
  };
  for (const line of lightLines(assetsFolder)) addLight(line, glowOnShell);
  for (const line of lampLines(assetsFolder)) addLight(line, glowOnGlass);
  return lights;
}

/** Draws a glow as a wide and faint line, with ever thinner and stronger lines on top. */
function drawGlow(context: Context, { line, path, glow }: Light): void {
  let opacityBelow = 0;
  for (let distance = glow.reach - 1; distance >= 0; distance--) {
    /** The opacity of the finished glow at this distance from the light. */
    const opacity = glow.opacity * (1 - distance / glow.reach) ** 2;
    // The lines below already cover this place, so this line only adds what is still missing.
    context.globalAlpha = (opacity - opacityBelow) / (1 - opacityBelow);
    context.lineWidth = line.thickness + 2 * distance;
    context.stroke(path);
    opacityBelow = opacity;
  }
  context.globalAlpha = 1;
}

/** Draws the shapes of all glows once. The returned function fills these shapes with colours, on a hidden canvas. */
function glowPainter(
  assetsFolder: string,
  lights: readonly Light[],
  plane: PlaneOnScreen,
): (colourOf: ColourOfLine) => OffscreenCanvas {
  const width = lights.reduce((sum, { area }) => sum + area.width, 0);
  const height = Math.max(...lights.map(({ area }) => area.height));
  // One hidden canvas has the shapes of the glows, and the other one has these shapes in the current colours.
  const newContext = () => new OffscreenCanvas(width, height).getContext('2d')!;
  const [glowShapes, colouredGlows] = [newContext(), newContext()];

  /**
   * Prepares a hidden canvas for one light: the current path becomes the area of the light, and the units become those
   * of the drawing plane.
   */
  const beginLight = (context: Context, { area, xOnHiddenCanvas }: Light): void => {
    context.resetTransform();
    context.beginPath();
    // The area is in pixels. `usePlaneUnits` only affects what is drawn afterwards.
    context.rect(xOnHiddenCanvas, 0, area.width, area.height);
    usePlaneUnits(context, plane, area.x - xOnHiddenCanvas, area.y);
  };

  const shellAroundKeys = new Path2D(pathAroundKeys(assetsFolder));
  for (const light of lights) {
    glowShapes.save();
    beginLight(glowShapes, light);
    glowShapes.clip();
    glowShapes.lineCap = 'round';
    drawGlow(glowShapes, light);
    // Removes the glow on keys and sticks. With "destination-in", only what lies inside the filled area stays.
    glowShapes.globalCompositeOperation = 'destination-in';
    glowShapes.fill(shellAroundKeys, 'evenodd');
    glowShapes.restore();
  }

  return (colourOf) => {
    colouredGlows.resetTransform();
    colouredGlows.clearRect(0, 0, width, height);
    for (const light of lights) {
      beginLight(colouredGlows, light);
      colouredGlows.fillStyle = colourOf(light.line);
      colouredGlows.fill();
    }
    // Cuts the coloured rectangles to the shapes of the glows.
    colouredGlows.resetTransform();
    colouredGlows.globalCompositeOperation = 'destination-in';
    colouredGlows.drawImage(glowShapes.canvas, 0, 0);
    colouredGlows.globalCompositeOperation = 'source-over';
    return colouredGlows.canvas;
  };
}

/**
 * Returns a function that finds the colour of a line in one layer: the glows, the lights themselves, or their cores. A
 * line with several light zones gets a gradient from zone to zone.
 */
function colourFinder(layer: keyof LightColours, colours: ColoursByZone, context: Context): ColourOfLine {
  const colourOfZone = (zone: string): string => colours[zone]![layer];
  return ({ zones, ends }) => {
    const isGradient = ends && zones.length > 1;
    if (!isGradient) return colourOfZone(zones[0]!);
    const [start, end] = ends;
    const gradient = context.createLinearGradient(...start, ...end);
    // The first zone is at 0, the last one at 1, and all others are evenly spaced between them.
    for (const [index, zone] of zones.entries())
      gradient.addColorStop(index / (zones.length - 1), colourOfZone(zone));
    return gradient;
  };
}

function boxAroundLights(lights: readonly Light[]): Box {
  const corners = lights.flatMap(({ area: { x, y, width, height } }): Point[] => [
    [x, y],
    [x + width, y + height],
  ]);
  return boxAround(corners);
}

type Painter = (colours: ColoursByZone) => void;

/**
 * Returns a function that draws an edition's lights on the canvas in `frame`, or undefined while the picture has no
 * size. Call again after each resize, as the canvas has the pixels of the screen.
 */
function lightPainter(assetsFolder: string, frame: SVGForeignObjectElement): Painter | undefined {
  // The scale and the position of the drawing plane in the window.
  const { a: zoom, e: pictureLeft, f: pictureTop } = (frame.parentNode as SVGGElement).getScreenCTM()!;
  if (!zoom) return undefined;
  const plane = {
    scale: zoom * devicePixelRatio,
    left: pictureLeft * devicePixelRatio,
    top: pictureTop * devicePixelRatio,
  };
  const lights = lightsOf(assetsFolder, plane);
  const paintGlows = glowPainter(assetsFolder, lights, plane);

  const { x: left, y: top, width, height } = boxAroundLights(lights);
  const canvas = Object.assign(frame.querySelector('canvas')!, { width, height });
  const context = canvas.getContext('2d')!;
  // Puts the frame around the lights, and undoes the picture's zoom inside the frame.
  const [frameX, frameY] = [(left - plane.left) / plane.scale, (top - plane.top) / plane.scale];
  frame.setAttribute('transform', `translate(${frameX} ${frameY}) scale(${1 / zoom})`);
  frame.setAttribute('width', String(width / devicePixelRatio));
  frame.setAttribute('height', String(height / devicePixelRatio));

  /**
   * Draws the lights themselves, or their cores. `thicknessShare` is how thick the lines are, as a share of the lights.
   */
  const drawLines = (layer: 'light' | 'core', colours: ColoursByZone, thicknessShare: number): void => {
    const colourOf = colourFinder(layer, colours, context);
    for (const { line, path } of lights) {
      context.lineWidth = thicknessShare * line.thickness;
      context.strokeStyle = colourOf(line);
      context.stroke(path);
    }
  };

  // This function has to be fast: while lights change their colours, it can run in every frame.
  return (colours) => {
    const glows = paintGlows(colourFinder('glow', colours, context));
    context.resetTransform();
    context.clearRect(0, 0, width, height);
    // Copies each glow from the hidden canvas to its place on the picture.
    for (const { area, xOnHiddenCanvas } of lights) {
      const [x, y] = [area.x - left, area.y - top];
      context.drawImage(glows, xOnHiddenCanvas, 0, area.width, area.height, x, y, area.width, area.height);
    }
    usePlaneUnits(context, plane, left, top);
    context.lineCap = 'round';
    drawLines('light', colours, 1);
    // The half transparent cores would overlap where two lines meet, and be brighter there, if they had round ends.
    context.lineCap = 'butt';
    drawLines('core', colours, 0.35);
  };
}

/** The SVG picture that contains an element, even if the element is in a smaller SVG inside that picture. */
function outermostSvgAround(element: SVGElement | null): SVGSVGElement | null | undefined {
  let svg = element?.ownerSVGElement;
  while (svg?.ownerSVGElement) svg = svg.ownerSVGElement;
  return svg;
}

/**
 * Returns a function that draws an edition's lights in new colours, on the canvas in `frame`. SVG elements would be
 * slower: with each new colour, the browser would have to process all their strokes again.
 */
export function useLightCanvas(
  assetsFolder: string,
  frame: Readonly<Ref<SVGForeignObjectElement | null>>,
): Painter {
  // Editions without lights on the shell have no lamps behind the glass either.
  const hasLights = lightLines(assetsFolder).length > 0;
  if (!hasLights) return () => {};

  let lastColours: ColoursByZone = {};
  let paint: Painter | undefined;
  // Each size of the picture needs a new painter, which starts with an empty canvas.
  const startNewPainter = (): void => {
    paint = lightPainter(assetsFolder, frame.value!);
    paint?.(lastColours);
  };
  watchPixelSize(() => outermostSvgAround(frame.value), startNewPainter);

  return (newColours) => {
    lastColours = newColours;
    paint?.(newColours);
  };
}
