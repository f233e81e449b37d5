import type { PlainObject } from '#common/plain-data.ts';
import { hsvToRgb, type Hsv } from '#common/colours.ts';
import type { ControllerLights, SlotLights } from '#common/records/lights.ts';
import type { GamepadInfo, ResetName, Slot } from '#common/records/profile.ts';
import type { Rgb } from '#common/records/reports.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { mapValues, nestedObject, valueAt, type PathIn } from '../../utils/plain-objects.ts';
import type { ProfileMember } from '../member.ts';

/** The settings on the lights page, and on the lights' tile of the overview. */
export interface LightValues {
  /** The settings of the open slot. */
  lights: SlotLights;
  /** Settings that all slots share. */
  shared?: ControllerLights | GamepadInfo;
}

/** The path of a setting in `LightValues`, such as "lights.light.mode". Not every model has all settings. */
export type LightPath = PathIn<LightValues>;

type Point = readonly [x: number, y: number];
/** A line on the controller's picture: from a light to the mark that the player clicks to change its colour. */
export type LightMark = readonly [light: Point, mark: Point];

export interface LightZone {
  /** The path of the zone's colour, or of a list that also holds the colours of other zones. */
  path: LightPath;
  /** The index of the zone's colour, if `path` leads to a list. */
  index?: number;
  label?: string;
  mark?: LightMark;
}

/** A mode of the lights, such as breathing. Its settings are given by their paths, and it lacks all others. */
export interface LightMode {
  /** The mode's number in the profile. */
  mode: number;
  text: MessageKey;
  /** The number of the mode that this one is a variant of. A switch changes between the two. */
  variantOf?: number;
  /** The single colour that all lights have. */
  colour?: LightPath;
  /** Lights whose colours the player sets one by one. */
  zones?: readonly LightZone[];
  brightness?: LightPath;
  speed?: LightPath;
  hue?: LightPath;
  isDark?: boolean;
}

type ModeSetting = Exclude<keyof LightMode, 'mode' | 'text' | 'variantOf' | 'isDark'>;

/** The path of each light zone's colour, by the zone's name in pictures of the controller. */
type Lamps = Readonly<Record<string, LightPath>>;

export interface Slider {
  kind: 'slider';
  title: MessageKey;
  /** The slider is hidden while the mode lacks this setting. */
  needs?: Exclude<ModeSetting, 'zones'>;
  /** The path of the slider's value. By default, that of the setting in `needs`. */
  path?: LightPath;
  /** The part of a colour that the slider changes, such as the hue. Only for values that are colours. */
  part?: keyof Hsv;
  min?: number;
  max?: number;
  step?: number;
  /** The number that the player sees instead of the maximum. */
  displayMax?: number;
  unit?: '%';
}

/** A control on the lights page. `LightSettings.vue` has a view for each kind. */
export type LightControl =
  | Slider
  | { kind: 'modes'; title?: MessageKey; columns: number }
  | { kind: 'zones'; title: MessageKey; zones?: readonly LightZone[]; isRing?: boolean }
  | { kind: 'picker'; title: MessageKey }
  | { kind: 'switch' }
  | { kind: 'autoStart'; path: LightPath }
  | { kind: 'sleep'; path: LightPath };

export interface LightTab {
  title?: string;
  /** The path of the number of the current mode. */
  modePath?: LightPath;
  modes?: readonly LightMode[];
  /** Used while the controller reports a mode that is not in `modes`. */
  fallbackMode?: LightMode;
  controls: readonly LightControl[];
  /** The lamps to which the mode applies. */
  modeLamps?: Lamps;
  /** The `modeLamps` have the brightness of the mode. That of their own colours doesn't count. */
  ignoresColourBrightness?: boolean;
  /** These lamps always shine in the colour that the player has chosen. */
  lampsWithoutMode?: Lamps;
}

export interface LightModel {
  members: { readonly [Name in keyof LightValues]: ProfileMember<NonNullable<LightValues[Name]>> };
  /** The slot that holds the lights of all slots. By default, each slot holds its own lights. */
  slot?: Slot;
  reset: ResetName[];
  tabs: readonly LightTab[];
  /** The lights' tile on the overview. */
  tile: LightTab;
  /** The part of the controller's picture that the page shows, as a `viewBox`. By default, all of it. */
  view?: string;
}

/** Returns the mode that is on. Undefined if the lights on this tab have no modes. */
export function currentLightMode(
  { modePath, modes, fallbackMode }: LightTab,
  values: LightValues,
): LightMode | undefined {
  const modeNumber = modePath && valueAt(values, modePath);
  return modes?.find(({ mode }) => mode === modeNumber) ?? fallbackMode;
}

/** The path of a slider's value. Undefined if the slider is hidden, as the mode lacks its setting. */
function sliderPath({ needs, path, part }: Slider, mode?: LightMode): string | undefined {
  const neededPath = needs && mode?.[needs];
  const isHidden = needs && !neededPath;
  if (isHidden) return undefined;
  const valuePath = path ?? neededPath;
  return valuePath && part ? `${valuePath}.${part}` : valuePath;
}

/**
 * Returns the tab's controls, each slider with the path of its value. A slider without a path must be hidden: the mode
 * lacks its setting.
 */
export function controlsWithPaths(tab: LightTab, values: LightValues) {
  const mode = currentLightMode(tab, values);
  return tab.controls.map((control) => ({
    control,
    path: control.kind === 'slider' ? sliderPath(control, mode) : undefined,
  }));
}

const colourAt = (values: LightValues, path: LightPath): Hsv => valueAt(values, path) as Hsv;

/** The colours of the `modeLamps`. Empty if the mode changes the colours by itself, as "rainbow" does. */
function steadyColoursOfMode(tab: LightTab, values: LightValues): Record<string, Rgb> {
  const mode = currentLightMode(tab, values);
  const lamps = tab.modeLamps ?? {};
  if (mode?.isDark) return mapValues(lamps, () => ({ R: 0, G: 0, B: 0 }));
  const hasChosenColours = mode?.colour || mode?.zones;
  if (!hasChosenColours) return {};

  const modeBrightness = mode.brightness ? Number(valueAt(values, mode.brightness)) : 100;
  return mapValues(lamps, (path) => {
    const { h, s, v } = colourAt(values, path);
    const brightness = tab.ignoresColourBrightness ? modeBrightness : (v * modeBrightness) / 100;
    return hsvToRgb({ h, s, v: brightness });
  });
}

/** The colour of each light zone by its name in pictures, except for zones that change their colours by themselves. */
export function steadyColours({ tabs }: LightModel, values: LightValues): Record<string, Rgb> {
  const coloursOfTabs = tabs.map((tab) => ({
    ...mapValues(tab.lampsWithoutMode ?? {}, (path) => hsvToRgb(colourAt(values, path))),
    ...steadyColoursOfMode(tab, values),
  }));
  return Object.assign({}, ...coloursOfTabs);
}

export function zoneColour({ path, index }: LightZone, values: LightValues): Hsv {
  const colourOrList = valueAt(values, path);
  return index === undefined ? (colourOrList as Hsv) : (colourOrList as Hsv[])[index]!;
}

/** Returns the change to `LightValues` that gives a light zone this colour. */
export function zoneColourChange({ path, index }: LightZone, colour: Hsv, values: LightValues): PlainObject {
  if (index === undefined) return nestedObject(path, colour);
  const colours = valueAt(values, path) as Hsv[];
  return nestedObject(path, colours.with(index, colour));
}
