import type { CalibrationPart } from '#common/messages.ts';
import { rowsFor, type ModelName, type RowOf, type RowsFor } from '#common/models.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';

/** The settings sections. Each has its own page, which the overview of a model leads to. */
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
  /** How far a trigger must be pulled to switch a page's tab: a share of its travel, from 0 to 1. */
  TriggerTabSwitchThreshold?: number;
  /**
   * On the controller, the player switches slots with the M button and any direction of the right stick. On other
   * models, only left and right do so.
   */
  SwitchProfileByFullRS?: boolean;
  /** Slots can only be switched in the program, not on the controller. */
  SwitchProfileByApp?: boolean;
  /** The player can copy the profile that the Shift layer belongs to into that layer. */
  SyncFromMasterProfile?: boolean;
  /** What can be calibrated. By default, triggers, sticks and motion sensor one by one. */
  CalibrationOptions?: CalibrationPart[];
  /** The controller reports when its motion sensor is calibrated. Other models only need time for it. */
  CalibrationMotionFlow?: 'device_result';
}

interface ProductUiConfig {
  /** The model's sections in the order of its menu, each with the number of tabs on its page. */
  Menus: Partial<Record<Section, number>>;
  Features: ProductFeatures;
}

const shiftCopyFeatures: ProductFeatures = { SwitchProfileByFullRS: true, SyncFromMasterProfile: true };
const calibrationByDevice: ProductFeatures = {
  CalibrationOptions: ['triggers_sticks', 'motion'],
  CalibrationMotionFlow: 'device_result',
};
const defaultConfig = {
  Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, motors: 1, rgb: 1 },
  Features: { TriggerTabSwitchThreshold: 0.3 },
} satisfies ProductUiConfig;

const rows = {
  V6: defaultConfig,
  Z9Lite: { ...defaultConfig, Menus: {} },
  Z9Pro: { Menus: { mapping: 1, sticks: 2, motion: 1, triggers: 2, motors: 1, rgb: 2 }, Features: {} },
  Z8MPro: { Menus: { mapping: 1, sticks: 2, motion: 1, triggers: 2, motors: 1, rgb: 1 }, Features: {} },
  Z8M2: { Menus: { mapping: 1, sticks: 2, triggers: 2, motors: 1, rgb: 1 }, Features: {} },
  Z9CE: { Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, rgb: 1 }, Features: shiftCopyFeatures },
  V7: {
    Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, motors: 1, rgb: 2 },
    Features: { SwitchProfileByFullRS: true },
  },
  P6S: {
    Menus: { mapping: 1, sticks: 2, triggers: 2, motors: 1, motion: 2, screen: 1 },
    Features: {
      SwitchProfileByApp: true,
      SyncFromMasterProfile: true,
      ...calibrationByDevice,
    },
  },
  H5ProCE: {
    Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, motors: 1, rgb: 2 },
    Features: shiftCopyFeatures,
  },
  W4_8K: {
    Menus: { mapping: 1, sticks: 2, motion: 2, triggers: 2, motors: 1, rgb: 3 },
    Features: shiftCopyFeatures,
  },
  Z9XS: {
    Menus: { mapping: 1, sticks: 2, triggers: 2, motors: 1, rgb: 1, motion: 2 },
    Features: calibrationByDevice,
  },
} satisfies RowsFor<ModelName, ProductUiConfig>;

/** How the pages differ between models. */
export const Products: Readonly<Record<ModelName | 'Default', ProductUiConfig>> = {
  Default: defaultConfig,
  ...rowsFor<ModelName, ProductUiConfig>(rows),
};

/** The row of a model, or the default one for unknown models. */
export const productUi = (productType = ''): ProductUiConfig =>
  Object.hasOwn(Products, productType) ? Products[productType as ModelName] : Products.Default;

/** The settings sections that a model has. */
export type SectionOf<Name extends ModelName> = keyof RowOf<typeof rows, Name>['Menus'];
