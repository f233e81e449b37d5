import { rowsFor, type ModelName } from '#common/models.ts';
import { ByThemes } from './edition-layouts.ts';
import { points, type Box, type Point } from './outline.ts';

/**
 * The part of the drawing plane that the picture `Cover` fills. All controllers are drawn on a plane of 1000 × 720 units
 * with the same coordinates.
 */
export const coverBox: Box = { x: 260, y: 100, width: 480, height: 480 };
/** `coverBox` as the `viewBox` of an SVG. */
export const coverView = Object.values(coverBox).join(' ');
/** The part of the plane that the picture `FullCover` fills: the controller without any space around it. */
export const closeBox: Box = { x: 270, y: 163, width: 460, height: 340 };

/** The outlines of a controller's right half. The left half mirrors it. */
interface Shape {
  /** From the middle of the upper edge around the side to the middle of the lower edge. */
  shell: readonly Point[];
  bumper: readonly Point[];
  trigger: readonly Point[];
  /** The line between the front and the grip. */
  seam: readonly Point[];
  /** The middle of the motor in the grip. */
  motor: Point;
}

export interface Body extends Shape {
  leftStick: Point;
  rightStick: Point;
  /** The radius of a stick's cap. */
  cap: number;
  dPad: Point;
  dPadForm: 'cross' | 'disc';
  /** The distance from the middle of the D-pad to the end of an arm. */
  reach: number;
  /** The middle of the four face keys, their distance from it and their radius. */
  faceKeys: Point;
  spread: number;
  faceKey: number;
  /** The home key, and its radius. */
  home: Point;
  homeKey: number;
  /** The width of the ring of light around the home key, with its glow. */
  ring?: number;
  /** Where small keys lie, by their names in profiles. */
  smallKeys: Readonly<Record<string, Point>>;
  /** Where the smallest keys lie, which have no signs. */
  tinyKeys: Readonly<Record<string, Point>>;
  /** Where the keys on the upper edge lie. */
  topKeys: Readonly<Record<string, Point>>;
}

export const round: Shape = {
  shell: points(
    '500 200, 580 202, 655 214, 692 250, 709 330, 722 420, 713 476, 688 497, 662 480, 634 432, 584 407, 500 403',
  ),
  bumper: points(
    '556 203!, 563 193.5, 610 191, 665 201, 699 236, 704 297!, 700 269, 684 239, 650 213, 600 204',
  ),
  trigger: points('582 191!, 594 178, 626 171, 660 178, 683 212!, 658 199, 620 192.5'),
  seam: points('716 348, 700 346, 678 348, 641 378, 622 408, 614 424'),
  motor: [682, 424],
};

const swift: Shape = {
  shell: points('500 197, 600 202, 676 228, 706 320, 722 430, 690 497, 650 462, 596 412, 500 405'),
  bumper: points(
    '580 202!, 587 192.5, 634 196, 682 216, 703 266, 704 311!, 700 288, 684.5 239.5, 650 213, 610 204',
  ),
  trigger: points('600 190!, 611 178, 641 172, 673 184, 691 222!, 660 204, 630 195'),
  seam: points('716 316, 672 332, 640 376, 612 426'),
  motor: [680, 420],
};

const broad: Shape = {
  shell: points(
    '500 203, 600 202, 672 212, 706 258, 718 340, 728 428, 717 480, 690 498, 661 482, 636 440, 592 411, 500 406',
  ),
  bumper: points(
    '566 205!, 571 194, 622 191, 680 201, 711 238, 717 300!, 708 262, 690 226, 664 209.5, 608 202',
  ),
  trigger: points('590 191!, 599 175, 634 168, 677 175, 700 214!, 668 198, 628 192'),
  seam: points('724 356, 690 352, 656 376, 640 404, 632 436'),
  motor: [686, 428],
};

const level: Shape = {
  shell: points(
    '500 210, 556 207, 620 202, 672 214, 700 268, 720 392, 717 466, 694 497, 667 480, 640 422, 594 390, 500 385',
  ),
  bumper: points(
    '576 207!, 582 194, 628 189, 678 202, 701 242, 706 300!, 696 256, 674 219, 640 204.5, 606 203.5',
  ),
  trigger: points('600 191!, 610 175, 641 167, 672 174, 692 212!, 662 198, 632 191'),
  seam: points('718 336, 684 340, 654 370, 626 414'),
  motor: [682, 420],
};

