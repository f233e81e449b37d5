import type { CalibrationPart } from '#common/messages.ts';
import { rowsFor, type ModelName, type RowOf, type RowsFor } from '#common/models.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';

/** The settings sections; each is a page of its own under a model's overview. */
export const sections = {
  mapping: { text: 'MappingsText', img: 'Mapping' },
  sticks: { text: 'SticksText', img: 'Sticks' },
  motion: { text: 'Motion', img: 'Motion' },
  triggers: { text: 'TriggersText', img: 'Triggers' },
  motors: { text: 'MotorsText', img: 'Motors' },
  rgb: { text: 'Lights', img: 'Lights' },
  screen: { text: 'Screen', img: 'Screen' },
} as const satisfies Record<string, { text: MessageKey; img: string }>;

export type Section = keyof typeof sections;

interface ProductFeatures {
  /** The share of a trigger's way that switches a page's tab. */
  TriggerTabSwitchThreshold?: number;
  /** Slots are switched with the right stick on the controller. */
  SwitchProfileByFullRS?: boolean;
  /** Slots are only switched in the program. */
  SwitchProfileByApp?: boolean;
  /** The Shift layer can take over the profile below it. */
  SyncFromMasterProfile?: boolean;
  CalibrationOptions?: CalibrationPart[];
  CalibrationMotionFlow?: 'device_result';
}

interface ProductUiConfig {
  /** The sections in the order of the menu, with the number of tabs on their pages. */
  Menus: Partial<Record<Section, number>>;
  Features: ProductFeatures;
}

const withShiftCopy: ProductFeatures = { SwitchProfileByFullRS: true, SyncFromMasterProfile: true };
const measuredByDevice: ProductFeatures = {
  CalibrationOptions: ['triggers_sticks', 'motion'],
  CalibrationMotionFlow: 'device_result',
};
const usual = {
  Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, motors: 1, rgb: 1 },
  Features: { TriggerTabSwitchThreshold: 0.3 },
} satisfies ProductUiConfig;

const rows = {
  V6: usual,
  Z9Lite: { ...usual, Menus: {} },
  Z9Pro: { Menus: { mapping: 1, sticks: 2, motion: 1, triggers: 2, motors: 1, rgb: 2 }, Features: {} },
  Z8MPro: { Menus: { mapping: 1, sticks: 2, motion: 1, triggers: 2, motors: 1, rgb: 1 }, Features: {} },
  Z8M2: { Menus: { mapping: 1, sticks: 2, triggers: 2, motors: 1, rgb: 1 }, Features: {} },
  Z9CE: { Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, rgb: 1 }, Features: withShiftCopy },
  V7: {
    Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, motors: 1, rgb: 2 },
    Features: { SwitchProfileByFullRS: true },
  },
  P6S: {
    Menus: { mapping: 1, sticks: 2, triggers: 2, motors: 1, motion: 2, screen: 1 },
    Features: {
      SwitchProfileByApp: true,
      SyncFromMasterProfile: true,
      ...measuredByDevice,
    },
  },
  H5ProCE: {
    Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, motors: 1, rgb: 2 },
    Features: withShiftCopy,
  },
  W4_8K: {
    Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, motors: 1, rgb: 3 },
    Features: withShiftCopy,
  },
  Z9XS: {
    Menus: { mapping: 1, sticks: 2, triggers: 2, motors: 1, rgb: 1, motion: 2 },
    Features: measuredByDevice,
  },
} satisfies RowsFor<ModelName, ProductUiConfig>;

/** What the page itself decides per product. */
export const Products: Readonly<Record<ModelName | 'Default', ProductUiConfig>> = {
  Default: usual,
  ...rowsFor<ModelName, ProductUiConfig>(rows),
};

export const productUi = (productType = ''): ProductUiConfig =>
  Object.hasOwn(Products, productType) ? Products[productType as ModelName] : Products.Default;

/** The sections of a model. */
export type SectionOf<Name extends ModelName> = keyof RowOf<typeof rows, Name>['Menus'];
