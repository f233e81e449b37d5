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
  /** The slot that the player has opened. */
  slot?: ProfileSlot;
}

/** The reports of a model's vendor interface: the HID interface for its input and a few commands. */
export interface VendorReports extends InterfaceLocation {
  isInput(report: Uint8Array): boolean;
  /**
   * Returns a function that finds out from reports what the player has changed. Each controller needs a function of its
   * own, which must get all reports, as it can compare them.
   */
  createChangeDetector(): (report: Uint8Array) => ReportedChange | undefined;
  /** Returns the report that makes the controller vibrate. Both strengths are from 0 (off) to 255. */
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
  /** The last input report, or undefined if the controller hasn't sent any yet. */
  inputReport: Uint8Array | undefined;
}

export interface UpdateRequest<Library> {
  device: ConnectedDevice<Library>;
  deviceRecord: DeviceRecord;
  vendorInterface: VendorInterface;
  /** True if the player has requested the update in a dialog, which then shows its progress. */
  isInDialog: boolean;
  /** The path of a firmware file that the player has chosen in place of the model's own. */
  file?: string | undefined;
}

/** What the abilities of a controller can use of its driver. */
export interface AbilityContext<Library> {
  deviceId: string;
  device: NativeDevice<Library>;
  editor: ProfileEditor;
  commands: Commands;
  /** Rejects if the controller doesn't answer. */
  readInfo(): Promise<DeviceInfo>;
  /** Starts a firmware update. `UpdateRequest` explains the parameters. */
  startUpdate(isInDialog: boolean, file?: string): void;
}

/** Something that a controller can do besides storing profiles, such as recording macros. */
export interface Ability {
  requests: RequestHandlers;
  onReportedChange?(change: ReportedChange): void;
  /** Stops timers and listeners. */
  end?(): void;
}

export interface Versions {
  fwVersion: string;
  /** The receiver's version. Empty if the controller is connected by cable. */
  dongleVersion: string;
  /** The version to compare with that of a firmware package. Only needed if `fwVersion` is unfit for comparisons. */
  comparedVersion?: string;
}

/** Everything in which one model of the native library differs from the others. */
export interface NativeModel<Library> extends SlotLayout<Library> {
  /** The driver's name in the log. */
  readonly name: string;
  readonly input: InputModel;
  readonly reports: VendorReports;
  readonly resets: Resets<Profile>;
  /** Resets for settings of the whole controller, which are stored in the first slot. */
  readonly commonResets?: Resets<Profile>;
  readonly hasLevelWhileCharging?: true;
  versions(snapshot: ControllerSnapshot<Library>): Promise<Versions>;
  /** Returns the `Type` of this controller's firmware package, as a model can have several packages. */
  firmwareType(snapshot: ControllerSnapshot<Library>, ids: DeviceIds): TypeId;
  /** Adds what only this model has to `deviceRecord`, before the pages get it. */
  completeRecord?(deviceRecord: DeviceRecord, snapshot: ControllerSnapshot<Library>): void;
  /** If the controller can't be set up at all, returns a message that tells the player what to do. */
  findObstacle?(snapshot: ControllerSnapshot<Library>): Promise<Prompt | undefined>;
  /** Makes the controller keep its settings after a restart. Resolves to the library's status. */
  saveConfig?(device: NativeDevice<Library>): Promise<number>;
  startUpdate(request: UpdateRequest<Library>): unknown;
  /** Returns the open slot. If that is the Shift layer, first opens slot 1, as pages can't begin with that layer. */
  leaveShiftLayer?(device: NativeDevice<Library>, reportedSlot?: ProfileSlot): Promise<ProfileSlot>;
  /** Keeps the controller awake until the returned function is called. */
  keepAwake?(device: NativeDevice<Library>): () => void;
  readonly abilities?: readonly ((context: AbilityContext<Library>) => Ability)[];
  /** Some calls of the library don't name a controller, so only one controller of the model can be served at a time. */
  readonly canServeOnlyOne?: true;
}
