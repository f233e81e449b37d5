import type { PlainRecord } from '#common/plain-data.ts';
import { hsvToRgb, type Hsv } from '#common/colours.ts';
import type { ControllerLights, SlotLights } from '#common/records/lights.ts';
import type { GamepadInfo, ResetName, Slot } from '#common/records/profile.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { mapFields, placedAt, valueAt, type WayIn } from '../../utils/plain-records.ts';
import type { Member } from '../member.ts';

/** What is set for one slot, or for the only one, and what for the whole controller. */
export interface LightValues {
  lights: SlotLights;
  device?: ControllerLights | GamepadInfo;
}

/** To something that any model has. */
export type LightWay = WayIn<LightValues>;

type Point = readonly [x: number, y: number];
/** On the picture's plane: the light, and the mark beside the controller that is joined to it. */
export type LightMark = readonly [light: Point, bulb: Point];

/** A light with a colour of its own. */
export interface LightZone {
  at: LightWay;
  /** Its place, where the way leads to a list. */
  index?: number;
  label?: string;
  mark?: LightMark;
}

/** What the lights do, and the ways to what can be set of it. */
export interface LightMode {
  mode: number;
  text: MessageKey;
  /** Not a mode to choose, but a switch on this one. */
  switchOn?: number;
  colour?: LightWay;
  zones?: readonly LightZone[];
  brightness?: LightWay;
  speed?: LightWay;
  hue?: LightWay;
  isDark?: boolean;
}

type Setting = Exclude<keyof LightMode, 'mode' | 'text' | 'switchOn' | 'isDark'>;

/** The ways to colours, by the names that the controller gives the lights that have them. */
type Lamps = Readonly<Record<string, LightWay>>;

export interface Slider {
  kind: 'slider';
  title: MessageKey;
  /** Only there in a mode that has this. */
  needs?: Exclude<Setting, 'zones'>;
  /** Otherwise where the mode has what is needed. */
  at?: LightWay;
  /** Of a colour. */
  part?: keyof Hsv;
  min?: number;
  max?: number;
  step?: number;
  displayMax?: number;
  unit?: '%';
}

export type LightControl =
  | Slider
  | { kind: 'modes'; title?: MessageKey; columns: number }
  | { kind: 'zones'; title: MessageKey; zones?: readonly LightZone[]; isRing?: boolean }
  | { kind: 'picker'; title: MessageKey }
  | { kind: 'switch' }
  | { kind: 'autoStart'; at: LightWay }
  | { kind: 'sleep'; at: LightWay };

export interface LightTab {
  title?: string;
  /** The way to the mode that the controls of the tab are about. */
  modeAt?: LightWay;
  modes?: readonly LightMode[];
  /** Stands for a mode that the program does not know. */
  otherwise?: LightMode;
  controls: readonly LightControl[];
  /** Lights that do what the mode says. */
  lamps?: Lamps;
  /** Their colours have no brightness of their own: that of the mode counts. */
  isEvenlyBright?: boolean;
  /** Lights that shine in every mode. */
  steadyLamps?: Lamps;
}

export interface LightModel {
  members: { readonly [Name in keyof LightValues]: Member<NonNullable<LightValues[Name]>> };
  /** The profile that keeps the lights of all slots. */
  profile?: Slot;
  reset: ResetName[];
  tabs: readonly LightTab[];
  /** What the overview shows of a tab. */
  tile: LightTab;
  /** The part of the picture that shines. */
  view?: string;
}

export const modeOf = ({ modeAt, modes, otherwise }: LightTab, values: LightValues): LightMode | undefined =>
  (modeAt && modes?.find(({ mode }) => mode === valueAt(values, modeAt))) || otherwise;

function sliderWay({ needs, at, part }: Slider, mode?: LightMode): string | undefined {
  const way = needs && !mode?.[needs] ? undefined : (at ?? mode?.[needs!]);
  return way && part ? `${way}.${part}` : way;
}

/** The controls of a tab. A slider has a way to its value, unless it is of no use in the mode that is on. */
export function controlsOf(tab: LightTab, values: LightValues) {
  const mode = modeOf(tab, values);
  return tab.controls.map((control) => ({
    control,
    way: control.kind === 'slider' ? sliderWay(control, mode) : undefined,
  }));
}

const rgbAt = (values: LightValues, way: string, change: (v: number) => number): Rgb => {
  const { h, s, v } = valueAt(values, way) as Hsv;
  return hsvToRgb({ h, s, v: change(v) });
};

/** The colours that are set, on all lights that don't run through colours by themselves. */
export function setColours({ tabs }: LightModel, values: LightValues): Record<string, Rgb> {
  const ofTab = (tab: LightTab): Record<string, Rgb> => {
    const mode = modeOf(tab, values);
    const brightness = mode?.brightness ? Number(valueAt(values, mode.brightness)) : 100;
    const shown = (v: number): number =>
      mode?.isDark ? 0 : tab.isEvenlyBright ? brightness : (v * brightness) / 100;
    const areSet = mode?.isDark || mode?.colour || mode?.zones;
    return {
      ...mapFields(tab.steadyLamps ?? {}, (way) => rgbAt(values, way, (v) => v)),
      ...mapFields((areSet && tab.lamps) || {}, (way) => rgbAt(values, way, shown)),
    };
  };
  return Object.assign({}, ...tabs.map(ofTab));
}

export function colourOf({ at, index }: LightZone, values: LightValues): Hsv {
  const held = valueAt(values, at);
  return (index === undefined ? held : (held as Hsv[])[index]) as Hsv;
}

export const withColour = ({ at, index }: LightZone, colour: Hsv, values: LightValues): PlainRecord =>
  placedAt(at, index === undefined ? colour : (valueAt(values, at) as Hsv[]).with(index, colour));
