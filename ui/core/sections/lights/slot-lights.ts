import type { Hsv } from '#common/colours.ts';
import type { ControllerLights, Effect, LightName, SlotLights } from '#common/records/lights.ts';
import type { LightControl, LightMode, LightModel, LightTab, LightZone } from './light-model.ts';

export const hsv = (h: number, s: number, v: number): Hsv => ({ h, s, v });
/** Creates a record that has the same value for all names: "a b" and 1 give `{ a: 1, b: 1 }`. */
export const sameForAll = <Value>(names: string, value: Value): Record<string, Value> =>
  Object.fromEntries(names.split(' ').map((name) => [name, value]));

/** The defaults of models whose effects each have their own brightness and speed. */
export const effectDefaults = (speed: number): SlotLights['light'] => ({
  ...sameForAll('singleColorBrightness breathingBrightness phantomBrightness', 100),
  ...sameForAll('rainbowBrightness radarBrightness', 100),
  ...sameForAll('breathingSpeed phantomSpeed rainbowSpeed radarSpeed', speed),
});
/** The paths of an effect's own brightness and speed. */
const pathsOf = (effect: Effect) =>
  ({
    brightness: `lights.light.${effect}Brightness`,
    speed: `lights.light.${effect}Speed`,
  }) as const;

export const modePath = 'lights.light.mode';
/** The modes that several models have. Rows add to them what differs. */
export const effects = {
  off: { mode: 0, text: 'Z9LightPreset0', isDark: true },
  still: { mode: 1, text: 'Z9LightPreset1', brightness: pathsOf('singleColor').brightness },
  breathing: { mode: 2, text: 'Z9LightPreset2', ...pathsOf('breathing') },
  rainbow: { mode: 3, text: 'Z9LightPreset4', ...pathsOf('rainbow') },
  colourful: {
    mode: 4,
    text: 'Z9LightPreset3',
    ...pathsOf('phantom'),
    hue: 'lights.light.phantomHue',
  },
  radar: { mode: 5, text: 'Z9LightPreset5', brightness: pathsOf('radar').brightness },
} satisfies Record<string, LightMode>;

/** A zone whose colour has this name in the profile. */
export const zone = (name: LightName, label?: string, mark?: LightZone['mark']): LightZone => ({
  path: `lights.color.${name}`,
  label,
  mark,
});
/** The lights of a strip with four zones. */
export const stripLamps = {
  rgbLowerLeft: 'lights.color.lowerLeft',
  rgbLowerRight: 'lights.color.lowerRight',
  rgbUpperLeft: 'lights.color.upperLeft',
  rgbUpperRight: 'lights.color.upperRight',
} as const;

/** A slider for brightness in steps of 25 per cent, which the player sees as 0 to 4. */
const steppedBrightness = { kind: 'slider', title: 'Brightness', step: 25, displayMax: 4 } as const;
export const controls = {
  modes: (columns: number, title?: 'Animations' | 'LightEffect'): LightControl => ({
    kind: 'modes',
    title,
    columns,
  }),
  steppedBrightness,
  brightness: { ...steppedBrightness, needs: 'brightness' },
  speed: { kind: 'slider', title: 'Speed', needs: 'speed', min: 1 },
  hue: { kind: 'slider', title: 'Saturation', needs: 'hue', min: 1 },
  sleep: { kind: 'sleep', path: 'device.StandbyTime' },
  autoStart: { kind: 'autoStart', path: 'device.RaiseWakeUp' },
} as const;

/** Returns the tile on the overview for a tab of the lights page. */
export const tileOf = (tab: LightTab, brightness: LightControl = controls.brightness): LightTab => ({
  ...tab,
  controls: [controls.modes(3), brightness, controls.speed, controls.autoStart],
});

const followsAnimation: LightMode = { mode: 1, text: 'DockLedMode_Animation' };
/** The tab for the light of the dock. It shows the battery's level, or the controller's animation. */
export const dock: LightTab = {
  title: 'Dock',
  modePath: 'device.DockLedMode',
  modes: [{ mode: 0, text: 'DockLedMode_Battery', brightness: 'device.DockLedBrightness' }, followsAnimation],
  fallbackMode: followsAnimation,
  controls: [{ kind: 'modes', title: 'DockLedMode', columns: 2 }, controls.brightness, controls.autoStart],
};
/** Default settings of the whole controller, for models with a dock. */
export const dockDefaults = { StandbyTime: 10, RaiseWakeUp: true, DockLedMode: 0, DockLedBrightness: 100 };

/** Describes the lights of a model that keeps those of all slots in one common profile. */
export const slotLights = (
  slotDefaults: SlotLights,
  controllerDefaults: ControllerLights,
  page: Pick<LightModel, 'tabs' | 'tile' | 'view'>,
): LightModel => ({
  members: {
    // "Animation1" to "Animation4" hold the lights of the numbered slots, and "Animation5" those of the Shift layer.
    lights: { path: (slot) => `Light.Animation${slot === 'Shift' ? 5 : slot}`, defaultValue: slotDefaults },
    device: { path: 'Light', defaultValue: controllerDefaults },
  },
  profile: 'Light',
  reset: ['Light'],
  ...page,
});
