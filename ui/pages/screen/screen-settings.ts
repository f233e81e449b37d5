import type { SlotLights } from '#common/records/lights.ts';
import type { GamepadInfo, ResetName } from '#common/records/profile.ts';
import type { LightMode, LightTab } from '#ui/core/sections/lights/light-model.ts';
import { useSection } from '#ui/core/sections/use-section.ts';

const defaultDevice: GamepadInfo = { sleepTime: 1, smartStartStop: true };
const defaultLights: SlotLights = {
  light: { brightness: 100, speed: 50, mode: 0 },
  color: { h: 0, s: 100, b: 100 },
};

/** The settings of the screen, the controller's sleep and its dock. Slot 1 keeps them for all slots. */
export const useScreenSettings = (reset?: ResetName) =>
  useSection(
    {
      themeColor: { path: 'Screen.themeColor', defaultValue: { h: 0, s: 100, v: 100 } },
      brightness: { path: 'Screen.brightness', defaultValue: 50 },
      device: { path: 'GamepadInfo', defaultValue: defaultDevice },
      lights: { path: 'Light', defaultValue: defaultLights },
    },
    { profile: 1, reset },
  );

// Paths in the values of `useScreenSettings`.
const colour = 'lights.color';
const brightness = 'lights.light.brightness';
const speed = 'lights.light.speed';
/** For sliders with the steps 0 to 4. */
const inSteps = { kind: 'slider', step: 25, displayMax: 4 } as const;

const staticLight: LightMode = { mode: 2, text: 'Z9LightPreset1', colour, brightness };

/** The settings for a controller that isn't being used: when it turns itself off and on, and the light of its dock. */
export const idleSettings: LightTab = {
  modePath: 'lights.light.mode',
  modes: [
    { mode: 1, text: 'DockLedMode_Battery', brightness },
    staticLight,
    { ...staticLight, mode: 3, text: 'Z9LightPreset2', switchOn: staticLight.mode, speed },
    { mode: 4, text: 'Z9LightPreset3', brightness, speed },
    { mode: 0, text: 'Z9LightPreset0' },
  ],
  controls: [
    { kind: 'sleep', path: 'device.sleepTime' },
    { kind: 'modes', title: 'DockLightAnimation', columns: 2 },
    { kind: 'slider', title: 'Color', needs: 'colour', part: 'h', max: 359 },
    { kind: 'slider', title: 'Saturation', needs: 'colour', part: 's', min: 1 },
    { ...inSteps, title: 'Brightness', needs: 'brightness' },
    { kind: 'switch' },
    { ...inSteps, title: 'Speed', needs: 'speed' },
    { kind: 'autoStart', path: 'device.smartStartStop' },
  ],
};
