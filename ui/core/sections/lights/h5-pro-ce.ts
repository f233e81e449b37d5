import type { LightTab } from './light-model.ts';
import {
  controls,
  dock,
  each,
  effects,
  effectSettings,
  hsv,
  modeAt,
  slotLights,
  tileOf,
  withDock,
  zone,
} from './slot-parts.ts';

/** In the order of the quarters, upper ones first, which their names don't tell. */
const ring = [zone('lowerLeft'), zone('upperLeft'), zone('upperRight'), zone('lowerRight')] as const;
const ringLight: LightTab = {
  title: 'Animations',
  modeAt,
  modes: [{ ...effects.still, zones: ring }, effects.colourful, effects.rainbow, effects.off],
  lamps: {
    rgbUpperLeft: ring[0].at,
    rgbUpperRight: ring[1].at,
    rgbLowerLeft: ring[2].at,
    rgbLowerRight: ring[3].at,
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
    light: { mode: 1, ...effectSettings(50), phantomHue: 0, rainbowHue: 0 },
    color: each('home lowerLeft lowerRight upperLeft upperRight', hsv(60, 100, 100)),
  },
  withDock,
  {
    view: '402 147 200 200',
    tabs: [ringLight, dock],
    tile: tileOf(ringLight),
  },
);
