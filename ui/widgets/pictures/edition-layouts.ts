interface Corner {
  X: number;
  Y: number;
}

interface Measures extends Corner {
  Width: number;
  Height: number;
}

/** A part of the picture, as the `viewBox` of an SVG: left, top, width and height. */
interface View {
  ViewBox: string;
}

/** Where the moving and lit parts of an edition lie on its picture, and which parts of the picture close-ups show. */
export interface EditionLayout {
  Testing: {
    /** The middle of the D-pad is at `X` plus half of `Width`, and at `Y` plus 360, half the plane's height. */
    DPad: Corner & { Width: number };
    /** The top left corners of the stick indicators, which are 70 wide and high. */
    L3: Corner;
    R3: Corner;
  };
  Sticks: { Left: View; Right: View };
  Motion: { LeftStick: View; RightStick: View };
  Light: { LightBar: Measures };
}

interface Row {
  dPad: [x: number, y: number];
  sticks: [leftX: number, leftY: number, rightX: number, rightY: number];
  ring: [x: number, y: number, width: number, height: number];
  stickViews: [left: string, right: string];
  motionViews: [left: string, right: string];
}

function layout({ dPad, sticks, ring, stickViews, motionViews }: Row): EditionLayout {
  return {
    Testing: {
      DPad: { X: dPad[0], Y: dPad[1], Width: 71 },
      L3: { X: sticks[0], Y: sticks[1] },
      R3: { X: sticks[2], Y: sticks[3] },
    },
    Sticks: { Left: { ViewBox: stickViews[0] }, Right: { ViewBox: stickViews[1] } },
    Motion: { LeftStick: { ViewBox: motionViews[0] }, RightStick: { ViewBox: motionViews[1] } },
    Light: { LightBar: { X: ring[0], Y: ring[1], Width: ring[2], Height: ring[3] } },
  };
}

/** The layouts of editions that differ from their model, by asset folder. */
export const ByThemes: Record<string, EditionLayout> = {
  'H5ProCE/H5Pro': layout({
    dPad: [400, -9],
    sticks: [341, 236, 527, 311],
    ring: [459, 204, 82, 82],
    stickViews: ['279 155 231 231', '465 229 231 231'],
    motionViews: ['278 155 232 232', '460 228 232 232'],
  }),
  'H5ProCE/Gold': layout({
    dPad: [400, -11],
    sticks: [342, 237, 528, 312],
    ring: [459, 204, 82, 82],
    stickViews: ['279 155 231 231', '464 229 231 231'],
    motionViews: ['277 154 232 232', '460 228 232 232'],
  }),
  'H5ProCE/Yora': layout({
    dPad: [400, -12],
    sticks: [343, 235, 528, 310],
    ring: [460, 203, 80, 80],
    stickViews: ['279 151 233 233', '464 226 233 233'],
    motionViews: ['277 151 231 231', '461 224 233 233'],
  }),
  'H5ProCE/Courtan': layout({
    dPad: [400, -9],
    sticks: [343, 237, 528, 311],
    ring: [459.3, 204.2, 82, 82.3],
    stickViews: ['279 154 232 232', '465 229 231 231'],
    motionViews: ['277 154 232 232', '461 228 232 232'],
  }),
  'H5ProCE/Pixaro': layout({
    dPad: [400, -11],
    sticks: [342, 237, 528, 312],
    ring: [459, 204, 82, 82],
    stickViews: ['279 154 232 232', '464 228 233 233'],
    motionViews: ['276 153 232 232', '462 227 232 232'],
  }),
  'H5ProCE/Mirelith': layout({
    dPad: [400, -11],
    sticks: [342, 237, 528, 312],
    ring: [459, 204, 82, 82],
    stickViews: ['279 154 232 232', '464 228 233 233'],
    motionViews: ['276 153 232 232', '462 227 232 232'],
  }),
  'H5ProCE/Tessaly': layout({
    dPad: [400, -9],
    sticks: [342, 238, 528, 312],
    ring: [460, 205, 80, 80],
    stickViews: ['279 155 231 231', '465 229 231 231'],
    motionViews: ['276 153 232 232', '462 227 232 232'],
  }),
  'H5ProCE/GradientBlue': layout({
    dPad: [400, -9],
    sticks: [342, 238, 528, 312],
    ring: [460, 205, 80, 80],
    stickViews: ['279 155 231 231', '465 229 231 231'],
    motionViews: ['276 153 232 232', '462 227 232 232'],
  }),
  'W4_8K/Black': layout({
    dPad: [404, -9],
    sticks: [345, 240, 526, 312],
    ring: [456, 186.5, 87.5, 87.5],
    stickViews: ['282 157 231 231', '463.5 229 231 231'],
    motionViews: ['279 155 232 232', '460 227 232 232'],
  }),
};
