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

/** The light settings of a profile slot. Each model has only some of them. */
export interface SlotLights {
  light?: { [Name in EffectSetting]?: number };
  dpad?: { layout?: number; mode?: number; type?: number; smartStartStop?: boolean; fastTrigger?: boolean };
  /**
   * The colour of each light. The keys A, B, X and Y have a list for each of their two layouts, in the order of its
   * letters. A model with a single light has that colour in `h`, `s` and `b`.
   */
  color?: { [Name in LightName]?: Hsv } & { abxy?: Hsv[]; bayx?: Hsv[] } & {
    h?: number;
    s?: number;
    b?: number;
  };
}

/** The lights of all slots, with an animation for each, and settings of the whole controller. */
export type ControllerLights = {
  [Animation in `Animation${1 | 2 | 3 | 4 | 5}`]?: unknown;
} & {
  RaiseWakeUp?: boolean;
  /** In minutes. */
  StandbyTime: number;
  DockLedMode?: number;
  DockLedBrightness?: number;
};
