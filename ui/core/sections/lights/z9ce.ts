import type { LightTab } from './light-model.ts';
import {
  controls,
  defaultsOfModes,
  commonModes,
  hsv,
  modePath,
  lightModelOfSlots,
  zone,
} from './slot-lights.ts';

const panelColourPath = 'lights.color.panel';

const panelLight: LightTab = {
  modePath,
  modes: [
    commonModes.off,
    { ...commonModes.singleColor, colour: panelColourPath },
    { ...commonModes.breathing, colour: panelColourPath },
    { ...commonModes.phantom, mode: 3, hue: 'lights.light.phantomHueOffset' },
    { ...commonModes.rainbow, mode: 4, hue: 'lights.light.rainbowHueOffset' },
    { ...commonModes.radar, colour: panelColourPath },
  ],
  modeLamps: {
    Panel1: panelColourPath,
    Panel2: panelColourPath,
    Panel3: panelColourPath,
    Panel4: panelColourPath,
    Panel5: panelColourPath,
  },
  lampsWithoutMode: { Home: 'lights.color.home' },
  controls: [
    controls.modes({ columns: 3, title: 'Animations' }),
    { kind: 'slider', title: 'Color', needs: 'colour', part: 'h', max: 360 },
    { kind: 'slider', title: 'Saturation', needs: 'colour', part: 's' },
    { kind: 'slider', title: 'Brightness', needs: 'brightness', unit: '%' },
    controls.speed,
  ],
};

export const Z9CE = lightModelOfSlots({
  slotDefaults: {
    light: { mode: 3, ...defaultsOfModes(100), phantomHueOffset: 100, rainbowHueOffset: 100 },
    color: { panel: hsv(233, 100, 50), home: hsv(0, 0, 100) },
  },
  sharedDefaults: { StandbyTime: 10 },
  tabs: [
    {
      ...panelLight,
      controls: [
        ...panelLight.controls,
        controls.hue,
        { kind: 'zones', title: 'ButtonLight', zones: [zone('home')] },
        controls.sleep,
      ],
    },
  ],
  tile: panelLight,
});
