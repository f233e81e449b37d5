import { someRows } from '#common/models.ts';
import { hexToRgb, rgbToHsv } from '#common/colours.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { Rgb } from '#common/records/reports.ts';
import { hsvToHex, hsvToHsl, lightened, rgbToRgba, rgbToRgbStr } from '#ui/core/utils/colours.ts';
import { modelOf } from './bodies.ts';

interface Look {
  /** What shines until the controller reports a colour. */
  start: (device?: DeviceRecord) => Rgb;
  /** The colour as the light itself shows it. */
  text: (colour: Rgb) => string;
}

interface LightZone extends Look {
  name: string;
}

/** Zones that look alike. */
interface Group extends Look {
  /** Fields of the light report, or names of our own for lights that no report tells of. */
  names: readonly string[];
}

const rgb = (R: number, G: number, B: number) => (): Rgb => ({ R, G, B });
const [white, pale, dark] = [rgb(255, 255, 255), rgb(242, 242, 242), rgb(0, 0, 0)];
const [red, amber, yellow] = [rgb(229, 0, 0), rgb(255, 206, 0), rgb(255, 255, 0)];

/** Shines while one of these slots is open. */
const inSlots =
  (...slots: unknown[]): Look['start'] =>
  (device) =>
    slots.includes(device?.currentProfileIndex) ? white() : dark();

/** The colour that is set, for a model that reports none. */
function homeSetting(device?: DeviceRecord): Rgb {
  const { h, s, v } = device?.profile1?.Light?.color?.home ?? { h: 0, s: 100, v: 100 };
  return hexToRgb(hsvToHex({ h, s: Math.max(s, 3), v: Math.max(v, 3) }));
}

/** Fibres look brighter than the lamps behind them. */
function throughFibre(colour: Rgb): string {
  const hsv = rgbToHsv(colour);
  const { h, s, l } = hsvToHsl({ ...hsv, v: 100 * (Math.round(hsv.v) / 100) ** (1 / 2.2) });
  return `hsl(${h} ${s}% ${l}%)`;
}

const lower = ['rgbLowerLeft', 'rgbLowerRight'];
const upper = ['rgbUpperLeft', 'rgbUpperRight'];
const fiveZones: Group[] = [
  { names: ['rgbHome', ...lower], start: amber, text: rgbToRgba },
  { names: upper, start: pale, text: rgbToRgba },
];

const homeLight: Group[] = [{ names: ['home'], start: homeSetting, text: rgbToRgbStr }];

const groups = someRows<Group[]>({
  V6: fiveZones,
  V7: [
    ...fiveZones,
    { names: ['slot1'], start: inSlots(1, 2, 3, 4), text: rgbToRgba },
    { names: ['slot2'], start: inSlots(2, 3, 4), text: rgbToRgba },
    { names: ['slot3'], start: inSlots(3, 4), text: rgbToRgba },
    { names: ['slot4'], start: inSlots(4), text: rgbToRgba },
  ],
  H5ProCE: [{ names: [...upper, ...lower], start: pale, text: rgbToRgbStr }],
  W4_8K: [
    { names: ['rgbHome'], start: white, text: rgbToRgbStr },
    { names: [...upper, ...lower], start: yellow, text: throughFibre },
    {
      names: [
        'rgbProfileSideLeft',
        'rgbProfileMiddleLeft',
        'rgbProfileMiddle',
        'rgbProfileMiddleRight',
        'rgbProfileSideRight',
      ],
      start: dark,
      text: rgbToRgba,
    },
  ],
  Z8MPro: [
    { names: ['rgb0', 'rgb9'], start: rgb(255, 0, 255) },
    { names: ['rgb1', 'rgb8'], start: rgb(175, 60, 241) },
    { names: ['rgb2', 'rgb7'], start: rgb(122, 100, 232) },
    { names: ['rgb3', 'rgb6'], start: rgb(94, 131, 225) },
    { names: ['rgb4', 'rgb5'], start: rgb(65, 143, 222) },
  ].map((group) => ({ ...group, text: (colour) => lightened(colour, 10) })),
  Z8M2: homeLight,
  Z9XS: homeLight,
  Z9Pro: [
    {
      names: ['rgb0', 'rgb1', 'rgb2', 'rgb3', 'rgb4'],
      start: red,
      text: (colour) => lightened(colour, 20),
    },
  ],
  Z9CE: [
    { names: ['Panel1', 'Panel2', 'Panel3', 'Panel4', 'Panel5', 'Home'], start: red, text: rgbToRgba },
    { names: ['outerLamps'], start: inSlots(3, 4), text: rgbToRgba },
    { names: ['innerLamps'], start: inSlots(2, 4), text: rgbToRgba },
    { names: ['middleLamp'], start: inSlots(1, 3), text: rgbToRgba },
  ],
  Z9Lite: [{ names: ['rgb'], start: amber, text: rgbToRgbStr }],
});

export const zonesOf = (assetsFolder: string): LightZone[] =>
  (groups[modelOf(assetsFolder)] ?? []).flatMap(({ names, ...look }) =>
    names.map((name) => ({ name, ...look })),
  );

/** What a zone's lines are drawn with, from their middle outwards. */
export interface Light {
  core: string;
  light: string;
  glow: string;
}

/** By zone. */
export type LightColours = Readonly<Record<string, Light>>;

export function lightOf({ text }: Look, colour: Rgb): Light {
  const { R, G, B } = colour;
  const most = Math.max(R, G, B, 1);
  const full = [R, G, B].map((channel) => Math.round((255 * channel) / most));
  return {
    core: `rgb(255 255 255 / ${most / 510})`,
    light: text(colour),
    // A dim light throws little of its colour on the shell, not a dark one.
    glow: `rgb(${full.join(' ')} / ${most / 255})`,
  };
}
