import { modelTableFor, type ModelName } from '#common/models.ts';
import { ByThemes as layoutsOfEditions, type EditionLayout } from './edition-layouts.ts';
import { parsePoints, type Box, type Point } from './outline.ts';

/** The part of the drawing plane (1000 × 720 units) that an edition's file `Cover` shows. */
export const coverBox: Box = { x: 260, y: 100, width: 480, height: 480 };
export const coverViewBox = Object.values(coverBox).join(' ');
/** The part of the drawing plane that the file `FullCover` shows: the controller without any space around it. */
export const fullCoverBox: Box = { x: 270, y: 163, width: 460, height: 340 };

/** The outlines on the right half of a controller. The left half is its mirror image. */
interface Shape {
  /** The controller's outline, from the middle of the upper edge around the side to the middle of the lower edge. */
  shell: readonly Point[];
  bumper: readonly Point[];
  trigger: readonly Point[];
  /** The line between the front and the grip, from its outer end to its lower end. */
  seam: readonly Point[];
  /** The middle of the vibration motor. */
  motor: Point;
}

/** The places and sizes of a controller's parts in its picture. The place of each part is that of its middle. */
export interface Body extends Shape {
  leftStick: Point;
  rightStick: Point;
  /** The radius of a stick's cap. */
  capRadius: number;
  dPad: Point;
  dPadForm: 'cross' | 'disc';
  /** The distance from the middle of the D-pad to the end of an arm. */
  armLength: number;
  /** The point between the keys A, B, X and Y. */
  faceKeysMiddle: Point;
  /** The distance from `faceKeysMiddle` to the middle of each of the keys A, B, X and Y. */
  faceKeyDistance: number;
  faceKeyRadius: number;
  home: Point;
  homeKeyRadius: number;
  /** The width of the ring of light around the home key, with its glow. Only some models have this ring. */
  ringWidth?: number;
  /** The keys in the middle of the controller, by their names in profiles. */
  smallKeys: Readonly<Record<string, Point>>;
  /** Even smaller keys in the middle of the controller, which have no signs. */
  tinyKeys: Readonly<Record<string, Point>>;
  /** The keys on the upper edge of the controller. */
  topKeys: Readonly<Record<string, Point>>;
}

export const roundShell: Shape = {
  shell: parsePoints(
    '500 200, 580 202, 655 214, 692 250, 709 330, 722 420, 713 476, 688 497, 662 480, 634 432, 584 407, 500 403',
  ),
  bumper: parsePoints(
    '556 203!, 563 193.5, 610 191, 665 201, 699 236, 704 297!, 700 269, 684 239, 650 213, 600 204',
  ),
  trigger: parsePoints('582 191!, 594 178, 626 171, 660 178, 683 212!, 658 199, 620 192.5'),
  seam: parsePoints('716 348, 700 346, 678 348, 641 378, 622 408, 614 424'),
  motor: [682, 424],
};

const swiftShell: Shape = {
  shell: parsePoints('500 197, 600 202, 676 228, 706 320, 722 430, 690 497, 650 462, 596 412, 500 405'),
  bumper: parsePoints(
    '580 202!, 587 192.5, 634 196, 682 216, 703 266, 704 311!, 700 288, 684.5 239.5, 650 213, 610 204',
  ),
  trigger: parsePoints('600 190!, 611 178, 641 172, 673 184, 691 222!, 660 204, 630 195'),
  seam: parsePoints('716 316, 672 332, 640 376, 612 426'),
  motor: [680, 420],
};

const broadShell: Shape = {
  shell: parsePoints(
    '500 203, 600 202, 672 212, 706 258, 718 340, 728 428, 717 480, 690 498, 661 482, 636 440, 592 411, 500 406',
  ),
  bumper: parsePoints(
    '566 205!, 571 194, 622 191, 680 201, 711 238, 717 300!, 708 262, 690 226, 664 209.5, 608 202',
  ),
  trigger: parsePoints('590 191!, 599 175, 634 168, 677 175, 700 214!, 668 198, 628 192'),
  seam: parsePoints('724 356, 690 352, 656 376, 640 404, 632 436'),
  motor: [686, 428],
};

const levelShell: Shape = {
  shell: parsePoints(
    '500 210, 556 207, 620 202, 672 214, 700 268, 720 392, 717 466, 694 497, 667 480, 640 422, 594 390, 500 385',
  ),
  bumper: parsePoints(
    '576 207!, 582 194, 628 189, 678 202, 701 242, 706 300!, 696 256, 674 219, 640 204.5, 606 203.5',
  ),
  trigger: parsePoints('600 191!, 610 175, 641 167, 672 174, 692 212!, 662 198, 632 191'),
  seam: parsePoints('718 336, 684 340, 654 370, 626 414'),
  motor: [682, 420],
};

/** For models whose left stick is higher than the right one. */
const offsetSticks: Omit<Body, keyof Shape> = {
  leftStick: [380, 276],
  rightStick: [561, 348],
  capRadius: 34,
  dPad: [437, 350],
  dPadForm: 'cross',
  armLength: 35.5,
  faceKeysMiddle: [621, 275],
  faceKeyDistance: 34,
  faceKeyRadius: 16,
  home: [500, 224],
  homeKeyRadius: 14,
  smallKeys: { Sel: [454, 260], Sta: [546, 260], Camera: [483, 289], M: [517, 289] },
  tinyKeys: {},
  topKeys: {},
};

/** For models whose sticks are at the same height. */
const levelSticks: Omit<Body, keyof Shape> = {
  ...offsetSticks,
  leftStick: [427, 333],
  rightStick: [574, 333],
  capRadius: 30,
  dPad: [380, 275],
  armLength: 29,
  faceKeyDistance: 30,
  faceKeyRadius: 13.6,
  home: [501, 300],
  homeKeyRadius: 12,
  smallKeys: { Sel: [465, 260], Sta: [537, 260], Camera: [501, 260], M: [501, 334] },
};

