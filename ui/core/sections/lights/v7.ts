import type { LightControl, LightTab } from './light-model.ts';
import {
  controls,
  dock,
  dockDefaults,
  commonModes,
  hsv,
  modePath,
  sameColourFor,
  lightModelOfSlots,
  stripLamps,
  overviewTile,
  zone,
} from './slot-lights.ts';

const stripZones = {
  zones: [
    zone('upperLeft', '1', [
      [307, 290],
      [215, 230],
    ]),
    zone('upperRight', '2', [
      [693, 290],
      [785, 230],
    ]),
    zone('lowerLeft', '3', [
      [359, 378],
      [215, 440],
    ]),
    zone('lowerRight', '4', [
      [641, 378],
      [785, 440],
    ]),
  ],
};
/** All modes of this model share one brightness and one speed. */
const sharedPaths = { brightness: 'lights.light.globalBrightness', speed: 'lights.light.speed' } as const;
const globalBrightness: LightControl = {
  ...controls.steppedBrightness,
  displayMax: 5,
  title: 'GlobalBrightness',
  path: sharedPaths.brightness,
};
const stripLight: LightTab = {
  title: 'Animations',
  modePath,
  modes: [
    { ...commonModes.singleColor, brightness: sharedPaths.brightness, ...stripZones },
    { ...commonModes.breathing, ...sharedPaths, ...stripZones },
    { ...commonModes.phantom, ...sharedPaths, hue: 'lights.light.hueOffset' },
    { ...commonModes.rainbow, ...sharedPaths },
    commonModes.off,
  ],
  modeLamps: stripLamps,
  lampsWithoutMode: { rgbHome: 'lights.color.home' },
  controls: [
    controls.modes({ columns: 3 }),
    globalBrightness,
    controls.speed,
    controls.hue,
    { kind: 'zones', title: 'LightStripColor' },
    { kind: 'zones', title: 'HomeButtonColor', zones: [zone('home')] },
    controls.sleep,
  ],
};

export const V7 = lightModelOfSlots({
  slotDefaults: {
    light: { speed: 50, mode: 4, globalBrightness: 100, hueOffset: 0 },
    color: {
      home: hsv(0, 0, 100),
      ...sameColourFor(['lowerLeft', 'lowerRight', 'upperLeft', 'upperRight'], hsv(233, 100, 50)),
    },
  },
  sharedDefaults: dockDefaults,
  tabs: [
    stripLight,
    {
      ...dock,
      controls: [
        { ...controls.steppedBrightness, path: 'shared.DockLedBrightness', displayMax: 5 },
        dock.controls[0]!,
        controls.autoStart,
      ],
    },
  ],
  tile: overviewTile(stripLight, globalBrightness),
});
