import type { DeviceRecord } from '#common/records/device.ts';
import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import type { Prompt } from '#common/records/reports.ts';
import type { DeviceIds, TypeId } from '../devices/catalogue/mode-lookup.ts';
import type { Commands } from '../drivers/commands.ts';
import type { InputModel } from '../drivers/input/input-model.ts';
import type { RequestHandlers } from '../drivers/live-driver.ts';
import type { ProfileEditor } from '../drivers/profile-editor.ts';
import type { Resets } from '../drivers/profile-storage.ts';
import type { ConnectedDevice, NativeDevice } from './connections.ts';
import type { DeviceInfo } from './device-info.ts';
import type { ChangedSections, SlotLayout } from './record-storage.ts';
import type { InterfaceLocation, VendorInterface } from './vendor-interface.ts';

/** What the player has changed on the controller, as its reports show it. */
export interface ReportedChange {
  sections?: ChangedSections;
  /** The slot that the player has opened, from 1 to 5. */
  slot?: number;
}

/** The vendor interface of a model, and the reports that go through it. */
export interface VendorReports extends InterfaceLocation {
  isInput(report: Uint8Array): boolean;
  /** Returns a function for one controller that has to get each of its reports, as it compares them. */
  createChangeDetector(): (report: Uint8Array) => ReportedChange | undefined;
  /** Returns the report that makes the controller vibrate. */
  vibrate(left: number, right: number): readonly number[];
}

export const startsWithBytes =
  (bytes: readonly number[]) =>
  (report: Uint8Array): boolean =>
    bytes.every((byte, index) => report[index] === byte);

/** What is known of a controller before its profiles are read. */
export interface ControllerSnapshot<Library> {
  device: NativeDevice<Library>;
  info: DeviceInfo;
  isWireless: boolean;
  /** The controller's last input report, if there was any. */
  report: Uint8Array | undefined;
}

export interface UpdateRequest<Library> {
  device: ConnectedDevice<Library>;
  record: DeviceRecord;
  vendorInterface: VendorInterface;
  /** The player has asked for the update on the page that shows its progress. */
  isManual: boolean;
  /** The path of a firmware file that the player has chosen in place of the model's own. */
  file?: string | undefined;
}

/** What the abilities of a controller can use of its driver. */
export interface AbilityContext<Library> {
  deviceId: string;
  device: NativeDevice<Library>;
  editor: ProfileEditor;
  commands: Commands;
  readInfo(): Promise<DeviceInfo>;
  startUpdate(isManual: boolean, file?: string): void;
}

/** Something that a controller can do besides storing profiles, such as recording macros. */
export interface Ability {
  /** The requests that it handles. */
  requests: RequestHandlers;
  onReportedChange?(change: ReportedChange): void;
  /** Stops timers and listeners. */
  end?(): void;
}

export interface Versions {
  fwVersion: string;
  /** The receiver's version. Empty for a controller that is connected by cable. */
  dongleVersion: string;
  /** To compare with a package's version, if `fwVersion` is only fit to be shown. */
  comparedVersion?: string;
}

/** Everything in which one model of the native library differs from the others. */
export interface NativeModel<Library> extends SlotLayout<Library> {
  /** The driver's name in the log. */
  readonly name: string;
  readonly input: InputModel;
  readonly reports: VendorReports;
  readonly resets: Resets<Profile>;
  /** Resets of settings that belong to the whole controller. These settings are kept with the first slot. */
  readonly commonResets?: Resets<Profile>;
  /** Newer controllers report their battery level also while they charge. */
  readonly hasLevelWhileCharging?: true;
  versions(snapshot: ControllerSnapshot<Library>): Promise<Versions>;
  /** Selects the controller's firmware package from those of its model. */
  firmwareType(snapshot: ControllerSnapshot<Library>, ids: DeviceIds): TypeId;
  /** Adds to the device's record before the pages get it. */
  completeRecord?(record: DeviceRecord, snapshot: ControllerSnapshot<Library>): void;
  /** Returns a message for the player if the controller can't be set up at all. */
  findObstacle?(snapshot: ControllerSnapshot<Library>): Promise<Prompt | undefined>;
  /** Makes the controller save its settings, which it would otherwise forget when it restarts. Resolves to a status. */
  saveConfig?(device: NativeDevice<Library>): Promise<number>;
  startUpdate(request: UpdateRequest<Library>): unknown;
  /**
   * Returns the open slot. `reported` is its number, if the controller has already reported one. If the controller is
   * in a slot that no page can show, another one is opened.
   */
  findOpenSlot?(device: NativeDevice<Library>, reported?: number): Promise<ProfileSlot>;
  /** Keeps the controller awake until the returned function is called. */
  startHeartbeat?(device: NativeDevice<Library>): () => void;
  readonly abilities?: readonly ((context: AbilityContext<Library>) => Ability)[];
  /** Some calls of the library don't name a controller, so only one controller of the model can be served at a time. */
  readonly canServeOnlyOne?: true;
}
