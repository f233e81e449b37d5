import type { PlainRecord } from '#common/plain-data.ts';
import { hsvToRgb, type Hsv } from '#common/colours.ts';
import type { ControllerLights, SlotLights } from '#common/records/lights.ts';
import type { GamepadInfo, ResetName, Slot } from '#common/records/profile.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { mapFields, recordWith, valueAt, type PathIn } from '../../utils/plain-records.ts';
import type { Member } from '../member.ts';

/** The light settings that the pages edit. */
export interface LightValues {
  /** The settings of the open slot, or of the controller if it has only one set of them. */
  lights: SlotLights;
  /** Settings that always belong to the whole controller. */
  device?: ControllerLights | GamepadInfo;
}

/** The path of a setting in `LightValues`, such as "lights.light.mode". Not every model has all of them. */
export type LightPath = PathIn<LightValues>;

type Point = readonly [x: number, y: number];
/** A light and the mark that a line joins to it, in the coordinates of the controller's picture. */
export type LightMark = readonly [light: Point, mark: Point];

/** A light whose colour the player sets on its own. */
export interface LightZone {
  /** The path of its colour, or of a list of colours. */
  path: LightPath;
  /** The index of its colour in that list. */
  index?: number;
  label?: string;
  mark?: LightMark;
}

/** A mode of the lights, such as breathing, with the paths of the settings that it has. */
export interface LightMode {
  /** The mode's number in the profile. */
  mode: number;
  text: MessageKey;
  /** The number of the mode that this one is a variant of: while that is chosen, a switch turns the variant on. */
  switchOn?: number;
  colour?: LightPath;
  zones?: readonly LightZone[];
  brightness?: LightPath;
  speed?: LightPath;
  hue?: LightPath;
  /** The lights are off. */
  isDark?: boolean;
}

type ModeSetting = Exclude<keyof LightMode, 'mode' | 'text' | 'switchOn' | 'isDark'>;

/** The paths of colours, by the controller's names for the lights that shine in them. */
type Lamps = Readonly<Record<string, LightPath>>;

export interface Slider {
  kind: 'slider';
  title: MessageKey;
  /** The slider is hidden while the mode has no such setting. */
  needs?: Exclude<ModeSetting, 'zones'>;
  /** The path of the value. By default, that of the setting in `needs`. */
  path?: LightPath;
  /** If the value is a colour: the part of it that the slider changes. */
  part?: keyof Hsv;
  min?: number;
  max?: number;
  step?: number;
  /** The number that the player sees instead of the maximum. */
  displayMax?: number;
  unit?: '%';
}

export type LightControl =
  | Slider
  | { kind: 'modes'; title?: MessageKey; columns: number }
  | { kind: 'zones'; title: MessageKey; zones?: readonly LightZone[]; isRing?: boolean }
  | { kind: 'picker'; title: MessageKey }
  | { kind: 'switch' }
  | { kind: 'autoStart'; path: LightPath }
  | { kind: 'sleep'; path: LightPath };

/** The lights that one tab of the page edits. */
export interface LightTab {
  title?: string;
  /** The path of the mode's number. */
  modePath?: LightPath;
  modes?: readonly LightMode[];
  /** Used while the controller reports a mode that is not in `modes`. */
  fallbackMode?: LightMode;
  controls: readonly LightControl[];
  /** The lights that follow the mode. */
  lamps?: Lamps;
  /** The lights are as bright as the mode says. The brightness of their colours doesn't count. */
  isEvenlyBright?: boolean;
  /** Lights that shine in their colour in every mode. */
  steadyLamps?: Lamps;
}

/** The lights of a model, and how the player sets them. */
export interface LightModel {
  members: { readonly [Name in keyof LightValues]: Member<NonNullable<LightValues[Name]>> };
  /** The profile that holds the lights of all slots. Without one, each slot's own profile does. */
  profile?: Slot;
  reset: ResetName[];
  tabs: readonly LightTab[];
  /** What the lights' tile on the overview shows. */
  tile: LightTab;
  /** The `viewBox` of the picture's part with the lights. By default, the whole controller is shown. */
  view?: string;
}

/** The mode that the lights of a tab are in. */
export function modeOf(
  { modePath, modes, fallbackMode }: LightTab,
  values: LightValues,
): LightMode | undefined {
  const modeNumber = modePath && valueAt(values, modePath);
  return modes?.find(({ mode }) => mode === modeNumber) ?? fallbackMode;
}

/** The path of the slider's value; undefined if the mode has no such setting. */
function sliderPath({ needs, path, part }: Slider, mode?: LightMode): string | undefined {
  const modeSettingPath = needs && mode?.[needs];
  if (needs && !modeSettingPath) return undefined;
  const valuePath = path ?? modeSettingPath;
  return valuePath && part ? `${valuePath}.${part}` : valuePath;
}

/** The controls of a tab. Sliders come with the `path` of their value, unless the current mode hides them. */
export function controlsOf(tab: LightTab, values: LightValues) {
  const mode = modeOf(tab, values);
  return tab.controls.map((control) => ({
    control,
    path: control.kind === 'slider' ? sliderPath(control, mode) : undefined,
  }));
}

/** The colours of a tab's lights, except of those that change their colour by themselves in the current mode. */
function chosenColoursOfTab(tab: LightTab, values: LightValues): Record<string, Rgb> {
  const colourAt = (path: string): Hsv => valueAt(values, path) as Hsv;
  const steadyColours = mapFields(tab.steadyLamps ?? {}, (path) => hsvToRgb(colourAt(path)));

  const mode = modeOf(tab, values);
  const showsChosenColours = mode?.isDark || mode?.colour || mode?.zones;
  if (!showsChosenColours || !tab.lamps) return steadyColours;

  const modeBrightness = mode.brightness ? Number(valueAt(values, mode.brightness)) : 100;
  const shownBrightness = (colour: Hsv): number => {
    if (mode.isDark) return 0;
    return tab.isEvenlyBright ? modeBrightness : (colour.v * modeBrightness) / 100;
  };
  const modeColours = mapFields(tab.lamps, (path) => {
    const colour = colourAt(path);
    return hsvToRgb({ ...colour, v: shownBrightness(colour) });
  });
  return { ...steadyColours, ...modeColours };
}

/**
 * The colours that the player has chosen, by the controller's names for its lights. Lights that change their colour by
 * themselves are missing.
 */
export const chosenColours = ({ tabs }: LightModel, values: LightValues): Record<string, Rgb> =>
  Object.assign({}, ...tabs.map((tab) => chosenColoursOfTab(tab, values)));

/** The colour that the player has set for a zone. */
export function colourOf({ path, index }: LightZone, values: LightValues): Hsv {
  const colourOrList = valueAt(values, path);
  return index === undefined ? (colourOrList as Hsv) : (colourOrList as Hsv[])[index]!;
}

/** Returns the change to the light settings that gives a zone another colour. */
export function colourChange({ path, index }: LightZone, colour: Hsv, values: LightValues): PlainRecord {
  if (index === undefined) return recordWith(path, colour);
  const colours = valueAt(values, path) as Hsv[];
  return recordWith(path, colours.with(index, colour));
}
