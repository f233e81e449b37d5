import type { LightName } from '#common/records/lights.ts';
import type { LightMode, LightTab } from './light-model.ts';
import {
  controls,
  dockDefaults,
  effectDefaults,
  effects,
  hsv,
  modeAt,
  sameForAll,
  slotLights,
  stripLamps,
  tileOf,
  zone,
} from './slot-lights.ts';

const fibreZones = {
  zones: [
    zone('upperLeft', '1', [
      [438, 240],
      [215, 240],
    ]),
    zone('lowerLeft', '2', [
      [390, 362],
      [215, 362],
    ]),
    zone('upperRight', '3', [
      [561, 240],
      [785, 240],
    ]),
    zone('lowerRight', '4', [
      [613, 362],
      [785, 362],
    ]),
  ],
};

/** The tab of a light that has one colour, or cycles through all colours. */
function singleLightTab(
  title: string,
  light: 'home' | 'profileNum',
  colour: LightName,
  colourTitle: 'HomeButtonColor' | 'ProfileNumColor',
  lamps?: LightTab['lamps'],
): LightTab {
  const singleColour: LightMode = { mode: 1, text: 'Z9LightPreset1', colour: `lights.color.${colour}` };
  return {
    title,
    lamps,
    modeAt: `lights.light.${light}RgbEffectIndex`,
    modes: [singleColour, { mode: 4, text: 'Z9LightPreset4', speed: `lights.light.${light}RgbPhantomSpeed` }],
    otherwise: singleColour,
    controls: [
      controls.modes(2, 'LightEffect'),
      { kind: 'slider', title: 'Speed', needs: 'speed', displayMax: 255 },
      { kind: 'picker', title: colourTitle },
      controls.sleep,
    ],
  };
}

const fibreLight: LightTab = {
  title: 'LightBar',
  modeAt,
  modes: [
    { ...effects.still, ...fibreZones },
    { ...effects.breathing, ...fibreZones },
    effects.rainbow,
    effects.colourful,
    effects.off,
  ],
  lamps: stripLamps,
  controls: [
    controls.modes(3, 'LightEffect'),
    controls.speed,
    controls.hue,
    { kind: 'zones', title: 'LightStripColor' },
    controls.brightness,
    controls.sleep,
  ],
};

export const W4_8K = slotLights(
  {
    light: {
      mode: 1,
      homeRgbEffectIndex: 1,
      profileNumRgbEffectIndex: 1,
      homeRgbPhantomSpeed: 50,
      profileNumRgbPhantomSpeed: 50,
      ...effectDefaults(50),
      phantomHue: 100,
      rainbowHue: 0,
    },
    color: sameForAll('home lowerLeft lowerRight upperLeft upperRight profileNum homeButton', hsv(0, 0, 100)),
  },
  dockDefaults,
  {
    tabs: [
      singleLightTab('HOME', 'home', 'homeButton', 'HomeButtonColor', { rgbHome: 'lights.color.homeButton' }),
      singleLightTab('ChannelLight', 'profileNum', 'profileNum', 'ProfileNumColor'),
      fibreLight,
    ],
    tile: tileOf(fibreLight),
  },
);
