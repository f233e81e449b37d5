import type { DeviceRecord } from '#common/records/device.ts';
import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import type { Prompt } from '#common/records/reports.ts';
import type { DeviceIds, TypeId } from '../devices/catalogue/mode-lookup.ts';
import type { Commands } from '../drivers/commands.ts';
import type { InputModel } from '../drivers/input/input-model.ts';
import type { Requests } from '../drivers/live-driver.ts';
import type { ProfileEditor } from '../drivers/profile-editor.ts';
import type { Resets } from '../drivers/profile-storage.ts';
import type { ArrivedDevice, NativeDevice } from './arrivals.ts';
import type { DeviceInfo } from './device-info.ts';
import type { ChangedSections, SlotPlan } from './record-storage.ts';
import type { VendorInterface, VendorPlace } from './vendor-interface.ts';

/** What a player has done on the controller. */
export interface News {
  changed?: ChangedSections;
  /** The slot that is open now, from 1 to 5. */
  slot?: number;
}

/** What a build's controllers say and hear beside the native library. */
export interface VendorReports extends VendorPlace {
  isInput(report: Uint8Array): boolean;
  /** For one controller: takes each of its reports. */
  watch(): (report: Uint8Array) => News | undefined;
  vibrate(left: number, right: number): readonly number[];
}

export const beginsWith =
  (mark: readonly number[]) =>
  (report: Uint8Array): boolean =>
    mark.every((byte, index) => report[index] === byte);

/** What is known of a controller before it is read. */
export interface Situation<Library> {
  device: NativeDevice<Library>;
  info: DeviceInfo;
  isWireless: boolean;
  /** Its last input, if any has come. */
  report: Uint8Array | undefined;
}

export interface UpdateWish<Library> {
  device: ArrivedDevice<Library>;
  record: DeviceRecord;
  vendorInterface: VendorInterface;
  /** The player asked for it where the page shows its progress. */
  isManual: boolean;
  /** One that the player has picked, in place of the model's own. */
  file?: string | undefined;
}

/** What a driver lends to the abilities that only some models have. */
export interface Served<Library> {
  deviceId: string;
  device: NativeDevice<Library>;
  editor: ProfileEditor;
  commands: Commands;
  readInfo(): Promise<DeviceInfo>;
  startUpdate(isManual: boolean, file?: string): void;
}

export interface Ability {
  requests: Requests;
  follow?(news: News): void;
  /** Ends what still goes on. */
  end?(): void;
}

export interface Versions {
  fwVersion: string;
  /** Empty by cable. */
  dongleVersion: string;
  /** For the comparison with a package's, where the first is only made to be shown. */
  comparedVersion?: string;
}

/** What a model of the native library has of its own. */
export interface NativeModel<Library> extends SlotPlan<Library> {
  /** Names the driver in the log. */
  readonly name: string;
  readonly input: InputModel;
  readonly reports: VendorReports;
  readonly resets: Resets<Profile>;
  /** Those of what the whole controller has, which is kept with the first slot. */
  readonly commonResets?: Resets<Profile>;
  /** The newer controllers also tell how full the battery is while it charges. */
  readonly hasRichCharging?: true;
  versions(situation: Situation<Library>): Promise<Versions>;
  /** Which of several firmware packages is the controller's. */
  firmwareType(situation: Situation<Library>, ids: DeviceIds): TypeId;
  /** Adds to the device's record before it is announced. */
  complete?(record: DeviceRecord, situation: Situation<Library>): void;
  /** Tells the player why the controller can't be set up at all. */
  obstacle?(situation: Situation<Library>): Promise<Prompt | undefined>;
  /** Makes changes last beyond the controller's next start. */
  keepChanges?(device: NativeDevice<Library>): Promise<number>;
  startUpdate(wish: UpdateWish<Library>): unknown;
  /** Which of several slots is open; the input may have told its number. Brings a controller back that stands where no page can. */
  findOpenSlot?(device: NativeDevice<Library>, reported?: number): Promise<ProfileSlot>;
  /** Until the result is called. */
  keepAwake?(device: NativeDevice<Library>): () => void;
  readonly abilities?: readonly ((served: Served<Library>) => Ability)[];
  /** Some calls of the library don't name a controller, so only one of the model can be served at a time. */
  readonly isAddressedByModel?: true;
}
