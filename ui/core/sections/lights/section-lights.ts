import type { Hsv } from '#common/colours.ts';
import type { LightControl, LightMode, LightModel, LightTab, LightPath, LightZone } from './light-model.ts';

// Default values. `light` and `dpad` are named like the settings in the profile.
const red: Hsv = { h: 0, s: 100, v: 100 };
const reds = [red, red, red, red];
const light = { brightness: 100, speed: 50, mode: 0 };
const dpad = { layout: 1, mode: 0, type: 1, smartStartStop: true };

// The paths of settings in `LightValues`.
const brightnessPath = 'lights.light.brightness';
const speedPath = 'lights.light.speed';
/** The colour of the light bar or the light panel, whichever the model has. */
const panelColourPath = 'lights.color.panel';
const homeColourPath = 'lights.color.home';
const modePath = 'lights.light.mode';
const modes: readonly LightMode[] = [
  { mode: 0, text: 'Z9LightPreset0', isDark: true },
  { mode: 1, text: 'Z9LightPreset1', colour: panelColourPath, brightness: brightnessPath },
  { mode: 2, text: 'Z9LightPreset2', colour: panelColourPath, brightness: brightnessPath, speed: speedPath },
  { mode: 3, text: 'Z9LightPreset3', brightness: brightnessPath, speed: speedPath },
  { mode: 4, text: 'Z9LightPreset4', brightness: brightnessPath, speed: speedPath },
  { mode: 5, text: 'Z9LightPreset5', colour: panelColourPath, brightness: brightnessPath },
];

const animations: LightControl = { kind: 'modes', title: 'Animations', columns: 3 };
const hueSlider = (path: LightPath): LightControl => ({
  kind: 'slider',
  title: 'Color',
  path,
  part: 'h',
  max: 360,
});
const percentSlider = { kind: 'slider', title: 'Brightness', min: 1, unit: '%' } as const;
/** This slider is shown in every mode, unlike sliders with `needs`. */
const brightnessSlider: LightControl = { ...percentSlider, path: brightnessPath };
const autoStart: LightControl = { kind: 'autoStart', path: 'lights.dpad.smartStartStop' };

/**
 * The light zones of the letter keys and the home button. Profiles hold separate colours for each layout of the letter
 * keys. `labels` are the letters in the page's order.
 */
function keyZones(layout: 'abxy' | 'bayx', labels: string): readonly LightZone[] {
  const letterKeys = Array.from(labels, (label): LightZone => ({
    path: `lights.color.${layout}`,
    // In the profile, the colours of both layouts are in the order A, B, X, Y.
    index: 'ABXY'.indexOf(label),
    label,
  }));
  return [...letterKeys, { path: homeColourPath, label: 'Home' }];
}
/** In this layout, A and B are swapped, and so are X and Y. */
const switchLayout: LightMode = { mode: 2, text: 'SwitchLayout', zones: keyZones('bayx', 'BAYX') };

/** All lamps of a light bar or panel have the same colour. */
const panelLamps = (count: number): LightTab['modeLamps'] =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`rgb${index}`, panelColourPath]));

const lightBar: LightTab = {
  title: 'LightBar',
  modePath,
  modes,
  modeLamps: panelLamps(5),
  ignoresColourBrightness: true,
  controls: [
    animations,
    hueSlider(panelColourPath),
    brightnessSlider,
    { kind: 'slider', title: 'Speed', path: speedPath, min: 1 },
    autoStart,
  ],
};

export const Z9Pro: LightModel = {
  members: {
    lights: {
      path: 'Light',
      defaultValue: { light, dpad, color: { panel: red, home: red, abxy: reds, bayx: reds } },
    },
  },
  reset: ['Light'],
  tabs: [
    lightBar,
    {
      title: 'ButtonLight',
      modePath: 'lights.dpad.layout',
      modes: [{ mode: 1, text: 'PCLayout', zones: keyZones('abxy', 'ABXY') }, switchLayout],
      fallbackMode: switchLayout,
      controls: [
        { kind: 'modes', title: 'Color', columns: 2 },
        { kind: 'zones', title: 'ABXYColor' },
      ],
    },
  ],
  tile: { ...lightBar, controls: [animations, hueSlider(panelColourPath), brightnessSlider] },
};

const panel: LightTab = {
  modePath,
  modes,
  modeLamps: panelLamps(10),
  ignoresColourBrightness: true,
  controls: [
    animations,
    { kind: 'slider', title: 'Color', needs: 'colour', part: 'h', max: 360 },
    { ...percentSlider, needs: 'brightness' },
    { kind: 'slider', title: 'Saturation', needs: 'colour', part: 's', min: 1 },
    { kind: 'slider', title: 'Speed', needs: 'speed', min: 1 },
  ],
};

export const Z8MPro: LightModel = {
  ...Z9Pro,
  members: { lights: { path: 'Light', defaultValue: { light, dpad, color: { panel: red } } } },
  tabs: [{ ...panel, controls: [...panel.controls, autoStart] }],
  tile: panel,
};

const homeSaturation = {
  kind: 'slider',
  title: 'Saturation',
  path: homeColourPath,
  part: 's',
  min: 1,
} as const;
const homeBrightness = { kind: 'slider', title: 'Brightness', path: homeColourPath, part: 'v' } as const;

/** For models whose only light is that of the home button. It has no modes. */
const homeLightModel = (additionalControls: readonly LightControl[] = []): LightModel => ({
  members: {
    lights: { path: 'Light', defaultValue: { color: { home: red } } },
    shared: { path: 'GamepadInfo', defaultValue: { sleepTime: 1, smartStartStop: true } },
  },
  reset: ['Light', 'GamepadInfo'],
  tabs: [
    {
      lampsWithoutMode: { home: homeColourPath },
      controls: [
        hueSlider(homeColourPath),
        homeSaturation,
        homeBrightness,
        ...additionalControls,
        { kind: 'sleep', path: 'shared.sleepTime' },
      ],
    },
  ],
  // On the overview, the light can be dimmed, but not turned off.
  tile: { controls: [hueSlider(homeColourPath), homeSaturation, { ...homeBrightness, min: 1 }] },
});

export const Z8M2 = homeLightModel([{ kind: 'autoStart', path: 'shared.smartStartStop' }]);
export const Z9XS = homeLightModel();
