import { withRowsOfRelatives } from '#common/models.ts';
import { hexToRgb, rgbToHsv } from '#common/colours.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { Rgb } from '#common/records/reports.ts';
import { hsvToHex, hsvToHsl, lightened, rgbToRgba, rgbToRgbStr } from '#ui/core/utils/colours.ts';
import { modelOf } from './bodies.ts';

interface Look {
  /** The colour of the zone until the controller reports one. */
  initialColour: (device?: DeviceRecord) => Rgb;
  toCss: (colour: Rgb) => string;
}

interface LightZone extends Look {
  name: string;
}

/** Several light zones that look alike. */
interface ZoneGroup extends Look {
  /** The names of the zones in the controller's reports. Zones that the controller doesn't report can have any name. */
  names: readonly string[];
}

const always = (R: number, G: number, B: number) => (): Rgb => ({ R, G, B });
const [white, pale, dark] = [always(255, 255, 255), always(242, 242, 242), always(0, 0, 0)];
const [red, amber, yellow] = [always(229, 0, 0), always(255, 206, 0), always(255, 255, 0)];

/** The colour of a lamp that is white while one of these slots is open, and otherwise off. */
const whiteInSlots =
  (...slots: unknown[]): Look['initialColour'] =>
  (device) =>
    slots.includes(device?.currentProfileIndex) ? white() : dark();

/**
 * The colour of the ring around the home key, for models that don't report this colour. They only have one slot, whose
 * profile is `profile1`.
 */
function colourFromProfile(device?: DeviceRecord): Rgb {
  const { h, s, v } = device?.profile1?.Light?.color?.home ?? { h: 0, s: 100, v: 100 };
  // Even if the light is white or off, the ring in the picture keeps a trace of its colour.
  return hexToRgb(hsvToHex({ h, s: Math.max(s, 3), v: Math.max(v, 3) }));
}

/** The CSS colour of an optical fibre, which looks brighter than the lamp that lights it. */
function throughFibre(colour: Rgb): string {
  const hsv = rgbToHsv(colour);
  const { h, s, l } = hsvToHsl({ ...hsv, v: 100 * (Math.round(hsv.v) / 100) ** (1 / 2.2) });
  return `hsl(${h} ${s}% ${l}%)`;
}

function opaqueUnlessOff(colour: Rgb): string {
  const isOff = Math.max(colour.R, colour.G, colour.B) === 0;
  return isOff ? 'transparent' : rgbToRgbStr(colour);
}

const lower = ['rgbLowerLeft', 'rgbLowerRight'];
const upper = ['rgbUpperLeft', 'rgbUpperRight'];
const fiveZones: ZoneGroup[] = [
  { names: ['rgbHome', ...lower], initialColour: amber, toCss: rgbToRgba },
  { names: upper, initialColour: pale, toCss: rgbToRgba },
];

/** The ring around the home key, which is the only light of some models. */
const homeLight: ZoneGroup[] = [{ names: ['home'], initialColour: colourFromProfile, toCss: rgbToRgbStr }];

const zoneGroups = withRowsOfRelatives<ZoneGroup[]>({
  V6: fiveZones,
  V7: [
    ...fiveZones,
    { names: ['slot1'], initialColour: whiteInSlots(1, 2, 3, 4), toCss: rgbToRgba },
    { names: ['slot2'], initialColour: whiteInSlots(2, 3, 4), toCss: rgbToRgba },
    { names: ['slot3'], initialColour: whiteInSlots(3, 4), toCss: rgbToRgba },
    { names: ['slot4'], initialColour: whiteInSlots(4), toCss: rgbToRgba },
  ],
  H5ProCE: [{ names: [...upper, ...lower], initialColour: pale, toCss: rgbToRgbStr }],
  W4_8K: [
    { names: ['rgbHome'], initialColour: white, toCss: rgbToRgbStr },
    { names: [...upper, ...lower], initialColour: yellow, toCss: throughFibre },
    {
      names: [
        'rgbProfileSideLeft',
        'rgbProfileMiddleLeft',
        'rgbProfileMiddle',
        'rgbProfileMiddleRight',
        'rgbProfileSideRight',
      ],
      initialColour: dark,
      toCss: opaqueUnlessOff,
    },
  ],
  Z8MPro: [
    { names: ['rgb0', 'rgb9'], initialColour: always(255, 0, 255) },
    { names: ['rgb1', 'rgb8'], initialColour: always(175, 60, 241) },
    { names: ['rgb2', 'rgb7'], initialColour: always(122, 100, 232) },
    { names: ['rgb3', 'rgb6'], initialColour: always(94, 131, 225) },
    { names: ['rgb4', 'rgb5'], initialColour: always(65, 143, 222) },
  ].map((group) => ({ ...group, toCss: (colour) => lightened(colour, 10) })),
  Z8M2: homeLight,
  Z9XS: homeLight,
  Z9Pro: [
    {
      names: ['rgb0', 'rgb1', 'rgb2', 'rgb3', 'rgb4'],
      initialColour: red,
      toCss: (colour) => lightened(colour, 20),
    },
  ],
  Z9CE: [
    {
      names: ['Panel1', 'Panel2', 'Panel3', 'Panel4', 'Panel5', 'Home'],
      initialColour: red,
      toCss: rgbToRgba,
    },
    { names: ['outerLamps'], initialColour: whiteInSlots(3, 4), toCss: rgbToRgba },
    { names: ['innerLamps'], initialColour: whiteInSlots(2, 4), toCss: rgbToRgba },
    { names: ['middleLamp'], initialColour: whiteInSlots(1, 3), toCss: rgbToRgba },
  ],
  Z9Lite: [{ names: ['rgb'], initialColour: amber, toCss: rgbToRgbStr }],
});

export function zonesOf(assetsFolder: string): LightZone[] {
  const groups = zoneGroups[modelOf(assetsFolder)] ?? [];
  return groups.flatMap(({ names, ...look }) => names.map((name) => ({ name, ...look })));
}

/** The colours of a light's three layers: its bright core, the light itself, and the glow around it. */
export interface LightColours {
  core: string;
  light: string;
  glow: string;
}

export type ColoursByZone = Readonly<Record<string, LightColours>>;

export function lightColoursOf({ toCss }: Look, colour: Rgb): LightColours {
  const { R, G, B } = colour;
  // At least 1, as `glowColour` is divided by this number.
  const strongestChannel = Math.max(R, G, B, 1);
  const opacity = strongestChannel / 255;
  // The glow of a dim light isn't darker, but more transparent. So its colour is as bright as possible.
  const glowColour = [R, G, B].map((channel) => Math.round((255 * channel) / strongestChannel));
  return {
    core: `rgb(255 255 255 / ${opacity / 2})`,
    light: toCss(colour),
    glow: `rgb(${glowColour.join(' ')} / ${opacity})`,
  };
}
