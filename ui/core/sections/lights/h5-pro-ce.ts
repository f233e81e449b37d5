import type { LightTab } from './light-model.ts';
import {
  controls,
  dock,
  dockDefaults,
  defaultsOfModes,
  commonModes,
  hsv,
  modePath,
  sameColourFor,
  lightModelOfSlots,
  overviewTile,
  zone,
} from './slot-lights.ts';

// The quarters of the ring around the home button. Three of them have misleading names in the profile.
const upperLeft = zone('lowerLeft');
const upperRight = zone('upperLeft');
const lowerLeft = zone('upperRight');
const lowerRight = zone('lowerRight');
const ringLight: LightTab = {
  title: 'Animations',
  modePath,
  modes: [
    { ...commonModes.singleColor, zones: [upperLeft, upperRight, lowerLeft, lowerRight] },
    commonModes.phantom,
    commonModes.rainbow,
    commonModes.off,
  ],
  modeLamps: {
    rgbUpperLeft: upperLeft.path,
    rgbUpperRight: upperRight.path,
    rgbLowerLeft: lowerLeft.path,
    rgbLowerRight: lowerRight.path,
  },
  controls: [
    controls.modes({ columns: 2 }),
    controls.brightness,
    controls.speed,
    controls.hue,
    { kind: 'zones', title: 'HomeButtonColor', isRing: true },
    controls.sleep,
  ],
};

export const H5ProCE = lightModelOfSlots({
  slotDefaults: {
    light: { mode: 1, ...defaultsOfModes(50), phantomHue: 0, rainbowHue: 0 },
    color: sameColourFor(['home', 'lowerLeft', 'lowerRight', 'upperLeft', 'upperRight'], hsv(60, 100, 100)),
  },
  sharedDefaults: dockDefaults,
  view: '402 147 200 200',
  tabs: [ringLight, dock],
  tile: overviewTile(ringLight),
});
