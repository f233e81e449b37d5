import type { Hsv } from '../colours.ts';
import type { ControllerLights, SlotLights } from './lights.ts';

/** One of the controller's profiles, or the Shift layer. */
export type ProfileSlot = 1 | 2 | 3 | 4 | 'Shift';
/** Some models store the lights of all profile slots together, in the slot `'Light'`. */
export type Slot = ProfileSlot | 'Light';

export type Side = 'Left' | 'Right';

type KeyType = 'Self' | 'Mapped' | 'Keyboard' | 'More' | 'Macro';

export interface KeyMapping {
  /** Presses per second. 0 is off. */
  turbo: number;
  mapKeys: string[];
  toggleOnPress: boolean;
  keyType: KeyType;
  keyName: string;
}

export interface MacroStep {
  key: string;
  /** How long the key is held. In milliseconds, as is `delay`. */
  hold: number;
  delay: number;
}

export interface Macro {
  isPressToTrigger: boolean;
  cycle: boolean;
  cycleTime: number;
  steps: MacroStep[];
}

export interface Deadzone {
  beginDeadzone: number;
  endDeadzone: number;
  beginAntiDeadzone: number;
  endAntiDeadzone: number;
}

export interface CurvePoint {
  x: number;
  y: number;
}

export interface Curve {
  type: number;
  curvature: number;
  points: CurvePoint[];
}

export interface HairTrigger {
  enabled: boolean;
  mode: number;
  beginRange: number;
  endRange: number;
}

export interface KeyProfile {
  key: KeyMapping;
  macro?: Macro;
  deadzone?: Deadzone;
  hairTrigger?: HairTrigger;
  curve?: Curve;
  /** In per cent. Only for touch-sensitive keys. */
  sensitivity?: number;
  /** What counts as a press. Only for touch-sensitive keys. */
  triggerMode?: number;
}

export interface WheelMapping {
  outline: string;
  up: string;
  under: string;
  left: string;
  right: string;
}

/** What a stick or the gyro controls. */
export interface AdvanceMap {
  /** 1 left stick, 2 right stick, 3 wheel of four keys, 4 mouse. */
  outputType: number;
  reverseHorizontal: boolean;
  reverseVertical: boolean;
  cross: number;
  axisRatio: number;
  mouseDpi: number;
  wheelMapping: WheelMapping;
  /** Like the two sensitivities, only used for the gyro, and only on some models. */
  reverseHorizontal_Yaw?: boolean;
  stickSensitivity?: number;
  stickSensitivityX?: number;
  /** -10 to 10. Only for sticks, and only on some models. */
  antiJitter?: number;
}

export interface StickProfile {
  rawEnabled: boolean;
  deadzone: Deadzone;
  curve: Curve;
  advanceMap: AdvanceMap;
}

export interface MotionProfile {
  activateBehavior: number;
  orientation: number;
  /** The key that activates the gyro. On some models, a list of up to three. */
  triggerKey: string | string[];
  activeAxis: number;
  deadzone: Deadzone;
  curve: Curve;
  advanceMap: AdvanceMap;
}

export interface BasicInfo {
  /** The strength of each vibration motor, from 0 to 4. */
  motor: { leftMotor: number; rightMotor: number; ltMotor: number; rtMotor: number };
  audio?: Record<string, unknown>;
  /** Each model has only some of these. */
  extend?: {
    shiftEnable?: boolean;
    shiftValue?: number;
    dpadDiagonalLockEnable?: boolean;
    xinputAbxyChange?: boolean;
    switchAbxyChange?: boolean;
    reportRate?: number;
    motionControlPrecision?: number;
    stickResolution?: number;
  };
}

export interface GamepadInfo {
  /** In minutes. */
  sleepTime: number;
  smartStartStop: boolean;
}

/**
 * The settings in a profile slot, as pages edit them and drivers encode them. Each member is called a section. Which
 * sections exist depends on the model. This is a type, since TypeScript accepts no interface as a `PlainRecord`.
 */
export type Profile = {
  ProfileName: string;
  KeyProfiles: Record<string, KeyProfile>;
  Sticks: { Left: StickProfile; Right: StickProfile };
  Motion: MotionProfile | { Aim: MotionProfile; Tilt: MotionProfile };
  BasicInfo: BasicInfo;
  DPad?: { dpadDiagonalLockEnable: boolean; swapDPad2LS: boolean };
  Light?: SlotLights;
  GamepadInfo?: GamepadInfo;
  /** In hertz. */
  GlobalSetting?: { reportRate: number };
  Screen?: {
    themeColor: Hsv;
    brightness: number;
    sleepTime: number;
    language: number;
    languageDefault: number;
  };
};

/** What can be reset separately: a section, or a part of one. */
export type ResetName = keyof Profile | 'Mapping' | 'Triggers' | 'Motors';

/** The contents of the slot `'Light'`. */
export interface LightProfile {
  Light: ControllerLights;
}
