import {
  mouseOutline,
  mouseBox,
  rightMouseButton,
  mouseParts,
  sideButtons,
  wheel,
  wheelOpening,
} from '../../../ui/widgets/pictures/mouse.ts';
import { mirrored, pathThrough, pillPath, pointsAlong } from '../../../ui/widgets/pictures/outline.ts';
import { signs } from '../../../ui/widgets/pictures/signs.ts';
import {
  darker,
  withOpacity,
  group,
  lighter,
  lineStyle,
  path,
  picture,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import { cushion, bump, sumOfReliefs } from '../kit/relief.ts';
import { drawShading, sampleSurface } from '../kit/lighting.ts';
import { finishOn } from './materials.ts';
import { contour, mouldedPart } from './moulded.ts';
import { holeEdgeFill, insideOfHoleFill } from './sockets.ts';

const mouseColour = '#2c2d35';

/** Draws a dark line with a bright lower edge. */
function groove(pathData: string): Markup {
  const lowerEdge = { ...lineStyle(withOpacity('#ffffff', 0.16), 1.4), transform: 'translate(0 1.2)' };
  const darkLine = lineStyle(withOpacity('#000000', 0.8), 1.6);
  return path(pathData, lowerEdge) + path(pathData, darkLine);
}

/** Draws the body of the mouse and the grooves around its two large buttons. */
function body(defs: SvgDefs): Markup {
  const outline = pathThrough(mouseOutline);
  const relief = sumOfReliefs(
    cushion(pointsAlong(mouseOutline, 8), { edge: 64, height: 40 }),
    bump([500, 250], { reach: [90, 130], height: 16 }), // for the palm
  );
  const area = { x: 396, y: 0, width: 208, height: 348 }; // contains the whole body
  const shading = drawShading(sampleSurface(relief, area, { pixelSize: 2 }), () =>
    finishOn('satin', mouseColour),
  );
  const shadingAndGrooves = group(
    defs.clippedTo(outline),
    shading,
    groove(pathThrough(rightMouseButton)),
    groove(pathThrough(mirrored(rightMouseButton))),
  );
  const edgeColour = defs.gradientDown(
    withOpacity('#ffffff', 0.55),
    [0.4, withOpacity('#ffffff', 0.12)],
    withOpacity('#ffffff', 0),
  );
  return [
    path(outline, { fill: mouseColour, ...contour }),
    shadingAndGrooves,
    path(outline, lineStyle(edgeColour)),
  ].join('');
}

/** Draws the hole for the wheel. Arrows above and below the wheel stand for turning it. */
function drawWheelOpening(defs: SvgDefs): Markup {
  const { middle, width, height } = wheelOpening;
  const edgeWidth = 1.3;
  const edgePath = pillPath(middle, width + 2 * edgeWidth, height + 2 * edgeWidth);
  const edge = path(edgePath, { fill: holeEdgeFill(defs, mouseColour) });
  const darkInside = path(pillPath(middle, width, height), { fill: insideOfHoleFill(defs) });
  const arrows = [mouseParts.MS_WHEEL_UP!, mouseParts.MS_WHEEL_DOWN!].map(({ middle: [x, y], sign }) =>
    path(sign!.path, { ...lineStyle('#8e9099', 2), transform: `translate(${x} ${y})` }),
  );
  return [edge, darkInside, ...arrows].join('');
}

function drawWheel(defs: SvgDefs): Markup {
  const { middle, width, height } = wheel;
  const [x, y] = middle;
  const outline = pillPath(middle, width, height);
  const roundSurface = defs.gradientDown(
    '#050506',
    [0.2, darker(mouseColour, 0.2)],
    [0.42, lighter(mouseColour, 0.4)],
    [0.7, mouseColour],
    '#050506',
  );
  const grooveDistance = 5;
  const grooves = [-5, -4, -3, -2, -1, 0, 1, 2, 3, 4, 5].map((stepsFromMiddle) => {
    const grooveY = y + stepsFromMiddle * grooveDistance;
    return `M${x - 11} ${grooveY}H${x + 11}`;
  });
  const grooveStyle = lineStyle(withOpacity('#000000', 0.7), 2);
  const drawnGrooves = group(defs.clippedTo(outline), path(grooves.join(''), grooveStyle));
  return path(outline, { fill: roundSurface }) + drawnGrooves;
}

function signOnBack(): Markup {
  const transform = 'translate(500 268) scale(1.7)';
  const darkLine = { ...lineStyle(withOpacity('#000000', 0.5), 2.4), transform };
  const brightCore = { ...lineStyle(withOpacity('#ffffff', 0.3), 1.4), transform };
  return path(signs.PS!, darkLine) + path(signs.PS!, brightCore);
}

/** Draws a computer mouse. Players pick one of its buttons, to map a key of the controller to it. */
export const mouse = (): string =>
  picture(mouseBox, (defs) => {
    const buttonsAtSide = sideButtons.map((button) =>
      mouldedPart(defs, { outline: button, edge: 7 }, mouseColour),
    );
    return [...buttonsAtSide, body(defs), drawWheelOpening(defs), drawWheel(defs), signOnBack()].join('');
  });
