import type { Hsv } from '../colours.ts';
import type { ControllerLights, SlotLights } from './lights.ts';

/** 1 to 4, or the Shift layer. */
export type ProfileSlot = 1 | 2 | 3 | 4 | 'Shift';
/** Also where the lights of all slots are kept together. */
export type Slot = ProfileSlot | 'Light';

export type Side = 'Left' | 'Right';

type KeyType = 'Self' | 'Mapped' | 'Keyboard' | 'More' | 'Macro';

export interface KeyMapping {
  /** Speed; 0 is off. */
  turbo: number;
  mapKeys: string[];
  toggleOnPress: boolean;
  keyType: KeyType;
  keyName: string;
}

export interface MacroStep {
  key: string;
  /** Milliseconds. */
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
  /** Only of keys that feel a touch: per cent, and what counts as one. */
  sensitivity?: number;
  triggerMode?: number;
}

export interface WheelMapping {
  outline: string;
  up: string;
  under: string;
  left: string;
  right: string;
}

/** Where a stick or the gyro goes: 1 left stick, 2 right stick, 3 wheel of four keys, 4 mouse. */
export interface AdvanceMap {
  outputType: number;
  reverseHorizontal: boolean;
  reverseVertical: boolean;
  cross: number;
  axisRatio: number;
  mouseDpi: number;
  wheelMapping: WheelMapping;
  /** Only of a gyro, and not on every model. */
  reverseHorizontal_Yaw?: boolean;
  stickSensitivity?: number;
  stickSensitivityX?: number;
  /** Only of a stick, and not on every model: -10 to 10. */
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
  /** One name or a list of up to three, by the model. */
  triggerKey: string | string[];
  activeAxis: number;
  deadzone: Deadzone;
  curve: Curve;
  advanceMap: AdvanceMap;
}

export interface BasicInfo {
  /** Vibration strength, 0 to 4. */
  motor: { leftMotor: number; rightMotor: number; ltMotor: number; rtMotor: number };
  audio?: Record<string, unknown>;
  /** Each model has some of it. */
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
 * One profile slot in the form that pages edit and drivers encode. Which sections exist depends on the model. No
 * interface, as these don't count as plain records.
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

/** What is set back as one. */
export type ResetName = keyof Profile | 'Mapping' | 'Triggers' | 'Motors';

/** Where the lights of all slots are kept together, they are a profile of their own. */
export interface LightProfile {
  Light: ControllerLights;
}
