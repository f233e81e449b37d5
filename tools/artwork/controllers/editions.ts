import type { FirstEdition } from '#ui/core/tables/supported-devices.ts';
import { triggerColours } from '#ui/widgets/pictures/trigger-colours.ts';
import {
  court,
  crystal,
  flow,
  jungle,
  machinery,
  mosaic,
  petals,
  pixels,
  rays,
  swell,
  type Ornament,
} from './ornaments.ts';
import type { FinishName, Texture } from './materials.ts';

/** The colours and materials of an edition. */
export interface Edition {
  shell: string;
  finish: FinishName;
  ornament?: Ornament;
  /** The colour of the plate around the middle keys. Without it, there is no plate. */
  panel?: string;
  /** The colour of the grips, or `none` if the whole shell is clear. */
  grips?: string;
  texture?: Texture;
  bumpers: string;
  triggers: string;
  sticks: string;
  /** The colour of the rings around the sticks. */
  rings: string;
  keys: string;
  letters: string;
  /** The colour of the sign on the home key. */
  accent: string;
  /** The colour of the lights in pictures that the page shows without the controller's current lights. */
  lights: string;
}

const white = {
  shell: '#e0e2e7',
  finish: 'matte',
  panel: '#202127',
  bumpers: '#d9dce2',
  triggers: '#c3c7cf',
  sticks: '#2b2d33',
  rings: '#9aa0aa',
  keys: '#2a2c33',
  letters: '#ffffff',
  accent: '#e84950',
  lights: '#ff4b52',
} satisfies Edition;

const black = {
  shell: '#24252b',
  finish: 'satin',
  panel: '#121317',
  grips: '#17181c',
  bumpers: '#34353c',
  triggers: '#2a2b31',
  sticks: '#25262c',
  rings: '#5c5f69',
  keys: '#1e1f25',
  letters: '#ffffff',
  accent: '#e84950',
  lights: '#ff4b52',
} satisfies Edition;

/** The edition of a related model that has no asset folder of its own. */
export const slate: Edition = {
  ...black,
  shell: '#5b6472',
  grips: '#2a2d34',
  bumpers: '#2f333b',
  rings: '#f08a3c',
  accent: '#f08a3c',
  lights: '#f08a3c',
};

const gold = {
  bumpers: '#d8a23c',
  rings: '#d9a441',
  letters: '#e8c275',
  accent: '#e8c275',
  lights: '#ffc94d',
};
const silver = {
  bumpers: '#a1a7ae',
  triggers: '#8d9096',
  keys: '#d7d7d8',
  letters: '#616161',
  sticks: '#d2d5da',
  rings: '#9aa0aa',
};

/** All editions by their asset folder. */
export const editions: Record<FirstEdition, Edition> & Record<string, Edition> = {
  'V6/White': white,
  'V7/White': { ...white, grips: '#2c2e35', texture: 'weave', bumpers: '#2f3138', triggers: '#26272d' },
  'Solvanta/Black': { ...black, rings: '#8d93a3' },
  'H5ProCE/H5Pro': { ...white, ...silver, letters: '#ffffff', keys: '#a9adb5', finish: 'satin' },
  'H5ProCE/Gold': { ...black, ...gold, ornament: rays('#e8b44c') },
  'H5ProCE/Pixaro': {
    ...black,
    ...gold,
    shell: '#15131f',
    ornament: pixels(['#2b2250', '#5b2a86', '#c22f8f', '#ff5f6d', '#ffb03a', '#ffe66d']),
    accent: '#ffb03a',
    lights: '#ff8a3d',
  },
  'H5ProCE/Mirelith': {
    ...black,
    ...gold,
    finish: 'gloss',
    ornament: crystal(['#2d1b69', '#5a3fb0', '#2f7fb8', '#39b6a4', '#7a4fc0'], '#e8c27588'),
    lights: '#b9a2ff',
  },
  'H5ProCE/Yora': {
    ...black,
    bumpers: '#606060',
    ornament: swell('#e0402f', [500, 285], '#2b2f3a', '#d9dde6'),
    rings: '#c9ccd4',
    accent: '#ff5a45',
    lights: '#ff5a45',
  },
  'H5ProCE/Courtan': {
    ...black,
    bumpers: '#707278',
    ornament: court('#a8432a', '#f1ece2'),
    rings: '#d9dbe0',
  },
  'H5ProCE/Tessaly': {
    ...white,
    ...silver,
    ornament: mosaic(['#8fd8d2', '#a9c4f5', '#c9b2f0', '#f5c3d6', '#f7dfae']),
    accent: '#5d7bd0',
    lights: '#7fa2ff',
  },
  'H5ProCE/GradientBlue': {
    ...white,
    ...silver,
    finish: 'gloss',
    ornament: flow([360, 190], [600, 430], '#f4f8ff', '#a8cdfb', '#3d7fe6', '#1c3fae'),
    grips: '#1d43b4',
    accent: '#2f6fe0',
    lights: '#5aa0ff',
  },
  'W4_8K/Black': { ...black, ...gold, panel: '#1b1c22' },
  'Z8MPro/Black': { ...black, accent: '#a08bff', lights: '#a07bff', rings: '#7466c9' },
  'Z8MPro/SelvaQuorin': {
    ...black,
    shell: '#0c3f33',
    grips: '#08261f',
    panel: '#071d18',
    ornament: jungle,
    texture: 'scales',
    bumpers: '#009b51',
    triggers: '#0b5a3c',
    rings: '#00dd81',
    letters: '#c9ffe6',
    accent: '#00dd81',
    lights: '#00e88a',
  },
  'Z8MPro/QWD': {
    ...black,
    finish: 'gloss',
    shell: '#3a3c45',
    ornament: machinery('#1c2a2a', '#ffd100'),
    grips: 'none',
    panel: '#ffd100',
    bumpers: '#ffd100',
    rings: '#ffda00',
    letters: '#ffd100',
    accent: '#ffd100',
    lights: '#ffda00',
  },
  'Z8M2/White': {
    ...white,
    panel: '#d3d7df',
    triggers: '#fa4616',
    rings: '#fa4616',
    accent: '#fa4616',
    lights: '#fa4616',
  },
  'P6S/White': {
    ...white,
    shell: '#e8e6e2',
    finish: 'gloss',
    bumpers: '#d3cec5',
    triggers: triggerColours['P6S/White'],
    rings: '#c9b795',
  },
  'P6S/Black': { ...black, bumpers: '#404040', triggers: triggerColours['P6S/Black'] },
  'P6S/RenaTovalis': {
    ...black,
    shell: '#1b0d16',
    ornament: petals(['#ff6f91', '#a3123f']),
    bumpers: '#1c1c20',
    triggers: triggerColours['P6S/RenaTovalis'],
    rings: '#ff5c80',
    accent: '#ff6f91',
  },
  'P6S/Yora': {
    ...black,
    bumpers: '#ffc364',
    triggers: triggerColours['P6S/Yora'],
    rings: '#ffc364',
    ornament: swell('#ffb347', [500, 322], '#1e2436', '#ffcf85'),
    accent: '#ffc364',
  },
  'Z9Pro/Black': { ...black, texture: 'ribs', rings: '#e84950' },
  'Z9CE/Default': { ...black, shell: '#4a4e59', grips: '#23252b', bumpers: '#23252b', rings: '#c3c8d4' },
  'Z9XS/White': { ...white, panel: '#cdd1d9' },
  'Z9Lite/White': { ...white, ...silver, sticks: '#c6cad2', letters: '#4a4e57' },
};
