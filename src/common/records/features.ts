type Switch = 'enabled' | 'disabled';

/** Which features the pages offer for a model. A feature that is missing here has the page's default. */
export interface ModelFeatures {
  /** Whether the player can choose a firmware file from the disk. */
  ManualFirmwarePackageUpdate?: Switch;
  ProfileRename?: Switch;
  /** The most bytes that the name of a profile can have. */
  ProfileNameLength?: number;
  StickDirectionMapping?: Switch;
  KeyboardAndMouse?: Switch;
  MapToMoreKeys?: Switch;
  Turbo?: Switch;
  MappingTabs?: string[];
  /** The addresses of pages that the model doesn't have, such as `/motion`. */
  HiddenMenus?: string[];
}

export type SwitchedFeature = {
  [Name in keyof ModelFeatures]-?: Required<ModelFeatures>[Name] extends Switch ? Name : never;
}[keyof ModelFeatures];
