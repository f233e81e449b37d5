import { someRows } from '#common/models.ts';
import { hexToRgb, rgbToHsv } from '#common/colours.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { Rgb } from '#common/records/reports.ts';
import { hsvToHex, hsvToHsl, lightened, rgbToRgba, rgbToRgbStr } from '#ui/core/utils/colours.ts';
import { modelOf } from './bodies.ts';

interface Look {
  /** The colour that is shown until the controller reports one. */
  initialColour: (device?: DeviceRecord) => Rgb;
  /** Converts a reported colour to the CSS colour in which the light is drawn. */
  toCss: (colour: Rgb) => string;
}

interface LightZone extends Look {
  name: string;
}

/** Zones that look alike. */
interface Group extends Look {
  /** Fields of the light report. Lights that controllers don't report have names of our own. */
  names: readonly string[];
}

const rgb = (R: number, G: number, B: number) => (): Rgb => ({ R, G, B });
const [white, pale, dark] = [rgb(255, 255, 255), rgb(242, 242, 242), rgb(0, 0, 0)];
const [red, amber, yellow] = [rgb(229, 0, 0), rgb(255, 206, 0), rgb(255, 255, 0)];

/** White while one of these profile slots is open, and otherwise off. */
const inSlots =
  (...slots: unknown[]): Look['initialColour'] =>
  (device) =>
    slots.includes(device?.currentProfileIndex) ? white() : dark();

/** The colour that is set in the profile, for models that don't report colours. */
function homeSetting(device?: DeviceRecord): Rgb {
  const { h, s, v } = device?.profile1?.Light?.color?.home ?? { h: 0, s: 100, v: 100 };
  return hexToRgb(hsvToHex({ h, s: Math.max(s, 3), v: Math.max(v, 3) }));
}

/** The colour of an optical fibre: it looks brighter than the lamp behind it. */
function throughFibre(colour: Rgb): string {
  const hsv = rgbToHsv(colour);
  const { h, s, l } = hsvToHsl({ ...hsv, v: 100 * (Math.round(hsv.v) / 100) ** (1 / 2.2) });
  return `hsl(${h} ${s}% ${l}%)`;
}

/** The full colour of a lamp, however dim the lamp is. A lamp that is off is invisible. */
const solidColour = (colour: Rgb): string =>
  Math.max(colour.R, colour.G, colour.B) > 0 ? rgbToRgbStr(colour) : 'transparent';

const lower = ['rgbLowerLeft', 'rgbLowerRight'];
const upper = ['rgbUpperLeft', 'rgbUpperRight'];
const fiveZones: Group[] = [
  { names: ['rgbHome', ...lower], initialColour: amber, toCss: rgbToRgba },
  { names: upper, initialColour: pale, toCss: rgbToRgba },
];

const homeLight: Group[] = [{ names: ['home'], initialColour: homeSetting, toCss: rgbToRgbStr }];

const groups = someRows<Group[]>({
  V6: fiveZones,
  V7: [
    ...fiveZones,
    { names: ['slot1'], initialColour: inSlots(1, 2, 3, 4), toCss: rgbToRgba },
    { names: ['slot2'], initialColour: inSlots(2, 3, 4), toCss: rgbToRgba },
    { names: ['slot3'], initialColour: inSlots(3, 4), toCss: rgbToRgba },
    { names: ['slot4'], initialColour: inSlots(4), toCss: rgbToRgba },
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
      toCss: solidColour,
    },
  ],
  Z8MPro: [
    { names: ['rgb0', 'rgb9'], initialColour: rgb(255, 0, 255) },
    { names: ['rgb1', 'rgb8'], initialColour: rgb(175, 60, 241) },
    { names: ['rgb2', 'rgb7'], initialColour: rgb(122, 100, 232) },
    { names: ['rgb3', 'rgb6'], initialColour: rgb(94, 131, 225) },
    { names: ['rgb4', 'rgb5'], initialColour: rgb(65, 143, 222) },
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
    { names: ['outerLamps'], initialColour: inSlots(3, 4), toCss: rgbToRgba },
    { names: ['innerLamps'], initialColour: inSlots(2, 4), toCss: rgbToRgba },
    { names: ['middleLamp'], initialColour: inSlots(1, 3), toCss: rgbToRgba },
  ],
  Z9Lite: [{ names: ['rgb'], initialColour: amber, toCss: rgbToRgbStr }],
});

export const zonesOf = (assetsFolder: string): LightZone[] =>
  (groups[modelOf(assetsFolder)] ?? []).flatMap(({ names, ...look }) =>
    names.map((name) => ({ name, ...look })),
  );

/** The colours of a light from its middle outwards, as CSS. */
export interface Light {
  core: string;
  light: string;
  glow: string;
}

/** The lights by the names of their zones. */
export type LightColours = Readonly<Record<string, Light>>;

export function lightOf({ toCss }: Look, colour: Rgb): Light {
  const { R, G, B } = colour;
  const brightness = Math.max(R, G, B, 1);
  const brightestChannels = [R, G, B].map((channel) => Math.round((255 * channel) / brightness));
  return {
    core: `rgb(255 255 255 / ${brightness / 510})`,
    light: toCss(colour),
    // The glow of a dim light is transparent instead of dark.
    glow: `rgb(${brightestChannels.join(' ')} / ${brightness / 255})`,
  };
}
