import type { Hsv } from '#common/colours.ts';
import type { LightControl, LightMode, LightModel, LightTab, LightPath, LightZone } from './light-model.ts';

const red: Hsv = { h: 0, s: 100, v: 100 };
const reds = [red, red, red, red];
const light = { brightness: 100, speed: 50, mode: 0 };
const dpad = { layout: 1, mode: 0, type: 1, smartStartStop: true };

// The paths of settings in `LightValues`.
const brightness = 'lights.light.brightness';
const speed = 'lights.light.speed';
const colour = 'lights.color.panel';
const modePath = 'lights.light.mode';
const modes: readonly LightMode[] = [
  { mode: 0, text: 'Z9LightPreset0', isDark: true },
  { mode: 1, text: 'Z9LightPreset1', colour, brightness },
  { mode: 2, text: 'Z9LightPreset2', colour, brightness, speed },
  { mode: 3, text: 'Z9LightPreset3', brightness, speed },
  { mode: 4, text: 'Z9LightPreset4', brightness, speed },
  { mode: 5, text: 'Z9LightPreset5', colour, brightness },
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
/** Shown in every mode, unlike sliders with `needs`. */
const brightnessSlider: LightControl = { ...percentSlider, path: brightness };
const autoStart: LightControl = { kind: 'autoStart', path: 'lights.dpad.smartStartStop' };

/**
 * The lights of the four action keys, in the order of their labels, and that of the home button. The profile's list
 * always holds the keys' colours in the order A, B, X, Y.
 */
function keyZones(list: 'abxy' | 'bayx', labels: string): readonly LightZone[] {
  const actionKeys = Array.from(labels, (label): LightZone => ({
    path: `lights.color.${list}`,
    index: 'ABXY'.indexOf(label),
    label,
  }));
  return [...actionKeys, { path: 'lights.color.home', label: 'Home' }];
}
/** The second layout of the keys: A and B are swapped, and so are X and Y. */
const switchLayout: LightMode = { mode: 2, text: 'SwitchLayout', zones: keyZones('bayx', 'BAYX') };

/** The lights of the panel. They all have the same colour. */
const panelLamps = (count: number): LightTab['lamps'] =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`rgb${index}`, colour]));

const lightBar: LightTab = {
  title: 'LightBar',
  modePath,
  modes,
  lamps: panelLamps(5),
  isEvenlyBright: true,
  controls: [
    animations,
    hueSlider(colour),
    brightnessSlider,
    { kind: 'slider', title: 'Speed', path: speed, min: 1 },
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
  tile: { ...lightBar, controls: [animations, hueSlider(colour), brightnessSlider] },
};

const panel: LightTab = {
  modePath,
  modes,
  lamps: panelLamps(10),
  isEvenlyBright: true,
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

const home = 'lights.color.home';
const homeSaturation: LightControl = { kind: 'slider', title: 'Saturation', path: home, part: 's', min: 1 };
const homeBrightness = { kind: 'slider', title: 'Brightness', path: home, part: 'v' } as const;

/** For models whose only light is the home button. */
const homeLightModel = (additionalControls: readonly LightControl[] = []): LightModel => ({
  members: {
    lights: { path: 'Light', defaultValue: { color: { home: red } } },
    device: { path: 'GamepadInfo', defaultValue: { sleepTime: 1, smartStartStop: true } },
  },
  reset: ['Light', 'GamepadInfo'],
  tabs: [
    {
      steadyLamps: { home },
      controls: [
        hueSlider(home),
        homeSaturation,
        homeBrightness,
        ...additionalControls,
        { kind: 'sleep', path: 'device.sleepTime' },
      ],
    },
  ],
  // On the overview, the light can be dimmed, but not turned off.
  tile: { controls: [hueSlider(home), homeSaturation, { ...homeBrightness, min: 1 }] },
});

export const Z8M2 = homeLightModel([{ kind: 'autoStart', path: 'device.smartStartStop' }]);
export const Z9XS = homeLightModel();
