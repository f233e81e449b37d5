import type { Hsv } from '#common/colours.ts';
import type { ControllerLights, Effect, LightName, SlotLights } from '#common/records/lights.ts';
import type { LightControl, LightMode, LightModel, LightTab, LightZone } from './light-model.ts';

export const hsv = (h: number, s: number, v: number): Hsv => ({ h, s, v });
export const each = <Value>(names: string, value: Value): Record<string, Value> =>
  Object.fromEntries(names.split(' ').map((name) => [name, value]));

/** The settings that each effect has of its own. */
export const effectSettings = (speed: number): SlotLights['light'] => ({
  ...each('singleColorBrightness breathingBrightness phantomBrightness', 100),
  ...each('rainbowBrightness radarBrightness', 100),
  ...each('breathingSpeed phantomSpeed rainbowSpeed radarSpeed', speed),
});
const own = (effect: Effect) =>
  ({
    brightness: `lights.light.${effect}Brightness`,
    speed: `lights.light.${effect}Speed`,
  }) as const;

export const modeAt = 'lights.light.mode';
export const effects = {
  off: { mode: 0, text: 'Z9LightPreset0', isDark: true },
  still: { mode: 1, text: 'Z9LightPreset1', brightness: own('singleColor').brightness },
  breathing: { mode: 2, text: 'Z9LightPreset2', ...own('breathing') },
  rainbow: { mode: 3, text: 'Z9LightPreset4', ...own('rainbow') },
  colourful: {
    mode: 4,
    text: 'Z9LightPreset3',
    ...own('phantom'),
    hue: 'lights.light.phantomHue',
  },
  radar: { mode: 5, text: 'Z9LightPreset5', brightness: own('radar').brightness },
} satisfies Record<string, LightMode>;

export const zone = (name: LightName, label?: string, mark?: LightZone['mark']): LightZone => ({
  at: `lights.color.${name}`,
  label,
  mark,
});
export const stripLamps = {
  rgbLowerLeft: 'lights.color.lowerLeft',
  rgbLowerRight: 'lights.color.lowerRight',
  rgbUpperLeft: 'lights.color.upperLeft',
  rgbUpperRight: 'lights.color.upperRight',
} as const;

const inSteps = { kind: 'slider', title: 'Brightness', step: 25, displayMax: 4 } as const;
export const controls = {
  modes: (columns: number, title?: 'Animations' | 'LightEffect'): LightControl => ({
    kind: 'modes',
    title,
    columns,
  }),
  inSteps,
  brightness: { ...inSteps, needs: 'brightness' },
  speed: { kind: 'slider', title: 'Speed', needs: 'speed', min: 1 },
  hue: { kind: 'slider', title: 'Saturation', needs: 'hue', min: 1 },
  sleep: { kind: 'sleep', at: 'device.StandbyTime' },
  autoStart: { kind: 'autoStart', at: 'device.RaiseWakeUp' },
} as const;

/** What the overview shows of the lights on a tab. */
export const tileOf = (tab: LightTab, brightness: LightControl = controls.brightness): LightTab => ({
  ...tab,
  controls: [controls.modes(3), brightness, controls.speed, controls.autoStart],
});

const followsAnimation: LightMode = { mode: 1, text: 'DockLedMode_Animation' };
export const dock: LightTab = {
  title: 'Dock',
  modeAt: 'device.DockLedMode',
  modes: [{ mode: 0, text: 'DockLedMode_Battery', brightness: 'device.DockLedBrightness' }, followsAnimation],
  otherwise: followsAnimation,
  controls: [{ kind: 'modes', title: 'DockLedMode', columns: 2 }, controls.brightness, controls.autoStart],
};
export const withDock = { StandbyTime: 10, RaiseWakeUp: true, DockLedMode: 0, DockLedBrightness: 100 };

/** The lights of all slots are kept together. */
export const slotLights = (
  factory: SlotLights,
  device: ControllerLights,
  more: Pick<LightModel, 'tabs' | 'tile' | 'view'>,
): LightModel => ({
  members: {
    lights: { at: (slot) => `Light.Animation${slot === 'Shift' ? 5 : slot}`, otherwise: factory },
    device: { at: 'Light', otherwise: device },
  },
  profile: 'Light',
  reset: ['Light'],
  ...more,
});
