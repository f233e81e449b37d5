import { profileNameOf } from '#ui/widgets/pictures/key-shapes.ts';
import { triggerColours } from '#ui/widgets/pictures/trigger-colours.ts';

const groups = {
  shoulders: ['L1', 'L2', 'R1', 'R2'],
  sticks: ['L3', 'R3'],
  dPad: ['Up', 'Left', 'Right', 'Under'],
  menu: ['Sel', 'Sta'],
  back: ['FL1', 'FL2', 'FL3', 'FR1', 'FR2', 'FR3'],
  face: ['CRO', 'CIR', 'SQU', 'TRI', 'PS', 'Camera', 'M', 'C1', 'C2', 'C3', 'C4'],
} as const satisfies Record<string, readonly string[]>;
type Group = keyof typeof groups;

const groupOf = new Map<string, Group>(
  Object.entries(groups).flatMap(([group, keys]) => keys.map((key) => [key, group as Group])),
);

/** By keys and groups of them. */
type Colours = { readonly [Name in Group | (typeof groups)[Group][number]]?: string };

/** Of one edition, where they are not as usual. */
interface KeyColours {
  /** Of pressed keys. */
  fill?: Colours;
  /** Of what stands on pressed keys. */
  ink?: Colours;
}

const RED = '#e84950';
const DEEP_RED = '#c71a2b';
const usual: Colours = { sticks: '#ff2931' };

const deepShoulders = { shoulders: DEEP_RED };
const deepFront = { ...deepShoulders, menu: DEEP_RED, face: DEEP_RED };
const deepP6S = { ...deepShoulders, back: DEEP_RED, face: DEEP_RED };

/** By asset folder. */
const editions: Readonly<Record<string, KeyColours>> = {
  'H5ProCE/H5Pro': { fill: deepFront },
  'H5ProCE/Gold': { fill: deepShoulders },
  'H5ProCE/Yora': { fill: deepShoulders },
  'H5ProCE/Courtan': { fill: deepFront },
  'H5ProCE/Pixaro': { fill: deepShoulders },
  'H5ProCE/Mirelith': { fill: deepShoulders, ink: { face: '#040000', menu: '#040000' } },
  'H5ProCE/Tessaly': { fill: deepFront },
  'H5ProCE/GradientBlue': { fill: deepFront },
  'W4_8K/Black': { ink: { face: '#2d2d2d', menu: '#d9b65f' } },
  'Z8MPro/QWD': { fill: { R3: '#ffda00' }, ink: { face: '#ffd100', menu: '#ffd100' } },
  'Z9CE/Default': { fill: { ...deepFront, dPad: DEEP_RED, back: DEEP_RED } },
  'P6S/Black': { fill: deepP6S },
  'P6S/White': { fill: deepP6S },
  'P6S/RenaTovalis': { fill: deepP6S },
  'P6S/Yora': { fill: deepP6S },
};

function colourIn(colours: Colours, key: string): string | undefined {
  const name = profileNameOf(key);
  return colours[name as keyof Colours] ?? colours[groupOf.get(name)!];
}

const restingTriggers: Readonly<Record<string, string | undefined>> = triggerColours;

export function coloursOf(folder: string) {
  const { fill, ink = {} } = editions[folder] ?? {};
  const fills = { ...usual, ...fill };
  return {
    /** Before they are pulled. */
    triggers: restingTriggers[folder] ?? 'transparent',
    /** By any name of a key. */
    pressed: (key: string) => ({ fill: colourIn(fills, key) ?? RED, ink: colourIn(ink, key) ?? '#fff' }),
  };
}
