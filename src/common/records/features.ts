type Switch = 'enabled' | 'disabled';

/** Which features the pages offer for a model. */
export interface ModelFeatures {
  /** The player may pick a file for a firmware update. */
  ManualFirmwarePackageUpdate?: Switch;
  ProfileRename?: Switch;
  ProfileNameLength?: number;
  StickDirectionMapping?: Switch;
  KeyboardAndMouse?: Switch;
  MapToMoreKeys?: Switch;
  Turbo?: Switch;
  MappingTabs?: string[];
  HiddenMenus?: string[];
}

/** The features that are either enabled or disabled. */
export type SwitchedFeature = {
  [Name in keyof ModelFeatures]-?: Required<ModelFeatures>[Name] extends Switch ? Name : never;
}[keyof ModelFeatures];
