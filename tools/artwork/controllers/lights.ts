import { modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { glassWindows, lightLines, type LightLine } from '../../../ui/widgets/pictures/lights.ts';
import {
  element,
  withOpacity,
  lighter,
  lightness,
  lineStyle,
  path,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { colourAroundHomeKey } from './panels.ts';
import { idleScreen, screenSize } from './idle-screen.ts';

/** One of the lines that make up a light. They are drawn on top of each other, each with a width of its own. */
interface Layer {
  colour: string;
  /** The width of the line, as a share of the light's thickness. 1 by default. */
  widthShare?: number;
  /** Added to the width of the line. */
  extraWidth?: number;
  transform?: string;
}

function drawLayer({ path: pathData, thickness }: LightLine, layer: Layer): Markup {
  const { colour, extraWidth = 0, widthShare = 1, transform } = layer;
  return path(pathData, { ...lineStyle(colour, thickness * widthShare + extraWidth), transform });
}

export function shiningLights(assetsFolder: string, { lightColour }: Edition): Markup {
  const lights = lightLines(assetsFolder);
  // Transparent lines on top of each other fade out like a glow.
  const glow = [10, 7, 4].map((extraWidth): Layer => {
    return { colour: withOpacity(lightColour, 0.13), extraWidth };
  });
  const line: Layer = { colour: lightColour, extraWidth: 0.6 };
  const brightCore: Layer = { colour: lighter(lightColour, 0.6), widthShare: 0.5 };
  // Each layer is drawn for all lights before the next one: where two lights meet, they flow into each other.
  const layers = [...glow, line, brightCore];
  return layers.flatMap((layer) => lights.map((light) => drawLayer(light, layer))).join('');
}

/** The lines of a light that is off: the lower edge of its groove, the groove, the milky light, and its bright core. */
const unlitLayers = [
  { onDark: '#4a4b51', onBright: '#fbfbfc', extraWidth: 2, transform: 'translate(0 .7)' },
  { onDark: '#050507', onBright: '#6d7482', extraWidth: 1.6 },
  { onDark: '#74767f', onBright: '#c9ced8' },
  { onDark: '#92949c', onBright: '#eceef3', widthShare: 0.45 },
];

/** Draws the lights as if they were off. Over them, the page draws those that are on. */
export function unlitLights(assetsFolder: string, edition: Edition): Markup {
  const lights = lightLines(assetsFolder).map((light) => {
    // Lights without ends are rings around the home key.
    const isRing = !light.ends;
    const colourAround = isRing ? colourAroundHomeKey(assetsFolder, edition) : edition.shellColour;
    return { light, isOnDark: lightness(colourAround) < 0.5 };
  });
  // Each layer is drawn for all lights before the next one, as in `shiningLights`.
  const drawnLayers = unlitLayers.flatMap(({ onDark, onBright, ...layer }) =>
    lights.map(({ light, isOnDark }) => drawLayer(light, { ...layer, colour: isOnDark ? onDark : onBright })),
  );
  return drawnLayers.join('');
}

/** Draws the dark glass over lamps or a screen, or returns '' for models without it. If `isLit`, the screen is on. */
export function glass(
  defs: SvgDefs,
  assetsFolder: string,
  edition: Edition,
  { isLit }: { isLit: boolean },
): Markup {
  const glassWindow = glassWindows[modelOf(assetsFolder)];
  if (!glassWindow) return '';
  const { x, y, width, height, cornerRadius, screen } = glassWindow;
  const fillArea = (margin: number, fill: string): Markup =>
    element('rect', {
      x: x - margin,
      y: y - margin,
      width: width + 2 * margin,
      height: height + 2 * margin,
      rx: cornerRadius + margin,
      fill,
    });
  const isOnDark = lightness(colourAroundHomeKey(assetsFolder, edition)) < 0.5;
  const brightLowerEdge = withOpacity('#ffffff', isOnDark ? 0.3 : 0.95);
  const edge = fillArea(2.2, defs.gradientDown(withOpacity('#000000', 0.5), brightLowerEdge));
  const frame = fillArea(1.2, '#0a0a0d');
  const pane = fillArea(0, defs.gradientDown('#1b1c22', [0.5, '#0b0b0f'], '#121318'));
  const darkGlass = edge + frame + pane;
  if (!isLit || !screen) return darkGlass;
  const viewBox = `0 0 ${screenSize.width} ${screenSize.height}`;
  return darkGlass + element('svg', { ...screen, viewBox }, idleScreen(defs, assetsFolder, edition));
}
