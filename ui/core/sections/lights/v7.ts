import type { LightControl, LightTab } from './light-model.ts';
import {
  controls,
  dock,
  dockDefaults,
  effects,
  hsv,
  modePath,
  sameForAll,
  slotLights,
  stripLamps,
  tileOf,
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
/** All effects share one brightness and one speed. */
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
    { ...effects.still, brightness: sharedPaths.brightness, ...stripZones },
    { ...effects.breathing, ...sharedPaths, ...stripZones },
    { ...effects.colourful, ...sharedPaths, hue: 'lights.light.hueOffset' },
    { ...effects.rainbow, ...sharedPaths },
    effects.off,
  ],
  lamps: stripLamps,
  steadyLamps: { rgbHome: 'lights.color.home' },
  controls: [
    controls.modes(3),
    globalBrightness,
    controls.speed,
    controls.hue,
    { kind: 'zones', title: 'LightStripColor' },
    { kind: 'zones', title: 'HomeButtonColor', zones: [zone('home')] },
    controls.sleep,
  ],
};

export const V7 = slotLights(
  {
    light: { speed: 50, mode: 4, globalBrightness: 100, hueOffset: 0 },
    color: {
      home: hsv(0, 0, 100),
      ...sameForAll('lowerLeft lowerRight upperLeft upperRight', hsv(233, 100, 50)),
    },
  },
  dockDefaults,
  {
    tabs: [
      stripLight,
      {
        ...dock,
        controls: [
          { ...controls.steppedBrightness, path: 'device.DockLedBrightness', displayMax: 5 },
          dock.controls[0]!,
          controls.autoStart,
        ],
      },
    ],
    tile: tileOf(stripLight, globalBrightness),
  },
);
