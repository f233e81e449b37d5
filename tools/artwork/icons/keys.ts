import { modelTable } from '../../../src/main/devices/catalogue/model-table.ts';
import { roundCap } from '../../../ui/widgets/keys/key-caps.ts';
import { glyphOf } from '../../../ui/widgets/keys/key-glyph.ts';
import { letters, signs } from '../../../ui/widgets/pictures/signs.ts';
import { editions } from '../controllers/editions.ts';
import { darker, lighter, lightness, line, path, picture, type Markup, type Paints } from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import { drawSign } from './icon.ts';
import { lettering } from './lettering.ts';
import { arrowHeads } from './shapes.ts';

/** The colours of a key. */
interface KeyColours {
  keys: string;
  letters: string;
}

const defaultColours: KeyColours = { keys: '#2a2c33', letters: '#ffffff' };

/** Draws the cap of a key. Its rim separates it from dark and from bright backgrounds. */
function drawCap(paints: Paints, outline: string, colours: KeyColours): Markup {
  const hasLowContrast = Math.abs(lightness(colours.keys) - lightness(colours.letters)) < 0.4;
  const face = hasLowContrast ? darker(colours.keys, 0.4) : colours.keys;
  const rim = lightness(face) < 0.5 ? lighter(face, 0.42) : darker(face, 0.34);
  return path(outline, {
    ...line(paints.gradientDown(lighter(rim, 0.15), rim), 2),
    fill: paints.gradientDown(lighter(face, 0.14), face, darker(face, 0.2)),
  });
}

/** Draws what the mapping pages show on a key. */
const drawingOf = (name: string, ink: string): Markup => {
  const { text, textSize, ...shapes } = glyphOf(name);
  return drawSign(shapes, ink, 2) + (text ? lettering(text, textSize * 0.7, ink, 2) : '');
};

/** Draws a whole key. */
function drawKey(name: string): string {
  const { width, outline } = glyphOf(name).cap;
  return picture({ x: -width / 2 - 1, y: -19, width: width + 2, height: 38 }, (paints) =>
    [drawCap(paints, outline, defaultColours), drawingOf(name, defaultColours.letters)].join(''),
  );
}

/** Draws only the sign of a key, in white. Pages give it its colour by a mask or a filter. */
const drawKeySign = (name: string): string =>
  picture({ x: -14, y: -14, width: 28, height: 28 }, () => drawingOf(name, '#fff'));

/** Draws a round key with a sign in strong lines. `scale` enlarges the sign, but not the width of its lines. */
const drawRoundKey = (colours: KeyColours, d: string, scale: number): string =>
  picture({ x: -19, y: -19, width: 38, height: 38 }, (paints) =>
    [
      drawCap(paints, roundCap().outline, colours),
      path(d, { ...line(colours.letters, 2.6 / scale), transform: `scale(${scale})` }),
    ].join(''),
  );

/** The controller's keys in the bottom bar, each with its sign and the scale of that. */
const bottomBarKeys: Record<string, readonly [sign: string, scale: number]> = {
  Directionl: [arrowHeads([0, 0], 6.5), 1.1],
  Confirm: [letters.A, 1.6],
  Cancel: [letters.B, 1.6],
  X: [letters.X, 1.6],
  Y: [letters.Y, 1.6],
  Options: [signs.Sta!, 2.6],
};

/** Pictures of the mouse's buttons, and the names of the keys that they show. */
const mouseKeys = {
  leftMouseClick: 'MS_LEFT_CLICK',
  midMouseClick: 'MS_MID_CLICK',
  rightMouseClick: 'MS_RIGHT_CLICK',
  mouse4Click: 'MS_BUTTON4',
  mouse5Click: 'MS_BUTTON5',
  scrollWheelUp: 'MS_WHEEL_UP',
  scrollWheelDown: 'MS_WHEEL_DOWN',
};

/** The names of all keys that controllers have. */
const keyNames = new Set(modelTable.flatMap(({ Mapping = {} }) => Object.values(Mapping)));

export const keyPictures: Pictures = {
  ...Object.fromEntries(Array.from(keyNames, (name) => [`common/keys/${name}`, () => drawKey(name)])),
  'common/keys/Xbox': () => drawRoundKey(defaultColours, signs.PS!, 1.3),
  'common/keys/Unknow_001': () =>
    drawRoundKey(defaultColours, 'M-3.6-4A3.7 3.7 0 1 1 1.6-.6C.5 0 0 .8 0 2M0 6V6.1', 1.4),
  ...Object.fromEntries(
    Object.entries(mouseKeys).map(([picture, name]) => [`icons/${picture}`, () => drawKeySign(name)]),
  ),
  ...Object.fromEntries(
    Object.entries(editions).flatMap(([folder, colours]) =>
      Object.entries(bottomBarKeys).map(([name, [d, scale]]) => [
        `devices/${folder}/${name}`,
        () => drawRoundKey(colours, d, scale),
      ]),
    ),
  ),
};
