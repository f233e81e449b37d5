import type { Hsv } from '../colours.ts';

export type Effect = 'singleColor' | 'breathing' | 'phantom' | 'rainbow' | 'radar';

type EffectSetting =
  | 'mode'
  | 'brightness'
  | 'speed'
  | 'globalBrightness'
  | 'hueOffset'
  | `${Effect}${'Brightness' | 'Speed'}`
  | `${'phantom' | 'rainbow'}${'Hue' | 'HueOffset'}`
  | `${'home' | 'profileNum'}${'RgbEffectIndex' | 'RgbPhantomSpeed'}`;

export type LightName =
  'panel' | 'home' | 'homeButton' | 'profileNum' | `${'lower' | 'upper'}${'Left' | 'Right'}`;

/** What the lights do in a slot, or always where there is only one. Each model has some of it. */
export interface SlotLights {
  light?: { [Name in EffectSetting]?: number };
  dpad?: { layout?: number; mode?: number; type?: number; smartStartStop?: boolean; fastTrigger?: boolean };
  /** In the layouts' order, the keys have lists. A single light has no name. */
  color?: { [Name in LightName]?: Hsv } & { abxy?: Hsv[]; bayx?: Hsv[] } & {
    h?: number;
    s?: number;
    b?: number;
  };
}

/** The lights of all slots, and what the whole controller has. */
export type ControllerLights = {
  [Animation in `Animation${1 | 2 | 3 | 4 | 5}`]?: unknown;
} & {
  RaiseWakeUp?: boolean;
  /** In minutes. */
  StandbyTime: number;
  DockLedMode?: number;
  DockLedBrightness?: number;
};
