import { signs } from '../../../ui/widgets/pictures/signs.ts';
import {
  darker,
  element,
  ellipse,
  withOpacity,
  group,
  lighter,
  line,
  path,
  picture,
} from '../kit/drawing.ts';

const body = { colour: '#2a2b32', accent: '#ff4b52' };

/** Draws the wireless receiver, which stands on its plug. */
export const dongle = (): string =>
  picture({ x: 0, y: 0, width: 460, height: 330 }, (paints) => {
    const block = (x: number, y: number, width: number, height: number, rx: number, fill: string): string =>
      element('rect', { x, y, width, height, rx, fill });
    const metal = paints.gradientAcross(
      '#6d7078',
      [0.16, '#d9dce3'],
      [0.5, '#a4a8b2'],
      [0.84, '#e6e8ed'],
      '#5f626a',
    );
    const plastic = paints.gradientAcross(
      darker(body.colour, 0.6),
      [0.12, lighter(body.colour, 0.22)],
      [0.4, body.colour],
      [0.86, darker(body.colour, 0.25)],
      [0.95, lighter(body.colour, 0.16)],
      darker(body.colour, 0.6),
    );
    return [
      ellipse([230, 312], [96, 9], {
        fill: paints.radialGradient([0.5, 0.5], 0.5, withOpacity('#000000', 0.4), '#00000000'),
      }),
      block(182, 206, 96, 104, 4, metal),
      block(182, 206, 96, 14, 0, paints.gradientDown(withOpacity('#000000', 0.55), '#00000000')),
      block(198, 240, 22, 18, 2, '#2d2f35'),
      block(240, 240, 22, 18, 2, '#2d2f35'),
      block(182, 300, 96, 10, 4, paints.gradientDown('#00000000', withOpacity('#000000', 0.4))),
      block(164, 22, 132, 188, 26, plastic),
      block(
        164,
        22,
        132,
        188,
        26,
        paints.gradientDown(
          withOpacity('#ffffff', 0.3),
          [0.16, '#ffffff00'],
          [0.8, '#00000000'],
          withOpacity('#000000', 0.5),
        ),
      ),
      element('rect', {
        x: 164.5,
        y: 22.5,
        width: 131,
        height: 187,
        rx: 25.5,
        ...line(paints.gradientDown(withOpacity('#ffffff', 0.6), withOpacity('#ffffff', 0.08))),
      }),
      path('M180 168H280', line(withOpacity('#000000', 0.6), 1.4)),
      path('M180 169.4H280', line(withOpacity('#ffffff', 0.14))),
      group(
        { transform: 'translate(230 100) scale(4)' },
        path(signs.PS!, line(withOpacity(body.accent, 0.25), 5)),
        path(signs.PS!, line(body.accent, 2)),
        path(signs.PS!, line(lighter(body.accent, 0.6), 0.7)),
      ),
      block(216, 184, 28, 6, 3, '#0c0c10'),
      block(218, 185.4, 24, 3.2, 1.6, lighter(body.accent, 0.2)),
    ].join('');
  });
