import { readFileSync } from 'node:fs';
import { encode } from 'uqr';
import { communityLink } from '#ui/core/tables/links.ts';
import { inProject } from '../../project.ts';
import { path, picture } from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import { lettering } from './lettering.ts';
import { roundRect } from './shapes.ts';

/** Draws the QR code for the community's page, always dark on white: not every phone reads a bright code on dark. */
function communityCode(): string {
  const { data: rows, size } = encode(communityLink, { ecc: 'M', border: 4 });
  const squares = rows.flatMap((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1Z` : '')));
  const background = path(roundRect(0, 0, size, size, 2), { fill: '#fff' });
  const code = path(squares.join(''), { fill: '#111' });
  return picture({ x: 0, y: 0, width: size, height: size }, () => background + code);
}

/** Draws the word below "VELKORA" in the window. The picture is exactly as large as the word: change both together. */
const connectWord = (): string =>
  picture({ x: -45.5, y: -6.5, width: 91, height: 13 }, () =>
    lettering('CONNECT', { height: 8, colour: '#fff', lineWidth: 1.25, gap: 9.2 }),
  );

export const brandPictures: Pictures = {
  'icons/logo': () => readFileSync(inProject('build/icon.svg'), 'utf8'),
  'icons/connect': connectWord,
  'common/basic/qrcode-discord-v2': communityCode,
};
