import type { ModelFeatures } from '#common/records/features.ts';
import { settings } from '../../support/settings.ts';
import type { ModeEntry, ModelEntry } from './types.ts';

/** Fields that all models with modes share. */
export const controller = {
  Special: { SelectBtn: ['CRO'], CancelBtn: ['CIR'], NavigationKeys: ['LS', 'DPad'] },
  ConfigMethods: [],
} satisfies Partial<ModelEntry>;

/** The fields of a mode that differ between models. */
type OwnFields = Omit<ModeEntry, 'ConfigModeVid' | 'UsagePage' | 'GamepadUsagePage' | 'HandleByDll'>;

/** A mode in which this program itself configures the controller, in raw HID reports. */
export const rawMode = (own: OwnFields): ModeEntry => ({
  ConfigModeVid: settings.usbVendorId,
  UsagePage: 0xfff0,
  GamepadUsagePage: -1,
  ...own,
});

/** A mode in which the native library configures the controller. */
export const nativeMode = (own: OwnFields): ModeEntry => ({
  ConfigModeVid: settings.usbVendorId,
  UsagePage: 0xffff,
  GamepadUsagePage: 0xffff,
  HandleByDll: true,
  ...own,
});

export const profileNames: ModelFeatures = { ProfileRename: 'enabled', ProfileNameLength: 32 };

/** For editions that only map buttons to buttons. */
export const buttonsOnly: ModelFeatures = {
  KeyboardAndMouse: 'disabled',
  MapToMoreKeys: 'disabled',
  Turbo: 'disabled',
  MappingTabs: ['Buttons'],
  HiddenMenus: ['/motion'],
};

/** For packages that a controller needs before it can be configured: what the player is told. */
export const mustUpdateFirst = { TipsText: 'MustUpdateFirst', FallbackType: 'Update' };
