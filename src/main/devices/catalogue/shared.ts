import type { ModelFeatures } from '#common/records/features.ts';
import { settings } from '../../support/settings.ts';
import type { ModeEntry, ModelEntry } from './types.ts';

/** What every model with modes has alike. */
export const controller = {
  Special: { SelectBtn: ['CRO'], CancelBtn: ['CIR'], NavigationKeys: ['LS', 'DPad'] },
  ConfigMethods: [],
} satisfies Partial<ModelEntry>;

type OwnFields = Omit<ModeEntry, 'ConfigModeVid' | 'UsagePage' | 'GamepadUsagePage' | 'HandleByDll'>;

/** A mode that this program speaks to itself, in raw reports. */
export const rawMode = (own: OwnFields): ModeEntry => ({
  ConfigModeVid: settings.usbVendorId,
  UsagePage: 0xfff0,
  GamepadUsagePage: -1,
  ...own,
});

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

/** For packages that a controller must take before it can be set up. */
export const mustUpdateFirst = { TipsText: 'MustUpdateFirst', FallbackType: 'Update' };