const offsetSticks: Omit<Body, keyof Shape> = {
  leftStick: [380, 276],
  rightStick: [561, 348],
  cap: 34,
  dPad: [437, 350],
  dPadForm: 'cross',
  reach: 35.5,
  faceKeys: [621, 275],
  spread: 34,
  faceKey: 16,
  home: [500, 224],
  homeKey: 14,
  smallKeys: { Sel: [454, 260], Sta: [546, 260], Camera: [483, 289], M: [517, 289] },
  tinyKeys: {},
  topKeys: {},
};

const levelSticks: Omit<Body, keyof Shape> = {
  ...offsetSticks,
  leftStick: [427, 333],
  rightStick: [574, 333],
  cap: 30,
  dPad: [380, 275],
  reach: 29,
  spread: 30,
  faceKey: 13.6,
  home: [501, 300],
  homeKey: 12,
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

const bodies = rowsFor<ModelName, Body>({
  V6: { ...round, ...offsetSticks },
  V7: { ...round, ...offsetSticks, topKeys: { FL2: [440, 199], FR2: [560, 199] } },
  H5ProCE: {
    ...swift,
    ...offsetSticks,
    dPadForm: 'disc',
    home: [500, 245],
    ring: 82,
    smallKeys: { Sel: [449, 252], Sta: [551, 252], Camera: [483, 290], M: [517, 290] },
    topKeys: { FL2: [435, 199], FR2: [565, 199] },
  },
  W4_8K: {
    ...swift,
    ...offsetSticks,
    dPadForm: 'disc',
    home: [499.75, 230.25],
    ring: 87.5,
    homeKey: 15,
    smallKeys: { Sel: [449, 251], Sta: [551, 251], Camera: [500, 263], M: [500, 304] },
    topKeys: { FL1: [439, 199], FR1: [561, 199] },
  },
  Z8MPro: { ...broad, ...offsetSticks, ...lowerLeftStick },
  Z8M2: { ...broad, ...offsetSticks, ...lowerLeftStick },
  P6S: {
    ...broad,
    ...offsetSticks,
    ...lowerLeftStick,
    home: [499, 277],
    homeKey: 12,
    smallKeys: { Sel: [435, 233], Sta: [563, 233], Camera: [470, 277], M: [528, 277] },
  },
  Z9Pro: { ...level, ...withAdditionalKeys },
  Z9CE: { ...level, ...withAdditionalKeys },
  Z9XS: { ...level, ...levelSticks, cap: 28 },
  Z9Lite: {
    ...level,
    ...levelSticks,
    cap: 28,
    home: [501.5, 348],
    smallKeys: { ...levelSticks.smallKeys, M: [501, 290] },
  },
});

/** The model of an edition. Asset folders are named after both, such as "V6/White". */
export const modelOf = (assetsFolder: string): ModelName => assetsFolder.split('/')[0] as ModelName;

/** The body of an edition. The parts of some editions lie in slightly other places than those of their model. */
export function bodyOf(assetsFolder: string): Body {
  const body = bodies[modelOf(assetsFolder)];
  const layout = ByThemes[assetsFolder];
  if (!layout) return body;
  const { L3, R3, DPad } = layout.Testing;
  const { X, Y, Width, Height } = layout.Light.LightBar;
  return {
    ...body,
    leftStick: [L3.X + 35, L3.Y + 35],
    rightStick: [R3.X + 35, R3.Y + 35],
    dPad: [DPad.X + DPad.Width / 2, DPad.Y + 360],
    home: [X + Width / 2, Y + Height / 2],
    ring: Width,
  };
}

/** The directions in which the face keys lie from their common middle. */
const faceKeyDirections = { TRI: [0, -1], SQU: [-1, 0], CIR: [1, 0], CRO: [0, 1] } as const;
type FaceKey = keyof typeof faceKeyDirections;

export const faceKeysOf = ({ faceKeys: [x, y], spread }: Body): (readonly [FaceKey, Point])[] =>
  Object.entries(faceKeyDirections).map(([name, [dx, dy]]) => [
    name as FaceKey,
    [x + dx * spread, y + dy * spread],
  ]);

/** The outline of an area that covers the right grip up to its seam. */
export function gripOf({ seam }: Body): Point[] {
  const end = seam.at(-1)!;
  const corners: Point[] = [end, [end[0], 510], [750, 510], [750, seam[0]![1]]];
  // Points that are listed twice become corners.
  return [...seam, ...corners.flatMap((corner) => [corner, corner]), seam[0]!];
}
