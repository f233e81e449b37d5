import { profileNameOf } from '#ui/widgets/pictures/key-shapes.ts';
import { triggerColours } from '#ui/widgets/pictures/trigger-colours.ts';

/** The names are those that profiles use. */
const keyGroups = {
  shoulders: ['L1', 'L2', 'R1', 'R2'],
  sticks: ['L3', 'R3'],
  dPad: ['Up', 'Left', 'Right', 'Under'],
  menu: ['Sel', 'Sta'],
  back: ['FL1', 'FL2', 'FL3', 'FR1', 'FR2', 'FR3'],
  face: ['CRO', 'CIR', 'SQU', 'TRI', 'PS', 'Camera', 'M', 'C1', 'C2', 'C3', 'C4'],
} as const satisfies Record<string, readonly string[]>;
type Group = keyof typeof keyGroups;

const groupOf = new Map<string, Group>(
  Object.entries(keyGroups).flatMap(([group, keys]) => keys.map((key) => [key, group as Group])),
);

/** By key or group of keys. The colour of a key itself has precedence. */
type Colours = { readonly [Name in Group | (typeof keyGroups)[Group][number]]?: string };

/** The colours of an edition's pressed keys, where they differ from the default ones. */
interface KeyColours {
  fill?: Colours;
  /** Of the signs that are printed on the keys. */
  ink?: Colours;
}

const RED = '#e84950';
const DEEP_RED = '#c71a2b';
const defaultFill: Colours = { sticks: '#ff2931' };

// Colours that several editions share.
const deepShoulders = { shoulders: DEEP_RED };
const deepFront = { ...deepShoulders, menu: DEEP_RED, face: DEEP_RED };
const deepP6S = { ...deepShoulders, back: DEEP_RED, face: DEEP_RED };

/** By asset folder. Editions without an entry have the default colours. */
const editionColours: Readonly<Record<string, KeyColours>> = {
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

/** The colours of triggers that are not pulled, by asset folder. */
const restingTriggers: Readonly<Record<string, string | undefined>> = triggerColours;

/** The colours of an edition's keys in the button test. */
export function keyColoursOf(folder: string) {
  const { fill, ink = {} } = editionColours[folder] ?? {};
  const fills = { ...defaultFill, ...fill };
  return {
    /** The colour of triggers that are not pulled. */
    triggers: restingTriggers[folder] ?? 'transparent',
    /** The colours of a pressed key, by any of its names. */
    pressed: (key: string) => ({ fill: colourIn(fills, key) ?? RED, ink: colourIn(ink, key) ?? '#fff' }),
  };
}
