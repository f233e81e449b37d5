import { profileNameOf } from '#ui/widgets/pictures/key-shapes.ts';
import { triggerColours } from '#ui/widgets/pictures/trigger-colours.ts';

/** The keys that usually have the same colour, by their names in profiles. */
const keyGroups = {
  shoulders: ['L1', 'L2', 'R1', 'R2'],
  sticks: ['L3', 'R3'],
  dPad: ['Up', 'Left', 'Right', 'Under'],
  menu: ['Sel', 'Sta'],
  back: ['FL1', 'FL2', 'FL3', 'FR1', 'FR2', 'FR3'],
  face: ['CRO', 'CIR', 'SQU', 'TRI', 'PS', 'Camera', 'M', 'C1', 'C2', 'C3', 'C4'],
} as const satisfies Record<string, readonly string[]>;
type Group = keyof typeof keyGroups;

const groupsByKey = new Map<string, Group>(
  Object.entries(keyGroups).flatMap(([group, keys]) => keys.map((key) => [key, group as Group])),
);

/** A key has the colour of its group, unless it has one of its own. */
type Colours = { readonly [Name in Group | (typeof keyGroups)[Group][number]]?: string };

interface KeyColours {
  fill?: Colours;
  /** The colours of the signs that are printed on the keys. */
  ink?: Colours;
}

const DEFAULT_FILL = '#e84950';
const DEFAULT_STICK_FILL = '#ff2931';
const DEFAULT_INK = '#fff';
const DEEP_RED = '#c71a2b';

const deepShoulders = { shoulders: DEEP_RED };
const deepFront = { ...deepShoulders, menu: DEEP_RED, face: DEEP_RED };
const deepP6S = { ...deepShoulders, back: DEEP_RED, face: DEEP_RED };

/** The colours of pressed keys, by the edition's asset folder. Other editions have the default colours. */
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

function colourOfKey(colours: Colours, key: string): string | undefined {
  const name = profileNameOf(key);
  return colours[name as keyof Colours] ?? colours[groupsByKey.get(name)!];
}

/** The colours of triggers at rest, by the edition's asset folder. Other editions only colour pulled triggers. */
const restingTriggers: Readonly<Record<string, string | undefined>> = triggerColours;

/** The colours of an edition's keys and triggers in the button test. */
export function keyColoursOf(assetsFolder: string) {
  const { fill: ownFill, ink = {} } = editionColours[assetsFolder] ?? {};
  const fill = { sticks: DEFAULT_STICK_FILL, ...ownFill };
  return {
    restingTrigger: restingTriggers[assetsFolder] ?? 'transparent',
    /** The colours of a pressed key, which can be given by any of its names. */
    pressedKeyColours: (key: string) => ({
      fill: colourOfKey(fill, key) ?? DEFAULT_FILL,
      ink: colourOfKey(ink, key) ?? DEFAULT_INK,
    }),
  };
}
