import type { Hsv } from '#common/colours.ts';
import type { LightControl, LightMode, LightModel, LightTab, LightWay, LightZone } from './light-model.ts';

const red: Hsv = { h: 0, s: 100, v: 100 };
const reds = [red, red, red, red];
const light = { brightness: 100, speed: 50, mode: 0 };
const dpad = { layout: 1, mode: 0, type: 1, smartStartStop: true };

const brightness = 'lights.light.brightness';
const speed = 'lights.light.speed';
const colour = 'lights.color.panel';
const modeAt = 'lights.light.mode';
const modes: readonly LightMode[] = [
  { mode: 0, text: 'Z9LightPreset0', isDark: true },
  { mode: 1, text: 'Z9LightPreset1', colour, brightness },
  { mode: 2, text: 'Z9LightPreset2', colour, brightness, speed },
  { mode: 3, text: 'Z9LightPreset3', brightness, speed },
  { mode: 4, text: 'Z9LightPreset4', brightness, speed },
  { mode: 5, text: 'Z9LightPreset5', colour, brightness },
];

const animations: LightControl = { kind: 'modes', title: 'Animations', columns: 3 };
const hueOf = (at: LightWay): LightControl => ({ kind: 'slider', title: 'Color', at, part: 'h', max: 360 });
const inPercent = { kind: 'slider', title: 'Brightness', min: 1, unit: '%' } as const;
const steadyBrightness: LightControl = { ...inPercent, at: brightness };
const autoStart: LightControl = { kind: 'autoStart', at: 'lights.dpad.smartStartStop' };

/** The five lights of the keys, as these lie in a layout. */
const keyZones = (list: 'abxy' | 'bayx', names: string): readonly LightZone[] => [
  ...Array.from(names, (label): LightZone => ({
    at: `lights.color.${list}`,
    index: 'ABXY'.indexOf(label),
    label,
  })),
  { at: 'lights.color.home', label: 'Home' },
];
const switchLayout: LightMode = { mode: 2, text: 'SwitchLayout', zones: keyZones('bayx', 'BAYX') };

/** They all shine in the panel's colour. */
const panelLamps = (count: number): LightTab['lamps'] =>
  Object.fromEntries(Array.from({ length: count }, (_, index) => [`rgb${index}`, colour]));

const lightBar: LightTab = {
  title: 'LightBar',
  modeAt,
  modes,
  lamps: panelLamps(5),
  isEvenlyBright: true,
  controls: [
    animations,
    hueOf(colour),
    steadyBrightness,
    { kind: 'slider', title: 'Speed', at: speed, min: 1 },
    autoStart,
  ],
};

export const Z9Pro: LightModel = {
  members: {
    lights: {
      at: 'Light',
      otherwise: { light, dpad, color: { panel: red, home: red, abxy: reds, bayx: reds } },
    },
  },
  reset: ['Light'],
  tabs: [
    lightBar,
    {
      title: 'ButtonLight',
      modeAt: 'lights.dpad.layout',
      modes: [{ mode: 1, text: 'PCLayout', zones: keyZones('abxy', 'ABXY') }, switchLayout],
      otherwise: switchLayout,
      controls: [
        { kind: 'modes', title: 'Color', columns: 2 },
        { kind: 'zones', title: 'ABXYColor' },
      ],
    },
  ],
  tile: { ...lightBar, controls: [animations, hueOf(colour), steadyBrightness] },
};

const panel: LightTab = {
  modeAt,
  modes,
  lamps: panelLamps(10),
  isEvenlyBright: true,
  controls: [
    animations,
    { kind: 'slider', title: 'Color', needs: 'colour', part: 'h', max: 360 },
    { ...inPercent, needs: 'brightness' },
    { kind: 'slider', title: 'Saturation', needs: 'colour', part: 's', min: 1 },
    { kind: 'slider', title: 'Speed', needs: 'speed', min: 1 },
  ],
};

export const Z8MPro: LightModel = {
  ...Z9Pro,
  members: { lights: { at: 'Light', otherwise: { light, dpad, color: { panel: red } } } },
  tabs: [{ ...panel, controls: [...panel.controls, autoStart] }],
  tile: panel,
};

const home = 'lights.color.home';
const homeSaturation: LightControl = { kind: 'slider', title: 'Saturation', at: home, part: 's', min: 1 };
const homeBrightness = { kind: 'slider', title: 'Brightness', at: home, part: 'v' } as const;

const homeLight = (more: readonly LightControl[] = []): LightModel => ({
  members: {
    lights: { at: 'Light', otherwise: { color: { home: red } } },
    device: { at: 'GamepadInfo', otherwise: { sleepTime: 1, smartStartStop: true } },
  },
  reset: ['Light', 'GamepadInfo'],
  tabs: [
    {
      steadyLamps: { home },
      controls: [
        hueOf(home),
        homeSaturation,
        homeBrightness,
        ...more,
        { kind: 'sleep', at: 'device.sleepTime' },
      ],
    },
  ],
  // There it can only be dimmed.
  tile: { controls: [hueOf(home), homeSaturation, { ...homeBrightness, min: 1 }] },
});

export const Z8M2 = homeLight([{ kind: 'autoStart', at: 'device.smartStartStop' }]);
export const Z9XS = homeLight();
