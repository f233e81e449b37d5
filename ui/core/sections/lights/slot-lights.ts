import type { Hsv } from '#common/colours.ts';
import type { ControllerLights, LightName, SlotLights } from '#common/records/lights.ts';
import type { LightControl, LightMode, LightModel, LightTab, LightZone } from './light-model.ts';

export const hsv = (h: number, s: number, v: number): Hsv => ({ h, s, v });
export const sameColourFor = (lights: readonly LightName[], colour: Hsv): { [Name in LightName]?: Hsv } =>
  Object.fromEntries(lights.map((light) => [light, colour]));

/** Default settings for models that store brightness and speed separately for each mode. */
export const defaultsOfModes = (speed: number): SlotLights['light'] => ({
  singleColorBrightness: 100,
  breathingBrightness: 100,
  phantomBrightness: 100,
  rainbowBrightness: 100,
  radarBrightness: 100,
  breathingSpeed: speed,
  phantomSpeed: speed,
  rainbowSpeed: speed,
  radarSpeed: speed,
});

export const modePath = 'lights.light.mode';
/**
 * The modes that several models share. Models add the paths of colours, and can replace any other setting. Players know
 * "phantom" as "Colorful".
 */
export const commonModes = {
  off: { mode: 0, text: 'Z9LightPreset0', isDark: true },
  singleColor: { mode: 1, text: 'Z9LightPreset1', brightness: 'lights.light.singleColorBrightness' },
  breathing: {
    mode: 2,
    text: 'Z9LightPreset2',
    brightness: 'lights.light.breathingBrightness',
    speed: 'lights.light.breathingSpeed',
  },
  // The numbers in the names of these texts are those of other models, where modes 3 and 4 are swapped.
  rainbow: {
    mode: 3,
    text: 'Z9LightPreset4',
    brightness: 'lights.light.rainbowBrightness',
    speed: 'lights.light.rainbowSpeed',
  },
  phantom: {
    mode: 4,
    text: 'Z9LightPreset3',
    brightness: 'lights.light.phantomBrightness',
    speed: 'lights.light.phantomSpeed',
    hue: 'lights.light.phantomHue',
  },
  // Profiles hold a speed for this mode, too, but players can't set it.
  radar: { mode: 5, text: 'Z9LightPreset5', brightness: 'lights.light.radarBrightness' },
} satisfies Record<string, LightMode>;

export const zone = (name: LightName, label?: string, mark?: LightZone['mark']): LightZone => ({
  path: `lights.color.${name}`,
  label,
  mark,
});
export const stripLamps = {
  rgbLowerLeft: 'lights.color.lowerLeft',
  rgbLowerRight: 'lights.color.lowerRight',
  rgbUpperLeft: 'lights.color.upperLeft',
  rgbUpperRight: 'lights.color.upperRight',
} as const;

/** The slider changes the brightness by 25 per cent a step. The player sees the steps as 0 to 4. */
const steppedBrightness = { kind: 'slider', title: 'Brightness', step: 25, displayMax: 4 } as const;
export const controls = {
  modes: ({ columns, title }: { columns: number; title?: 'Animations' | 'LightEffect' }): LightControl => ({
    kind: 'modes',
    title,
    columns,
  }),
  steppedBrightness,
  brightness: { ...steppedBrightness, needs: 'brightness' },
  speed: { kind: 'slider', title: 'Speed', needs: 'speed', min: 1 },
  hue: { kind: 'slider', title: 'Saturation', needs: 'hue', min: 1 },
  sleep: { kind: 'sleep', path: 'shared.StandbyTime' },
  autoStart: { kind: 'autoStart', path: 'shared.RaiseWakeUp' },
} as const;

/** The lights' tile on the overview. It edits the same lights as a tab of the lights page, with fewer controls. */
export const overviewTile = (tab: LightTab, brightness: LightControl = controls.brightness): LightTab => ({
  ...tab,
  controls: [controls.modes({ columns: 3 }), brightness, controls.speed, controls.autoStart],
});

const followsAnimation: LightMode = { mode: 1, text: 'DockLedMode_Animation' };
/** The dock's light shows the battery's level, or does the same as the controller's lights. */
export const dock: LightTab = {
  title: 'Dock',
  modePath: 'shared.DockLedMode',
  modes: [{ mode: 0, text: 'DockLedMode_Battery', brightness: 'shared.DockLedBrightness' }, followsAnimation],
  fallbackMode: followsAnimation,
  controls: [{ kind: 'modes', title: 'DockLedMode', columns: 2 }, controls.brightness, controls.autoStart],
};
export const dockDefaults = { StandbyTime: 10, RaiseWakeUp: true, DockLedMode: 0, DockLedBrightness: 100 };

interface SlotLightsModel extends Pick<LightModel, 'tabs' | 'tile' | 'view'> {
  slotDefaults: SlotLights;
  sharedDefaults: ControllerLights;
}

/** For models that keep the lights of all slots in the slot "Light". */
export const lightModelOfSlots = ({
  slotDefaults,
  sharedDefaults,
  ...tabsAndTile
}: SlotLightsModel): LightModel => ({
  members: {
    // "Animation1" to "Animation4" are the lights of slots 1 to 4, and "Animation5" those of the Shift layer.
    lights: { path: (slot) => `Light.Animation${slot === 'Shift' ? 5 : slot}`, defaultValue: slotDefaults },
    // The section "Light" also holds the settings that all slots share.
    shared: { path: 'Light', defaultValue: sharedDefaults },
  },
  // The section "Light" is in the slot of the same name.
  slot: 'Light',
  reset: ['Light'],
  ...tabsAndTile,
});
