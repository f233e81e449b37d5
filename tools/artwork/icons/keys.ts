import { modelTable } from '../../../src/main/devices/catalogue/model-table.ts';
import { roundCap } from '../../../ui/widgets/keys/key-caps.ts';
import { glyphOf } from '../../../ui/widgets/keys/key-glyph.ts';
import { letters, signs } from '../../../ui/widgets/pictures/signs.ts';
import { editions } from '../controllers/editions.ts';
import { darker, lighter, lightness, line, path, picture, type Markup, type Paints } from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import { sign } from './icon.ts';
import { lettering } from './lettering.ts';
import { arrowHeads } from './shapes.ts';

interface Look {
  keys: string;
  letters: string;
}

const plain: Look = { keys: '#2a2c33', letters: '#ffffff' };

/** Its rim makes it stand out from dark and from light grounds. */
function cap(paints: Paints, outline: string, look: Look): Markup {
  const isFaint = Math.abs(lightness(look.keys) - lightness(look.letters)) < 0.4;
  const face = isFaint ? darker(look.keys, 0.4) : look.keys;
  const rim = lightness(face) < 0.5 ? lighter(face, 0.42) : darker(face, 0.34);
  return path(outline, {
    ...line(paints.down(lighter(rim, 0.15), rim), 2),
    fill: paints.down(lighter(face, 0.14), face, darker(face, 0.2)),
  });
}

/** What the mapping pages show on a key. */
const drawingOf = (name: string, ink: string): Markup => {
  const { text, textSize, ...shapes } = glyphOf(name);
  return sign(shapes, ink, 2) + (text ? lettering(text, textSize * 0.7, ink, 2) : '');
};

function key(name: string): string {
  const { width, outline } = glyphOf(name).cap;
  return picture({ x: -width / 2 - 1, y: -19, width: width + 2, height: 38 }, (paints) =>
    [cap(paints, outline, plain), drawingOf(name, plain.letters)].join(''),
  );
}

/** White, for a mask or a theme's filter. */
const withoutCap = (name: string): string =>
  picture({ x: -14, y: -14, width: 28, height: 28 }, () => drawingOf(name, '#fff'));

/** A round key with a sign in strong lines; the sign is enlarged, its lines are not. */
const roundKey = (look: Look, d: string, scale: number): string =>
  picture({ x: -19, y: -19, width: 38, height: 38 }, (paints) =>
    [
      cap(paints, roundCap().outline, look),
      path(d, { ...line(look.letters, 2.6 / scale), transform: `scale(${scale})` }),
    ].join(''),
  );

/** The controller's own keys, as the bottom bar shows them: signs with their scales. */
const hints: Record<string, readonly [sign: string, scale: number]> = {
  Directionl: [arrowHeads([0, 0], 6.5), 1.1],
  Confirm: [letters.A, 1.6],
  Cancel: [letters.B, 1.6],
  X: [letters.X, 1.6],
  Y: [letters.Y, 1.6],
  Options: [signs.Sta!, 2.6],
};

const mouseKeys = {
  leftMouseClick: 'MS_LEFT_CLICK',
  midMouseClick: 'MS_MID_CLICK',
  rightMouseClick: 'MS_RIGHT_CLICK',
  mouse4Click: 'MS_BUTTON4',
  mouse5Click: 'MS_BUTTON5',
  scrollWheelUp: 'MS_WHEEL_UP',
  scrollWheelDown: 'MS_WHEEL_DOWN',
};

const names = new Set(modelTable.flatMap(({ Mapping = {} }) => Object.values(Mapping)));

export const keyPictures: Pictures = {
  ...Object.fromEntries(Array.from(names, (name) => [`common/keys/${name}`, () => key(name)])),
  'common/keys/Xbox': () => roundKey(plain, signs.PS!, 1.3),
  'common/keys/Unknow_001': () => roundKey(plain, 'M-3.6-4A3.7 3.7 0 1 1 1.6-.6C.5 0 0 .8 0 2M0 6V6.1', 1.4),
  ...Object.fromEntries(
    Object.entries(mouseKeys).map(([picture, name]) => [`icons/${picture}`, () => withoutCap(name)]),
  ),
  ...Object.fromEntries(
    Object.entries(editions).flatMap(([folder, look]) =>
      Object.entries(hints).map(([name, [d, scale]]) => [
        `devices/${folder}/${name}`,
        () => roundKey(look, d, scale),
      ]),
    ),
  ),
};
