import type { SlotLights } from '#common/records/lights.ts';
import type { GamepadInfo, ResetName } from '#common/records/profile.ts';
import type { LightMode, LightTab } from '#ui/core/sections/lights/light-model.ts';
import { useSection } from '#ui/core/sections/use-section.ts';

const sharedDefaults: GamepadInfo = { sleepTime: 1, smartStartStop: true };
const defaultLights: SlotLights = {
  light: { brightness: 100, speed: 50, mode: 0 },
  color: { h: 0, s: 100, b: 100 },
};

/**
 * Shows and edits settings that slot 1 holds for all slots. `shared` is about the controller's sleep, and `lights`
 * about its dock.
 */
export function useScreenSettings(reset?: ResetName) {
  return useSection(
    {
      themeColor: { path: 'Screen.themeColor', defaultValue: { h: 0, s: 100, v: 100 } },
      brightness: { path: 'Screen.brightness', defaultValue: 50 },
      shared: { path: 'GamepadInfo', defaultValue: sharedDefaults },
      lights: { path: 'Light', defaultValue: defaultLights },
    },
    { slot: 1, reset },
  );
}

// The paths of the dock's lights in the values of `useScreenSettings`.
const colourPath = 'lights.color';
const brightnessPath = 'lights.light.brightness';
const speedPath = 'lights.light.speed';
/** The player sees the five steps as 0 to 4. */
const inSteps = { kind: 'slider', step: 25, displayMax: 4 } as const;

const staticLight: LightMode = {
  mode: 2,
  text: 'Z9LightPreset1',
  colour: colourPath,
  brightness: brightnessPath,
};

/** The settings for when the controller turns itself off and on, and for the lights of its dock. */
export const idleSettings: LightTab = {
  modePath: 'lights.light.mode',
  modes: [
    { mode: 1, text: 'DockLedMode_Battery', brightness: brightnessPath },
    staticLight,
    { ...staticLight, mode: 3, text: 'Z9LightPreset2', variantOf: staticLight.mode, speed: speedPath },
    { mode: 4, text: 'Z9LightPreset3', brightness: brightnessPath, speed: speedPath },
    { mode: 0, text: 'Z9LightPreset0' },
  ],
  controls: [
    { kind: 'sleep', path: 'shared.sleepTime' },
    { kind: 'modes', title: 'DockLightAnimation', columns: 2 },
    { kind: 'slider', title: 'Color', needs: 'colour', part: 'h', max: 359 },
    { kind: 'slider', title: 'Saturation', needs: 'colour', part: 's', min: 1 },
    { ...inSteps, title: 'Brightness', needs: 'brightness' },
    { kind: 'switch' },
    { ...inSteps, title: 'Speed', needs: 'speed' },
    { kind: 'autoStart', path: 'shared.smartStartStop' },
  ],
};
