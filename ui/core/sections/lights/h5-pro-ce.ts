import type { LightTab } from './light-model.ts';
import {
  controls,
  dock,
  dockDefaults,
  effectDefaults,
  effects,
  hsv,
  modePath,
  sameForAll,
  slotLights,
  tileOf,
  zone,
} from './slot-lights.ts';

/**
 * The quarters of the home button's ring, in the order upper left, upper right, lower left, lower right. The
 * names in the profile don't match their places.
 */
const ring = [zone('lowerLeft'), zone('upperLeft'), zone('upperRight'), zone('lowerRight')] as const;
const ringLight: LightTab = {
  title: 'Animations',
  modePath,
  modes: [{ ...effects.still, zones: ring }, effects.colourful, effects.rainbow, effects.off],
  lamps: {
    rgbUpperLeft: ring[0].path,
    rgbUpperRight: ring[1].path,
    rgbLowerLeft: ring[2].path,
    rgbLowerRight: ring[3].path,
  },
  controls: [
    controls.modes(2),
    controls.brightness,
    controls.speed,
    controls.hue,
    { kind: 'zones', title: 'HomeButtonColor', isRing: true },
    controls.sleep,
  ],
};

export const H5ProCE = slotLights(
  {
    light: { mode: 1, ...effectDefaults(50), phantomHue: 0, rainbowHue: 0 },
    color: sameForAll('home lowerLeft lowerRight upperLeft upperRight', hsv(60, 100, 100)),
  },
  dockDefaults,
  {
    view: '402 147 200 200',
    tabs: [ringLight, dock],
    tile: tileOf(ringLight),
  },
);
