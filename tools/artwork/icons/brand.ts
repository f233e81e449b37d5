import { readFileSync } from 'node:fs';
import { encode } from 'uqr';
import { communityLink } from '#ui/core/tables/links.ts';
import { inProject } from '../../project.ts';
import { path, picture } from '../kit/drawing.ts';
import type { Pictures } from '../kit/pictures.ts';
import { lettering } from './lettering.ts';
import { box } from './shapes.ts';

/**
 * Draws the QR code for the community. It's dark on white in every theme, as not every phone reads a bright one on
 * dark.
 */
function communityCode(): string {
  const { data, size } = encode(communityLink, { ecc: 'M', border: 4 });
  const darkCells = data.flatMap((row, y) =>
    row.flatMap((isDark, x) => (isDark ? [`M${x} ${y}h1v1h-1Z`] : [])),
  );
  return picture(
    { x: 0, y: 0, width: size, height: size },
    () => path(box(0, 0, size, size, 2), { fill: '#fff' }) + path(darkCells.join(''), { fill: '#111' }),
  );
}

export const brandPictures: Pictures = {
  'icons/logo': () => readFileSync(inProject('build/icon.svg'), 'utf8'),
  'icons/connect': () =>
    picture({ x: -45.5, y: -6.5, width: 91, height: 13 }, () => lettering('CONNECT', 8, '#fff', 1.25, 9.2)),
  'common/basic/qrcode-discord-v2': communityCode,
};
