type Switch = 'enabled' | 'disabled';

/** What the pages offer or leave out for a model. */
export interface ModelFeatures {
  /** The user may pick the file for a firmware update. */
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

/** Those that are on or off. */
export type SwitchedFeature = {
  [Name in keyof ModelFeatures]-?: Required<ModelFeatures>[Name] extends Switch ? Name : never;
}[keyof ModelFeatures];
