import { pathThrough, type Point } from '../../../ui/widgets/pictures/outline.ts';
import { signs } from '../../../ui/widgets/pictures/signs.ts';
import { dice } from '../kit/dice.ts';
import {
  circle,
  ellipse,
  faint,
  group,
  line,
  mix,
  path,
  picture,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Pictures } from '../pictures.ts';

const [width, height] = [320, 160];
const whole = `M0 0H${width}V${height}H0Z`;

const stars = (seed: number, count: number, lowest: number): Markup => {
  const next = dice(seed);
  return Array.from({ length: count }, () =>
    circle([Math.round(next() * width), Math.round(next() * lowest)], 0.5 + next() * 0.9, {
      fill: faint('#ffffff', 0.3 + next() * 0.7),
    }),
  ).join('');
};

/** Land or water below a line that goes up and down. */
const ridge = (y: number, swing: number, pace: number, fill: string): Markup => {
  const crest = Array.from({ length: 17 }, (_, index): Point => [
    index * 20,
    y + swing * (Math.sin(index * pace) + 0.5 * Math.sin(index * pace * 2.3 + y)),
  ]);
  return path(`${pathThrough(crest, false)}V${height}H0Z`, { fill });
};

/** A low sun over a grid that runs to the horizon. */
function sunset(paints: Paints): Markup {
  const horizon = 98;
  /** As wide as the sun is there. */
  const bars = [70, 77, 84, 91].map((y, row) => {
    const half = Math.sqrt(40 ** 2 - (y - 72) ** 2) + 1;
    return `M${160 - half} ${y}h${2 * half}v${1 + row * 0.8}h${-2 * half}Z`;
  });
  const away = Array.from(
    { length: 21 },
    (_, index) => `M160 ${horizon}L${(index - 10) * 60 + 160} ${height}`,
  );
  const across = [0, 4, 10, 19, 32, 50].map((down) => `M0 ${horizon + down}H${width}`);
  return [
    path(whole, { fill: paints.down('#150a35', [0.35, '#5b1a6b'], [0.6, '#ff5a6e'], '#1a0b3a') }),
    stars(3, 34, 50),
    circle([160, 72], 40, { fill: paints.down('#ffe27a', '#ff8a4d', '#ff3d7f') }),
    path(bars.join(''), { fill: '#8d2a6c' }),
    path(`M0 ${horizon}H${width}V${height}H0Z`, { fill: paints.down('#3a1060', '#0d0628') }),
    path([...away, ...across].join(''), line(faint('#ff5fd0', 0.75), 1.1)),
  ].join('');
}

function aurora(paints: Paints): Markup {
  const curtain = (x: number, colour: string): Markup =>
    Array.from({ length: 24 }, (_, index) => {
      const [left, top] = [x + index * 7, 30 + 14 * Math.sin(index * 0.45 + x)];
      const strength = 0.6 * Math.sin((Math.PI * (index + 0.5)) / 24);
      const fade = paints.down(faint(colour, 0), [0.75, faint(colour, strength)], faint(colour, 0));
      return path(`M${left} ${top}h7v70h-7Z`, { fill: fade });
    }).join('');
  return [
    path(whole, { fill: paints.down('#041028', '#0b2f4d', '#145a63') }),
    stars(8, 60, 90),
    curtain(20, '#35ffb0'),
    curtain(130, '#4bd0ff'),
    ridge(112, 9, 0.9, '#0c2a3d'),
    ridge(126, 10, 0.63, '#071b2a'),
    ridge(142, 6, 1.1, '#030d16'),
  ].join('');
}

function planet(paints: Paints): Markup {
  const ring = (stroke: string, width: number): Markup =>
    ellipse([0, 0], [92, 20], { ...line(stroke, width), transform: 'rotate(-14)' });
  return [
    path(whole, { fill: paints.round([0.7, 0.3], 0.9, '#2b1a5e', [0.5, '#120b30'], '#05040f') }),
    stars(21, 90, height),
    group(
      { transform: 'translate(196 84)' },
      ring(faint('#ffd9a0', 0.5), 7),
      circle([0, 0], 50, {
        fill: paints.round([0.34, 0.28], 0.8, '#ffd7a8', [0.35, '#e0724f'], [0.8, '#5a1f52'], '#1c0b2b'),
      }),
      group(
        { 'clip-path': paints.clip(path('M-120 30L120-30V90H-120Z', {})) },
        ring('#ffd9a0', 7),
        ring('#a9695f', 1.4),
      ),
    ),
    circle([62, 46], 9, { fill: paints.round([0.35, 0.3], 0.8, '#e6f0ff', '#5f6fae', '#151a3c') }),
  ].join('');
}

/** Red silk in long folds. */
function silk(paints: Paints): Markup {
  const folds = Array.from({ length: 9 }, (_, index) =>
    ridge(
      index * 18,
      15,
      0.31 + index * 0.012,
      paints.across(
        mix('#ff5a5f', '#3a0512', index / 9),
        [0.5, mix('#c11c34', '#1c0209', index / 9)],
        mix('#ff7a6b', '#4d0716', index / 9),
      ),
    ),
  );
  return path(whole, { fill: '#ff8f7d' }) + folds.join('');
}

/** Blocks under a square moon. */
function blocks(paints: Paints): Markup {
  const next = dice(14);
  const size = 10;
  const columns = Array.from({ length: width / size }, (_, column) => {
    const top = Math.round(10 + 2 * Math.sin(column * 0.5) + next()) * size;
    const x = column * size;
    return (
      path(`M${x} ${top}h${size}V${height}h${-size}Z`, { fill: mix('#7a4b32', '#5c3726', next()) }) +
      path(`M${x} ${top}h${size}v${size}h${-size}Z`, { fill: mix('#5fd068', '#3aa35a', next()) })
    );
  });
  const cloud = (x: number, y: number): string => `M${x} ${y}h50v10h10v10h-80v-10h20Z`;
  return [
    path(whole, { fill: paints.down('#3c7bff', '#9fd8ff') }),
    path('M236 20h30v30h-30Z', { fill: '#fff6c9' }),
    path(cloud(60, 26) + cloud(170, 52), { fill: faint('#ffffff', 0.85) }),
    ...columns,
  ].join('');
}

function emblem(paints: Paints): Markup {
  const stripes = [0, 1, 2, 3, 4, 5].map((index) => {
    const x = 150 + index * 30;
    return path(`M${x} 0h${16 - index * 2}L${x - 90} ${height}h${index * 2 - 16}Z`, {
      fill: paints.down(faint('#e84950', 0.95 - index * 0.13), faint('#7f0000', 0.2)),
    });
  });
  return [
    path(whole, { fill: paints.between([0, 0], [width, height], '#2a2b32', [0.5, '#121318'], '#050507') }),
    ...stripes,
    group(
      { transform: 'translate(82 78) scale(6.4)' },
      path(signs.PS!, line(faint('#e84950', 0.22), 5)),
      path(signs.PS!, line('#e84950', 2.4)),
      path(signs.PS!, line('#ffd0d2', 0.5)),
    ),
  ].join('');
}

/** What the screen of a controller can show, twice as large as the screen. */
export const wallpaperPictures: Pictures = Object.fromEntries(
  [sunset, aurora, planet, silk, blocks, emblem].map((draw, index) => [
    `devices/P6S/WallpaperPresses/p${index + 1}`,
    () => picture({ x: 0, y: 0, width, height }, draw),
  ]),
);
