import type { Point } from './outline.ts';

// All positions in this file are in units of the drawing plane, which is 1000 wide and 720 high.

/** The upper left corner of a part. */
interface Corner {
  X: number;
  Y: number;
}

interface Measures extends Corner {
  Width: number;
  Height: number;
}

/** The area that a close-up of the controller shows: left, top, width and height. */
interface View {
  ViewBox: string;
}

export interface EditionLayout {
  Testing: {
    /** `X` is the left end of the D-pad, and `Y` its middle, counted from the middle of the drawing plane. */
    DPad: Corner & { Width: number };
    /** The upper left corners of the indicators that lie on the sticks, which are 70 wide and high. */
    L3: Corner;
    R3: Corner;
  };
  Sticks: { Left: View; Right: View };
  Motion: { LeftStick: View; RightStick: View };
  /** The ring of light around the home key. */
  Light: { LightBar: Measures };
}

const D_PAD_WIDTH = 71;

/** An edition's layout in the short form that the table `ByThemes` uses. */
interface ShortLayout {
  /** `y` is counted from the middle of the drawing plane. */
  dPad: [leftEdge: number, middleY: number];
  /** The upper left corners of the round indicators that lie on the sticks. */
  leftStickIndicator: Point;
  rightStickIndicator: Point;
  /** The ring of light around the home key. */
  homeRing: [x: number, y: number, width: number, height: number];
  stickViewBoxes: [left: string, right: string];
  motionViewBoxes: [left: string, right: string];
}

/** Converts a layout to the form that the pages read: one part for each page, and objects with named measures. */
function fullLayout(layout: ShortLayout): EditionLayout {
  const [dPadLeftEdge, dPadMiddleY] = layout.dPad;
  const [leftIndicatorX, leftIndicatorY] = layout.leftStickIndicator;
  const [rightIndicatorX, rightIndicatorY] = layout.rightStickIndicator;
  const [ringX, ringY, ringWidth, ringHeight] = layout.homeRing;
  const [leftStickView, rightStickView] = layout.stickViewBoxes;
  const [leftMotionView, rightMotionView] = layout.motionViewBoxes;
  return {
    Testing: {
      DPad: { X: dPadLeftEdge, Y: dPadMiddleY, Width: D_PAD_WIDTH },
      L3: { X: leftIndicatorX, Y: leftIndicatorY },
      R3: { X: rightIndicatorX, Y: rightIndicatorY },
    },
    Sticks: { Left: { ViewBox: leftStickView }, Right: { ViewBox: rightStickView } },
    Motion: { LeftStick: { ViewBox: leftMotionView }, RightStick: { ViewBox: rightMotionView } },
    Light: { LightBar: { X: ringX, Y: ringY, Width: ringWidth, Height: ringHeight } },
  };
}

/** The layouts of editions ("themes") with some parts in slightly other places than usual, by asset folder. */
export const ByThemes: Record<string, EditionLayout> = {
  'H5ProCE/H5Pro': fullLayout({
    dPad: [400, -9],
    leftStickIndicator: [341, 236],
    rightStickIndicator: [527, 311],
    homeRing: [459, 204, 82, 82],
    stickViewBoxes: ['279 155 231 231', '465 229 231 231'],
    motionViewBoxes: ['278 155 232 232', '460 228 232 232'],
  }),
  'H5ProCE/Gold': fullLayout({
    dPad: [400, -11],
    leftStickIndicator: [342, 237],
    rightStickIndicator: [528, 312],
    homeRing: [459, 204, 82, 82],
    stickViewBoxes: ['279 155 231 231', '464 229 231 231'],
    motionViewBoxes: ['277 154 232 232', '460 228 232 232'],
  }),
  'H5ProCE/Yora': fullLayout({
    dPad: [400, -12],
    leftStickIndicator: [343, 235],
    rightStickIndicator: [528, 310],
    homeRing: [460, 203, 80, 80],
    stickViewBoxes: ['279 151 233 233', '464 226 233 233'],
    motionViewBoxes: ['277 151 231 231', '461 224 233 233'],
  }),
  'H5ProCE/Courtan': fullLayout({
    dPad: [400, -9],
    leftStickIndicator: [343, 237],
    rightStickIndicator: [528, 311],
    homeRing: [459.3, 204.2, 82, 82.3],
    stickViewBoxes: ['279 154 232 232', '465 229 231 231'],
    motionViewBoxes: ['277 154 232 232', '461 228 232 232'],
  }),
  'H5ProCE/Pixaro': fullLayout({
    dPad: [400, -11],
    leftStickIndicator: [342, 237],
    rightStickIndicator: [528, 312],
    homeRing: [459, 204, 82, 82],
    stickViewBoxes: ['279 154 232 232', '464 228 233 233'],
    motionViewBoxes: ['276 153 232 232', '462 227 232 232'],
  }),
  'H5ProCE/Mirelith': fullLayout({
    dPad: [400, -11],
    leftStickIndicator: [342, 237],
    rightStickIndicator: [528, 312],
    homeRing: [459, 204, 82, 82],
    stickViewBoxes: ['279 154 232 232', '464 228 233 233'],
    motionViewBoxes: ['276 153 232 232', '462 227 232 232'],
  }),
  'H5ProCE/Tessaly': fullLayout({
    dPad: [400, -9],
    leftStickIndicator: [342, 238],
    rightStickIndicator: [528, 312],
    homeRing: [460, 205, 80, 80],
    stickViewBoxes: ['279 155 231 231', '465 229 231 231'],
    motionViewBoxes: ['276 153 232 232', '462 227 232 232'],
  }),
  'H5ProCE/GradientBlue': fullLayout({
    dPad: [400, -9],
    leftStickIndicator: [342, 238],
    rightStickIndicator: [528, 312],
    homeRing: [460, 205, 80, 80],
    stickViewBoxes: ['279 155 231 231', '465 229 231 231'],
    motionViewBoxes: ['276 153 232 232', '462 227 232 232'],
  }),
  'W4_8K/Black': fullLayout({
    dPad: [404, -9],
    leftStickIndicator: [345, 240],
    rightStickIndicator: [526, 312],
    homeRing: [456, 186.5, 87.5, 87.5],
    stickViewBoxes: ['282 157 231 231', '463.5 229 231 231'],
    motionViewBoxes: ['279 155 232 232', '460 227 232 232'],
  }),
};
