import type { LightControl, LightTab } from './light-model.ts';
import {
  controls,
  dock,
  each,
  effects,
  hsv,
  modeAt,
  slotLights,
  stripLamps,
  tileOf,
  withDock,
  zone,
} from './slot-parts.ts';

const strip = {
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
/** All effects have the same. */
const common = { brightness: 'lights.light.globalBrightness', speed: 'lights.light.speed' } as const;
const globalBrightness: LightControl = {
  ...controls.inSteps,
  displayMax: 5,
  title: 'GlobalBrightness',
  at: common.brightness,
};
const stripLight: LightTab = {
  title: 'Animations',
  modeAt,
  modes: [
    { ...effects.still, brightness: common.brightness, ...strip },
    { ...effects.breathing, ...common, ...strip },
    { ...effects.colourful, ...common, hue: 'lights.light.hueOffset' },
    { ...effects.rainbow, ...common },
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
      ...each('lowerLeft lowerRight upperLeft upperRight', hsv(233, 100, 50)),
    },
  },
  withDock,
  {
    tabs: [
      stripLight,
      {
        ...dock,
        controls: [
          { ...controls.inSteps, at: 'device.DockLedBrightness', displayMax: 5 },
          dock.controls[0]!,
          controls.autoStart,
        ],
      },
    ],
    tile: tileOf(stripLight, globalBrightness),
  },
);
