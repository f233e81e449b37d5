import type { ModelFeatures } from '#common/records/features.ts';
import { makerConstants } from '../../support/maker-constants.ts';
import type { ModeEntry, ModelEntry } from './types.ts';

/** HID usage pages: numbers that tell what an interface is for. */
export const usagePages = {
  /** The interface through which the program itself configures a controller. */
  rawReports: 0xfff0,
  /** Stands for any interface that only the native library uses. */
  nativeLibrary: 0xffff,
  /** Stands for an interface that the model doesn't have. */
  none: -1,
};

/** The fields that are the same for all controllers in the catalogue. Receivers don't have them. */
export const commonFields = {
  Special: { SelectBtn: ['CRO'], CancelBtn: ['CIR'], NavigationKeys: ['LS', 'DPad'] },
  ConfigMethods: [],
} satisfies Partial<ModelEntry>;

/** The fields of a mode that differ between models. */
type OwnFields = Omit<ModeEntry, 'ConfigModeVid' | 'UsagePage' | 'GamepadUsagePage' | 'HandleByDll'>;

/** A mode in which this program itself configures the controller, in raw HID reports. */
export const rawMode = (ownFields: OwnFields): ModeEntry => ({
  ConfigModeVid: makerConstants.usbVendorId,
  UsagePage: usagePages.rawReports,
  GamepadUsagePage: usagePages.none,
  ...ownFields,
});

/** A mode in which the native library configures the controller. */
export const nativeMode = (ownFields: OwnFields): ModeEntry => ({
  ConfigModeVid: makerConstants.usbVendorId,
  UsagePage: usagePages.nativeLibrary,
  GamepadUsagePage: usagePages.nativeLibrary,
  HandleByDll: true,
  ...ownFields,
});

/** The feature of models whose profiles have names that players can change. */
export const profileNames: ModelFeatures = { ProfileRename: 'enabled', ProfileNameLength: 32 };

/** The features of editions that can only map buttons to buttons. */
export const buttonsOnly: ModelFeatures = {
  KeyboardAndMouse: 'disabled',
  MapToMoreKeys: 'disabled',
  Turbo: 'disabled',
  MappingTabs: ['Buttons'],
  HiddenMenus: ['/motion'],
};

/**
 * Fields for a firmware package that a controller needs before it can be configured: the key of the text that the page
 * shows, and what the button below the text does.
 */
export const mustUpdatePrompt = { TipsText: 'MustUpdateFirst', FallbackType: 'Update' };
