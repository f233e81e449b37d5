import type { LightTab } from './light-model.ts';
import {
  controls,
  effectDefaults,
  effects,
  hsv,
  modePath,
  sameForAll,
  slotLights,
  zone,
} from './slot-lights.ts';

const panelColour = { colour: 'lights.color.panel' } as const;

const panelLight: LightTab = {
  modePath,
  modes: [
    effects.off,
    { ...effects.still, ...panelColour },
    { ...effects.breathing, ...panelColour },
    { ...effects.colourful, mode: 3, hue: 'lights.light.phantomHueOffset' },
    { ...effects.rainbow, mode: 4, hue: 'lights.light.rainbowHueOffset' },
    { ...effects.radar, ...panelColour },
  ],
  lamps: sameForAll('Panel1 Panel2 Panel3 Panel4 Panel5', panelColour.colour),
  steadyLamps: { Home: 'lights.color.home' },
  controls: [
    controls.modes(3, 'Animations'),
    { kind: 'slider', title: 'Color', needs: 'colour', part: 'h', max: 360 },
    { kind: 'slider', title: 'Saturation', needs: 'colour', part: 's' },
    { kind: 'slider', title: 'Brightness', needs: 'brightness', unit: '%' },
    controls.speed,
  ],
};

export const Z9CE = slotLights(
  {
    light: { mode: 3, ...effectDefaults(100), phantomHueOffset: 100, rainbowHueOffset: 100 },
    color: { panel: hsv(233, 100, 50), home: hsv(0, 0, 100) },
  },
  { StandbyTime: 10 },
  {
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
  },
);
