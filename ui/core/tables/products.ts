import type { CalibrationPart } from '#common/messages.ts';
import { modelTableFor, type ModelName, type RowOf, type ModelRows } from '#common/models.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';

export const settingsPages = {
  mapping: { text: 'MappingsText', img: 'Mapping' },
  sticks: { text: 'SticksText', img: 'Sticks' },
  motion: { text: 'Motion', img: 'Motion' },
  triggers: { text: 'TriggersText', img: 'Triggers' },
  motors: { text: 'MotorsText', img: 'Motors' },
  rgb: { text: 'Lights', img: 'Lights' },
  screen: { text: 'Screen', img: 'Screen' },
} as const satisfies Record<string, { text: MessageKey; img: string }>;

export type SettingsPage = keyof typeof settingsPages;

interface ProductFeatures {
  /** How far a trigger must be pulled to switch a page's tab: a share of its travel, from 0 to 1. */
  TriggerTabSwitchThreshold?: number;
  /** The top bar's picture of how to switch slots has arrows all around the right stick, not only left and right. */
  SwitchProfileByFullRS?: boolean;
  /** The top bar has no picture that explains how to switch slots on the controller. */
  SwitchProfileByApp?: boolean;
  /** While the Shift layer is open, the player can replace it with a copy of the slot that was open before. */
  SyncFromMasterProfile?: boolean;
  /** The parts that the player can calibrate, in the menu's order. By default: triggers, sticks and motion sensor. */
  CalibrationOptions?: CalibrationPart[];
  /** The controller reports when its motion sensor is calibrated. For other models, the program waits a fixed time. */
  CalibrationMotionFlow?: 'device_result';
}

interface ProductUiConfig {
  /** The model's settings pages in the order of the menu, each with its number of tabs. */
  Menus: Partial<Record<SettingsPage, number>>;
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
} satisfies ModelRows<ModelName, ProductUiConfig>;

/** How the pages of each model differ. Unknown models use the row "Default". */
export const Products: Readonly<Record<ModelName | 'Default', ProductUiConfig>> = {
  Default: defaultConfig,
  ...modelTableFor<ModelName, ProductUiConfig>(rows),
};

export const productUi = (productType = ''): ProductUiConfig =>
  Object.hasOwn(Products, productType) ? Products[productType as ModelName] : Products.Default;

export type SettingsPageOf<Name extends ModelName> = keyof RowOf<typeof rows, Name>['Menus'];
