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
  sea,
  type Ornament,
} from './ornaments.ts';
import type { FinishName, GripPatternName } from './materials.ts';

/** The colours and materials of an edition. Its shape depends on its `AssetsFolder`, which many functions also get. */
export interface Edition {
  shellColour: string;
  finish: FinishName;
  ornament?: Ornament;
  /** The colour of the panel around the home key. Without it, there is no panel. */
  panelColour?: string;
  /** `none` if the whole shell is transparent. Without this colour, grips have that of the shell. */
  gripColour?: string;
  /** Dots by default. */
  gripPattern?: GripPatternName;
  /** For the shoulder keys in front of the triggers. */
  bumperColour: string;
  triggerColour: string;
  stickColour: string;
  /** For the rings around the sticks. */
  ringColour: string;
  keyColour: string;
  /** For the letters and signs on all keys but the home key. */
  signColour: string;
  /** For the sign on the home key. */
  accentColour: string;
  lightColour: string;
}

const white = {
  shellColour: '#e0e2e7',
  finish: 'matte',
  panelColour: '#202127',
  bumperColour: '#d9dce2',
  triggerColour: '#c3c7cf',
  stickColour: '#2b2d33',
  ringColour: '#9aa0aa',
  keyColour: '#2a2c33',
  signColour: '#ffffff',
  accentColour: '#e84950',
  lightColour: '#ff4b52',
} satisfies Edition;

const black = {
  shellColour: '#24252b',
  finish: 'satin',
  panelColour: '#121317',
  gripColour: '#17181c',
  bumperColour: '#34353c',
  triggerColour: '#2a2b31',
  stickColour: '#25262c',
  ringColour: '#5c5f69',
  keyColour: '#1e1f25',
  signColour: '#ffffff',
  accentColour: '#e84950',
  lightColour: '#ff4b52',
} satisfies Edition;

/** The H5 SE, which is drawn in the shape of another model. The program can update, but not configure it. */
export const slate: Edition = {
  ...black,
  shellColour: '#5b6472',
  gripColour: '#2a2d34',
  bumperColour: '#2f333b',
  ringColour: '#f08a3c',
  accentColour: '#f08a3c',
  lightColour: '#f08a3c',
};

const gold = {
  bumperColour: '#d8a23c',
  ringColour: '#d9a441',
  signColour: '#e8c275',
  accentColour: '#e8c275',
  lightColour: '#ffc94d',
};
const silver = {
  bumperColour: '#a1a7ae',
  triggerColour: '#8d9096',
  keyColour: '#d7d7d8',
  signColour: '#616161',
  stickColour: '#d2d5da',
  ringColour: '#9aa0aa',
};

