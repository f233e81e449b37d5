import { signs } from '../../../ui/widgets/pictures/signs.ts';
import type { Box } from '../../../ui/widgets/pictures/outline.ts';
import {
  darker,
  element,
  ellipse,
  withOpacity,
  group,
  lighter,
  lineStyle,
  path,
  picture,
  type Attributes,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';

const bodyColour = '#2a2b32';
/** The colour of the lamp and of the sign on the receiver. */
const lightColour = '#ff4b52';

type Rectangle = Box & { cornerRadius?: number };

const rectangle = ({ x, y, width, height, cornerRadius = 0 }: Rectangle, attributes: Attributes): Markup =>
  element('rect', { x, y, width, height, rx: cornerRadius, ...attributes });

const metalGradient = (defs: SvgDefs): string =>
  defs.gradientAcross('#6d7078', [0.16, '#d9dce3'], [0.5, '#a4a8b2'], [0.84, '#e6e8ed'], '#5f626a');

const plasticGradient = (defs: SvgDefs): string =>
  defs.gradientAcross(
    darker(bodyColour, 0.6),
    [0.12, lighter(bodyColour, 0.22)],
    [0.4, bodyColour],
    [0.86, darker(bodyColour, 0.25)],
    [0.95, lighter(bodyColour, 0.16)],
    darker(bodyColour, 0.6),
  );

/** Draws the receiver's USB plug. */
function plug(defs: SvgDefs, metalFill: string): Markup {
  const outline = { x: 182, y: 206, width: 96, height: 104 };
  const [holeWidth, holeMargin] = [22, 16];
  const leftHoleX = outline.x + holeMargin;
  const rightHoleX = outline.x + outline.width - holeMargin - holeWidth;
  const holes = [leftHoleX, rightHoleX].map((x) =>
    rectangle({ x, y: 240, width: holeWidth, height: 18, cornerRadius: 2 }, { fill: '#2d2f35' }),
  );
  const transparent = withOpacity('#000000', 0);
  const shadowOfBody = defs.gradientDown(withOpacity('#000000', 0.55), transparent);
  const darkLowerEdge = defs.gradientDown(transparent, withOpacity('#000000', 0.4));
  const lowerEdge = { ...outline, y: outline.y + outline.height - 10, height: 10 };
  return [
    rectangle({ ...outline, cornerRadius: 4 }, { fill: metalFill }),
    rectangle({ ...outline, height: 14 }, { fill: shadowOfBody }),
    ...holes,
    rectangle({ ...lowerEdge, cornerRadius: 4 }, { fill: darkLowerEdge }),
  ].join('');
}

/** Draws the receiver without its plug. */
function body(defs: SvgDefs, plasticFill: string): Markup {
  const outline = { x: 164, y: 22, width: 132, height: 188, cornerRadius: 26 };
  const shading = defs.gradientDown(
    withOpacity('#ffffff', 0.3),
    [0.16, withOpacity('#ffffff', 0)],
    [0.8, withOpacity('#000000', 0)],
    withOpacity('#000000', 0.5),
  );
  const edgeColour = defs.gradientDown(withOpacity('#ffffff', 0.6), withOpacity('#ffffff', 0.08));
  // The bright edge lies half a line's width inside the outline, so that the whole line is on the body.
  const edgeBox = {
    x: outline.x + 0.5,
    y: outline.y + 0.5,
    width: outline.width - 1,
    height: outline.height - 1,
    cornerRadius: outline.cornerRadius - 0.5,
  };
  const groove =
    path('M180 168H280', lineStyle(withOpacity('#000000', 0.6), 1.4)) +
    path('M180 169.4H280', lineStyle(withOpacity('#ffffff', 0.14)));
  return [
    rectangle(outline, { fill: plasticFill }),
    rectangle(outline, { fill: shading }),
    rectangle(edgeBox, lineStyle(edgeColour)),
    groove,
  ].join('');
}

/** The sign of the home key: a wide glow, the line itself, and its bright core. */
const glowingSign = group(
  { transform: 'translate(230 100) scale(4)' },
  path(signs.PS!, lineStyle(withOpacity(lightColour, 0.25), 5)),
  path(signs.PS!, lineStyle(lightColour, 2)),
  path(signs.PS!, lineStyle(lighter(lightColour, 0.6), 0.7)),
);

const lamp =
  rectangle({ x: 216, y: 184, width: 28, height: 6, cornerRadius: 3 }, { fill: '#0c0c10' }) +
  rectangle(
    { x: 218, y: 185.4, width: 24, height: 3.2, cornerRadius: 1.6 },
    { fill: lighter(lightColour, 0.2) },
  );

/** Draws the wireless receiver, which stands on its plug. */
export const dongle = (): string =>
  picture({ x: 0, y: 0, width: 460, height: 330 }, (defs) => {
    const [metalFill, plasticFill] = [metalGradient(defs), plasticGradient(defs)];
    const shadowFill = defs.gradientFromCentre(
      { shareOfWidth: 0.5 },
      withOpacity('#000000', 0.4),
      withOpacity('#000000', 0),
    );
    const shadow = ellipse([230, 312], [96, 9], { fill: shadowFill });
    return [shadow, plug(defs, metalFill), body(defs, plasticFill), glowingSign, lamp].join('');
  });
