import type { LightName } from '#common/records/lights.ts';
import type { LightMode, LightTab } from './light-model.ts';
import {
  controls,
  dockDefaults,
  defaultsOfModes,
  commonModes,
  hsv,
  modePath,
  sameColourFor,
  lightModelOfSlots,
  stripLamps,
  overviewTile,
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

/** A light with a single light zone, such as that of the home button. */
interface SingleLight {
  title: string;
  /** In the profile, the names of the light's settings begin with this word. */
  settingPrefix: 'home' | 'profileNum';
  /** The name of the light's colour in the profile. */
  colourName: LightName;
  colourTitle: 'HomeButtonColor' | 'ProfileNumColor';
  modeLamps?: LightTab['modeLamps'];
}

/** The tab of a light that either keeps the colour that the player has chosen, or cycles through all colours. */
function singleLightTab({ title, settingPrefix, colourName, colourTitle, modeLamps }: SingleLight): LightTab {
  const singleColor: LightMode = {
    mode: 1,
    text: 'Z9LightPreset1',
    colour: `lights.color.${colourName}`,
  };
  const rainbow: LightMode = {
    mode: 4,
    text: 'Z9LightPreset4',
    // Profiles call this mode "phantom".
    speed: `lights.light.${settingPrefix}RgbPhantomSpeed`,
  };
  return {
    title,
    modeLamps,
    modePath: `lights.light.${settingPrefix}RgbEffectIndex`,
    modes: [singleColor, rainbow],
    fallbackMode: singleColor,
    controls: [
      controls.modes({ columns: 2, title: 'LightEffect' }),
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
    { ...commonModes.singleColor, ...fibreZones },
    { ...commonModes.breathing, ...fibreZones },
    commonModes.rainbow,
    commonModes.phantom,
    commonModes.off,
  ],
  modeLamps: stripLamps,
  controls: [
    controls.modes({ columns: 3, title: 'LightEffect' }),
    controls.speed,
    controls.hue,
    { kind: 'zones', title: 'LightStripColor' },
    controls.brightness,
    controls.sleep,
  ],
};

export const W4_8K = lightModelOfSlots({
  slotDefaults: {
    light: {
      mode: 1,
      homeRgbEffectIndex: 1,
      profileNumRgbEffectIndex: 1,
      homeRgbPhantomSpeed: 50,
      profileNumRgbPhantomSpeed: 50,
      ...defaultsOfModes(50),
      phantomHue: 100,
      rainbowHue: 0,
    },
    color: sameColourFor(
      ['home', 'lowerLeft', 'lowerRight', 'upperLeft', 'upperRight', 'profileNum', 'homeButton'],
      hsv(0, 0, 100),
    ),
  },
  sharedDefaults: dockDefaults,
  tabs: [
    singleLightTab({
      title: 'HOME',
      settingPrefix: 'home',
      colourName: 'homeButton',
      colourTitle: 'HomeButtonColor',
      modeLamps: { rgbHome: 'lights.color.homeButton' },
    }),
    singleLightTab({
      title: 'ChannelLight',
      settingPrefix: 'profileNum',
      colourName: 'profileNum',
      colourTitle: 'ProfileNumColor',
    }),
    fibreLight,
  ],
  tile: overviewTile(fibreLight),
});
