import type { SlotLights } from '#common/records/lights.ts';
import type { GamepadInfo, ResetName } from '#common/records/profile.ts';
import type { LightMode, LightTab } from '#ui/core/sections/lights/light-model.ts';
import { useSection } from '#ui/core/sections/use-section.ts';

const device: GamepadInfo = { sleepTime: 1, smartStartStop: true };
const lights: SlotLights = {
  light: { brightness: 100, speed: 50, mode: 0 },
  color: { h: 0, s: 100, b: 100 },
};

/** The controller has them once, not for each slot. They are kept in the first. */
export const useScreenSettings = (reset?: ResetName) =>
  useSection(
    {
      themeColor: { at: 'Screen.themeColor', otherwise: { h: 0, s: 100, v: 100 } },
      brightness: { at: 'Screen.brightness', otherwise: 50 },
      device: { at: 'GamepadInfo', otherwise: device },
      lights: { at: 'Light', otherwise: lights },
    },
    { profile: 1, reset },
  );

const colour = 'lights.color';
const brightness = 'lights.light.brightness';
const speed = 'lights.light.speed';
const inSteps = { kind: 'slider', step: 25, displayMax: 4 } as const;

const still: LightMode = { mode: 2, text: 'Z9LightPreset1', colour, brightness };

/** What the controller does when nobody holds it, and the light of its dock. */
export const restSettings: LightTab = {
  modeAt: 'lights.light.mode',
  modes: [
    { mode: 1, text: 'DockLedMode_Battery', brightness },
    still,
    { ...still, mode: 3, text: 'Z9LightPreset2', switchOn: still.mode, speed },
    { mode: 4, text: 'Z9LightPreset3', brightness, speed },
    { mode: 0, text: 'Z9LightPreset0' },
  ],
  controls: [
    { kind: 'sleep', at: 'device.sleepTime' },
    { kind: 'modes', title: 'DockLightAnimation', columns: 2 },
    { kind: 'slider', title: 'Color', needs: 'colour', part: 'h', max: 359 },
    { kind: 'slider', title: 'Saturation', needs: 'colour', part: 's', min: 1 },
    { ...inSteps, title: 'Brightness', needs: 'brightness' },
    { kind: 'switch' },
    { ...inSteps, title: 'Speed', needs: 'speed' },
    { kind: 'autoStart', at: 'device.smartStartStop' },
  ],
};
