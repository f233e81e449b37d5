import { modelTable } from '../../../src/main/devices/catalogue/model-table.ts';
import { KEY_SIZE, roundCap } from '../../../ui/widgets/keys/key-caps.ts';
import { glyphOf } from '../../../ui/widgets/keys/key-glyph.ts';
import type { Box } from '../../../ui/widgets/pictures/outline.ts';
import { letters, signs } from '../../../ui/widgets/pictures/signs.ts';
import { editions, type Edition } from '../controllers/editions.ts';
import {
  darker,
  lighter,
  lightness,
  lineStyle,
  path,
  picture,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import { drawSign } from './icon.ts';
import { lettering } from './lettering.ts';
import { arrowHeads } from './shapes.ts';

type KeyColours = Pick<Edition, 'keyColour' | 'signColour'>;

const defaultColours: KeyColours = { keyColour: '#2a2c33', signColour: '#ffffff' };

/** Draws a key without its sign. */
function drawCap(defs: SvgDefs, outline: string, { keyColour, signColour }: KeyColours): Markup {
  const contrast = Math.abs(lightness(keyColour) - lightness(signColour));
  // Only keys with bright signs have so little contrast, so a darker key makes the sign stand out.
  const faceColour = contrast < 0.4 ? darker(keyColour, 0.4) : keyColour;
  // The rim separates the key from dark and from bright backgrounds.
  const rimColour = lightness(faceColour) < 0.5 ? lighter(faceColour, 0.42) : darker(faceColour, 0.34);
  return path(outline, {
    ...lineStyle(defs.gradientDown(lighter(rimColour, 0.15), rimColour), 2),
    fill: defs.gradientDown(lighter(faceColour, 0.14), faceColour, darker(faceColour, 0.2)),
  });
}

/** The area of a key, and of the half of its rim that lies outside. */
const boxWithRim = (keyWidth: number): Box => ({
  x: -keyWidth / 2 - 1,
  y: -KEY_SIZE / 2 - 1,
  width: keyWidth + 2,
  height: KEY_SIZE + 2,
});

/** Draws the sign or the text on a key. `name` is what profiles or pages call the key. */
function drawKeyLabel(name: string, colour: string): Markup {
  const { text, textSize, ...shapes } = glyphOf(name);
  const sign = drawSign(shapes, colour, 2);
  // `textSize` is a font size, and capitals are about 0.7 times as high.
  return text ? sign + lettering(text, { height: textSize * 0.7, colour, lineWidth: 2 }) : sign;
}

function drawKey(name: string): string {
  const { width, outline } = glyphOf(name).cap;
  return picture(boxWithRim(width), (defs) => {
    const cap = drawCap(defs, outline, defaultColours);
    return cap + drawKeyLabel(name, defaultColours.signColour);
  });
}

/** Draws only the sign or the text of a key, in white. Pages colour it by a mask or a filter. */
const drawWhiteLabel = (name: string): string =>
  picture({ x: -14, y: -14, width: 28, height: 28 }, () => drawKeyLabel(name, '#fff'));

type ScaledSign = readonly [pathData: string, scale: number];

/** Draws a round key with a sign, such as those in the bottom bar. */
const drawRoundKey = (colours: KeyColours, [pathData, scale]: ScaledSign): string =>
  picture(boxWithRim(KEY_SIZE), (defs) => {
    // The scale also applies to the lines, so their width is divided by it.
    const signStyle = { ...lineStyle(colours.signColour, 2.6 / scale), transform: `scale(${scale})` };
    const { outline } = roundCap();
    return drawCap(defs, outline, colours) + path(pathData, signStyle);
  });

/** The controller's keys in the bottom bar, by the names of their pictures in an edition's folder. */
const bottomBarKeys: Record<string, ScaledSign> = {
  Directionl: [arrowHeads([0, 0], 6.5), 1.1], // pages use this spelling
  Confirm: [letters.A, 1.6],
  Cancel: [letters.B, 1.6],
  X: [letters.X, 1.6],
  Y: [letters.Y, 1.6],
  Options: [signs.Sta!, 2.6], // the Start key
};
const questionMark: ScaledSign = ['M-3.6-4A3.7 3.7 0 1 1 1.6-.6C.5 0 0 .8 0 2M0 6V6.1', 1.4];

/** The names of the mouse pictures, each with the name that profiles have for the button or wheel direction in it. */
const mouseKeys = {
  leftMouseClick: 'MS_LEFT_CLICK',
  midMouseClick: 'MS_MID_CLICK',
  rightMouseClick: 'MS_RIGHT_CLICK',
  mouse4Click: 'MS_BUTTON4',
  mouse5Click: 'MS_BUTTON5',
  scrollWheelUp: 'MS_WHEEL_UP',
  scrollWheelDown: 'MS_WHEEL_DOWN',
};

/** The names of all models' keys on pages, such as `LB`. */
const keyNames = new Set(modelTable.flatMap(({ Mapping = {} }) => Object.values(Mapping)));

const editionKeys = Object.entries(editions).flatMap(([folder, colours]) =>
  Object.entries(bottomBarKeys).map(([name, sign]) => [
    `devices/${folder}/${name}`,
    () => drawRoundKey(colours, sign),
  ]),
);

export const keyPictures: Pictures = {
  ...Object.fromEntries(Array.from(keyNames, (name) => [`common/keys/${name}`, () => drawKey(name)])),
  'common/keys/Xbox': () => drawRoundKey(defaultColours, [signs.PS!, 1.3]),
  'common/keys/Unknow_001': () => drawRoundKey(defaultColours, questionMark),
  ...Object.fromEntries(
    Object.entries(mouseKeys).map(([picture, name]) => [`icons/${picture}`, () => drawWhiteLabel(name)]),
  ),
  ...Object.fromEntries(editionKeys),
};
