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

/** The light settings in a profile. Each model has only some of them. */
export interface SlotLights {
  light?: { [Name in EffectSetting]?: number };
  dpad?: { layout?: number; mode?: number; type?: number; smartStartStop?: boolean; fastTrigger?: boolean };
  /**
   * The colours of the lights. The keys A, B, X and Y have a list of colours, in this order, for each of their layouts:
   * `abxy` and `bayx`. A model with a single light has its colour in `h`, `s` and `b`.
   */
  color?: { [Name in LightName]?: Hsv } & { abxy?: Hsv[]; bayx?: Hsv[] } & {
    h?: number;
    s?: number;
    b?: number;
  };
}

/** The lights of all profiles, on models that store them together. Each slot has one of the animations. */
export type ControllerLights = {
  [Animation in `Animation${1 | 2 | 3 | 4 | 5}`]?: unknown;
} & {
  RaiseWakeUp?: boolean;
  /** After how many unused minutes the controller falls asleep. 0 means never. */
  StandbyTime: number;
  DockLedMode?: number;
  DockLedBrightness?: number;
};
