import type { LightName } from '#common/records/lights.ts';
import type { LightMode, LightTab } from './light-model.ts';
import {
  controls,
  dockDefaults,
  effectDefaults,
  effects,
  hsv,
  modePath,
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

interface SingleLight {
  title: string;
  /** What the names of the light's settings begin with in the profile. */
  settings: 'home' | 'profileNum';
  /** The name of its colour in the profile. */
  colour: LightName;
  colourTitle: 'HomeButtonColor' | 'ProfileNumColor';
  lamps?: LightTab['lamps'];
}

/** The tab of a light that has one colour, or cycles through all colours. */
function singleLightTab({ title, settings, colour, colourTitle, lamps }: SingleLight): LightTab {
  const singleColour: LightMode = { mode: 1, text: 'Z9LightPreset1', colour: `lights.color.${colour}` };
  const allColours: LightMode = {
    mode: 4,
    text: 'Z9LightPreset4',
    speed: `lights.light.${settings}RgbPhantomSpeed`,
  };
  return {
    title,
    lamps,
    modePath: `lights.light.${settings}RgbEffectIndex`,
    modes: [singleColour, allColours],
    fallbackMode: singleColour,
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
  modePath,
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
      singleLightTab({
        title: 'HOME',
        settings: 'home',
        colour: 'homeButton',
        colourTitle: 'HomeButtonColor',
        lamps: { rgbHome: 'lights.color.homeButton' },
      }),
      singleLightTab({
        title: 'ChannelLight',
        settings: 'profileNum',
        colour: 'profileNum',
        colourTitle: 'ProfileNumColor',
      }),
      fibreLight,
    ],
    tile: tileOf(fibreLight),
  },
);