/** All editions, by their `AssetsFolder`. */
export const editions: Record<FirstEdition, Edition> & Record<string, Edition> = {
  'V6/White': white,
  'V7/White': {
    ...white,
    gripColour: '#2c2e35',
    gripPattern: 'weave',
    bumperColour: '#2f3138',
    triggerColour: '#26272d',
  },
  'Solvanta/Black': { ...black, ringColour: '#8d93a3' },
  'H5ProCE/H5Pro': { ...white, ...silver, signColour: '#ffffff', keyColour: '#a9adb5', finish: 'satin' },
  'H5ProCE/Gold': { ...black, ...gold, ornament: rays('#e8b44c') },
  'H5ProCE/Pixaro': {
    ...black,
    ...gold,
    shellColour: '#15131f',
    ornament: pixels(['#2b2250', '#5b2a86', '#c22f8f', '#ff5f6d', '#ffb03a', '#ffe66d']),
    accentColour: '#ffb03a',
    lightColour: '#ff8a3d',
  },
  'H5ProCE/Mirelith': {
    ...black,
    ...gold,
    finish: 'gloss',
    ornament: crystal({
      colours: ['#2d1b69', '#5a3fb0', '#2f7fb8', '#39b6a4', '#7a4fc0'],
      edges: '#e8c27588',
    }),
    lightColour: '#b9a2ff',
  },
  'H5ProCE/Yora': {
    ...black,
    bumperColour: '#606060',
    ornament: sea([500, 285], { sun: '#e0402f', water: '#2b2f3a', crests: '#d9dde6' }),
    ringColour: '#c9ccd4',
    accentColour: '#ff5a45',
    lightColour: '#ff5a45',
  },
  'H5ProCE/Courtan': {
    ...black,
    bumperColour: '#707278',
    ornament: court({ floor: '#a8432a', lines: '#f1ece2' }),
    ringColour: '#d9dbe0',
  },
  'H5ProCE/Tessaly': {
    ...white,
    ...silver,
    ornament: mosaic(['#8fd8d2', '#a9c4f5', '#c9b2f0', '#f5c3d6', '#f7dfae']),
    accentColour: '#5d7bd0',
    lightColour: '#7fa2ff',
  },
  'H5ProCE/GradientBlue': {
    ...white,
    ...silver,
    finish: 'gloss',
    ornament: flow([360, 190], [600, 430], '#f4f8ff', '#a8cdfb', '#3d7fe6', '#1c3fae'),
    gripColour: '#1d43b4',
    accentColour: '#2f6fe0',
    lightColour: '#5aa0ff',
  },
  'W4_8K/Black': { ...black, ...gold, panelColour: '#1b1c22' },
  'Z8MPro/Black': { ...black, accentColour: '#a08bff', lightColour: '#a07bff', ringColour: '#7466c9' },
  'Z8MPro/SelvaQuorin': {
    ...black,
    shellColour: '#0c3f33',
    gripColour: '#08261f',
    panelColour: '#071d18',
    ornament: jungle,
    gripPattern: 'scales',
    bumperColour: '#009b51',
    triggerColour: '#0b5a3c',
    ringColour: '#00dd81',
    signColour: '#c9ffe6',
    accentColour: '#00dd81',
    lightColour: '#00e88a',
  },
  'Z8MPro/QWD': {
    ...black,
    finish: 'gloss',
    shellColour: '#3a3c45',
    ornament: machinery({ board: '#1c2a2a', conductors: '#ffd100' }),
    gripColour: 'none',
    panelColour: '#ffd100',
    bumperColour: '#ffd100',
    ringColour: '#ffda00',
    signColour: '#ffd100',
    accentColour: '#ffd100',
    lightColour: '#ffda00',
  },
  'Z8M2/White': {
    ...white,
    panelColour: '#d3d7df',
    triggerColour: '#fa4616',
    ringColour: '#fa4616',
    accentColour: '#fa4616',
    lightColour: '#fa4616',
  },
  'P6S/White': {
    ...white,
    shellColour: '#e8e6e2',
    finish: 'gloss',
    bumperColour: '#d3cec5',
    triggerColour: triggerColours['P6S/White'],
    ringColour: '#c9b795',
  },
  'P6S/Black': { ...black, bumperColour: '#404040', triggerColour: triggerColours['P6S/Black'] },
  'P6S/RenaTovalis': {
    ...black,
    shellColour: '#1b0d16',
    ornament: petals({ light: '#ff6f91', deep: '#a3123f' }),
    bumperColour: '#1c1c20',
    triggerColour: triggerColours['P6S/RenaTovalis'],
    ringColour: '#ff5c80',
    accentColour: '#ff6f91',
  },
  'P6S/Yora': {
    ...black,
    bumperColour: '#ffc364',
    triggerColour: triggerColours['P6S/Yora'],
    ringColour: '#ffc364',
    ornament: sea([500, 322], { sun: '#ffb347', water: '#1e2436', crests: '#ffcf85' }),
    accentColour: '#ffc364',
  },
  'Z9Pro/Black': { ...black, gripPattern: 'ribs', ringColour: '#e84950' },
  'Z9CE/Default': {
    ...black,
    shellColour: '#4a4e59',
    gripColour: '#23252b',
    bumperColour: '#23252b',
    ringColour: '#c3c8d4',
  },
  'Z9XS/White': { ...white, panelColour: '#cdd1d9' },
  'Z9Lite/White': { ...white, ...silver, stickColour: '#c6cad2', signColour: '#4a4e57' },
};