const withAdditionalKeys = {
  ...levelSticks,
  tinyKeys: { C1: [443, 262], C2: [439, 247], C3: [563, 247], C4: [559, 262] },
  topKeys: { T1: [455, 204], T3: [500, 204], T2: [545, 204] },
} satisfies Partial<Body>;

const lowerLeftStick = {
  leftStick: [373, 281],
  rightStick: [562, 346],
  home: [500.5, 227.5],
} satisfies Partial<Body>;

const bodies = modelTableFor<ModelName, Body>({
  V6: { ...roundShell, ...offsetSticks },
  V7: { ...roundShell, ...offsetSticks, topKeys: { FL2: [440, 199], FR2: [560, 199] } },
  H5ProCE: {
    ...swiftShell,
    ...offsetSticks,
    dPadForm: 'disc',
    home: [500, 245],
    ringWidth: 82,
    smallKeys: { Sel: [449, 252], Sta: [551, 252], Camera: [483, 290], M: [517, 290] },
    topKeys: { FL2: [435, 199], FR2: [565, 199] },
  },
  W4_8K: {
    ...swiftShell,
    ...offsetSticks,
    dPadForm: 'disc',
    home: [499.75, 230.25],
    ringWidth: 87.5,
    homeKeyRadius: 15,
    smallKeys: { Sel: [449, 251], Sta: [551, 251], Camera: [500, 263], M: [500, 304] },
    topKeys: { FL1: [439, 199], FR1: [561, 199] },
  },
  Z8MPro: { ...broadShell, ...offsetSticks, ...lowerLeftStick },
  Z8M2: { ...broadShell, ...offsetSticks, ...lowerLeftStick },
  P6S: {
    ...broadShell,
    ...offsetSticks,
    ...lowerLeftStick,
    home: [499, 277],
    homeKeyRadius: 12,
    smallKeys: { Sel: [435, 233], Sta: [563, 233], Camera: [470, 277], M: [528, 277] },
  },
  Z9Pro: { ...levelShell, ...withAdditionalKeys },
  Z9CE: { ...levelShell, ...withAdditionalKeys },
  Z9XS: { ...levelShell, ...levelSticks, capRadius: 28 },
  Z9Lite: {
    ...levelShell,
    ...levelSticks,
    capRadius: 28,
    home: [501.5, 348],
    smallKeys: { ...levelSticks.smallKeys, M: [501, 290] },
  },
});

export const modelOf = (assetsFolder: string): ModelName => assetsFolder.split('/')[0] as ModelName;

/** Half the width of the round indicator that lies on a stick and shows the stick's position. */
const STICK_INDICATOR_RADIUS = 35;
const PLANE_HEIGHT = 720;

/** The middle of a stick. Layouts have the upper left corner of the indicator that lies on the stick. */
const stickMiddle = (indicatorCorner: { X: number; Y: number }): Point => [
  indicatorCorner.X + STICK_INDICATOR_RADIUS,
  indicatorCorner.Y + STICK_INDICATOR_RADIUS,
];

/** The parts of a controller that an edition's layout moves. */
function partsIn({ Testing, Light }: EditionLayout) {
  const { L3, R3, DPad } = Testing;
  const homeRing = Light.LightBar;
  return {
    leftStick: stickMiddle(L3),
    rightStick: stickMiddle(R3),
    // `X` is the D-pad's left edge, but `Y` its middle, counted from the middle of the drawing plane.
    dPad: [DPad.X + DPad.Width / 2, DPad.Y + PLANE_HEIGHT / 2],
    home: [homeRing.X + homeRing.Width / 2, homeRing.Y + homeRing.Height / 2],
    ringWidth: homeRing.Width,
  } satisfies Partial<Body>;
}

/** The places and shapes of a controller's parts in its picture. Some editions have some parts in other places. */
export function bodyOf(assetsFolder: string): Body {
  const body = bodies[modelOf(assetsFolder)];
  const ownLayout = layoutsOfEditions[assetsFolder];
  return ownLayout ? { ...body, ...partsIn(ownLayout) } : body;
}

/** The direction of each key from the point between the keys, as x and y. */
const faceKeyDirections = { TRI: [0, -1], SQU: [-1, 0], CIR: [1, 0], CRO: [0, 1] } as const;
type FaceKey = keyof typeof faceKeyDirections;

export function faceKeysOf({ faceKeysMiddle, faceKeyDistance }: Body): [name: FaceKey, middle: Point][] {
  const [x, y] = faceKeysMiddle;
  const names = Object.keys(faceKeyDirections) as FaceKey[];
  return names.map((name) => {
    const [directionX, directionY] = faceKeyDirections[name];
    return [name, [x + directionX * faceKeyDistance, y + directionY * faceKeyDistance]];
  });
}

/** The outline of the right grip. It reaches beyond the controller, so clip it to the controller's outline. */
export function gripOf({ seam }: Body): Point[] {
  const [seamStart, seamEnd] = [seam[0]!, seam.at(-1)!];
  // No controller's outline reaches as far to the right or as far down.
  const [right, bottom] = [750, 510];
  // In an outline, points that are listed twice are corners.
  const corner = (point: Point): Point[] => [point, point];
  return [
    ...corner(seamStart),
    ...seam.slice(1, -1),
    ...corner(seamEnd),
    // Around the outer side of the grip, from the seam's lower end back to its upper one.
    ...corner([seamEnd[0], bottom]),
    ...corner([right, bottom]),
    ...corner([right, seamStart[1]]),
  ];
}
