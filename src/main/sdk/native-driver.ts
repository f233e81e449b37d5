import { isDeepStrictEqual } from 'node:util';
import type { PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice, type Slot } from '#common/store/devices.ts';
import { sleep } from '#common/times.ts';
import { deviceModels } from '../devices/catalogue/device-models.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { controllerRegistry } from '../devices/controller-registry.ts';
import { LiveDriver, type Requests } from '../drivers/live-driver.ts';
import { ProfileEditor } from '../drivers/profile-editor.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { NativeDevice } from './arrivals.ts';
import { deviceInfoIn } from './device-info.ts';
import { insist } from './insist.ts';
import type { Ability, NativeModel, Served, Situation } from './native-model.ts';
import type { SharedLibrary } from './places.ts';
import { RecordStorage } from './record-storage.ts';
import { VendorInterface } from './vendor-interface.ts';

/** What the input reports show. */
const reported = { nothing: 0, asPressed: 1, asMapped: 2 };
/** In milliseconds. What a player turns on the controller changes many times. */
const FIRST_REPORT = 200;
const BEFORE_READING = 300;
const BEFORE_KEEPING = 500;
const RECORDING_PACE = 500;

/** The drivers of models that the library can't tell apart. */
const served = new Map<unknown, unknown>();

/** Reads, edits and follows one controller of the native library. */
export class NativeDriver<Library extends SharedLibrary> extends LiveDriver {
  readonly #interface: VendorInterface;
  readonly #changedSections: (report: Uint8Array) => readonly string[];
  /** Sections that the player has changed on the controller. */
  readonly #changed = new Set<string>();
  #device!: NativeDevice<Library>;
  #storage!: RecordStorage<Library>;
  #editor!: ProfileEditor;
  #report?: Uint8Array;
  #hear = (): void => undefined;
  #abilities: readonly Ability[] = [];
  #isEnded = false;
  #isRecording = false;
  #readTimer?: NodeJS.Timeout;
  #keepTimer?: NodeJS.Timeout;
  #recordingTimer?: NodeJS.Timeout;

  constructor(
    private readonly model: NativeModel<Library>,
    private readonly ids: DeviceIds & { path: string },
  ) {
    const vendorInterface = new VendorInterface(ids, model.reports);
    super(ids.path, model, {
      vibrate: (left, right) => vendorInterface.write(model.reports.vibrate(left, right)),
      enterUpdateMode: (isManual) => this.#startUpdate(isManual),
    });
    this.#interface = vendorInterface;
    this.#changedSections = model.reports.watchChanges();
  }

  /** Reads the controller and announces it. Rejects when that fails; it can then be called again. */
  async bindDevice(device: NativeDevice<Library>): Promise<void> {
    const { library, handle } = device;
    this.#device = device;
    const report = (mode: number): Promise<number> => library.SetGamepadStateReport(handle, mode);
    await report(reported.asMapped);
    const firstReport = new Promise<void>((resolve) => (this.#hear = resolve));
    await this.#interface.open({
      askForInput: (isWanted) => report(isWanted ? reported.asMapped : reported.nothing),
      onReport: (bytes) => this.#receive(bytes),
    });
    if (this.#interface.isOpen) await Promise.race([firstReport, sleep(FIRST_REPORT)]);
    if (this.model.isAddressedByModel && (served.get(this.model) ?? this) !== this)
      throw new Error('The library can only set up one of them at a time');
    served.set(this.model, this);
    this.#storage = new RecordStorage(device, this.model, {
      taken: () => this.#keepLater(),
      refused: (slot, held) => this.#show(slot, held),
    });
    await this.#load();
  }

  override destroy(): void {
    this.#isEnded = true;
    super.destroy();
    for (const timer of [this.#readTimer, this.#recordingTimer]) clearTimeout(timer);
    if (this.#keepTimer) this.#keep();
    for (const { end } of this.#abilities) end?.();
    if (served.get(this.model) === this) served.delete(this.model);
    this.#interface.end();
    void this.#device?.library.SetGamepadStateReport(this.#device.handle, reported.nothing);
  }

  get #served(): Served<Library> {
    return {
      ...{ deviceId: this.path, device: this.#device },
      record: () => this.#editor.record,
      startUpdate: (isManual, file) => this.#startUpdate(isManual, file),
    };
  }

  get #requests(): Requests {
    const { library, handle } = this.#device;
    return {
      reqSetProfileByProperty: (request) => this.#editor.setSections(request),
      resetProfile: ({ type }) => this.#editor.reset(type),
      reqSetNotifyType: ({ isTestMode }) =>
        library.SetGamepadStateReport(handle, isTestMode ? reported.asPressed : reported.asMapped),
      reqSetMacroRecordStatus: async ({ key, recordState }) => {
        await this.model.recording?.set(this.#device, key, recordState);
        await this.#followRecording();
      },
    };
  }

  async #load(): Promise<void> {
    const { library, handle } = this.#device;
    const record = await insist(() => library.GetDeviceInfo(handle));
    if (!record) throw new Error('The controller does not say what it is');
    const situation = {
      device: this.#device,
      info: deviceInfoIn(record, this.model.hasRichCharging),
      isWireless: deviceModels.getConfig(this.ids).mode === 'Wireless',
      report: this.#report,
    };
    const obstacle = await this.model.obstacle?.(situation);
    if (obstacle) {
      appStore.dispatch('removeLoadingDevice', this.path);
      return deviceEventEmitter.emit('promptMsg', obstacle);
    }
    const device = await this.#describe(situation);
    // What such firmware holds is not what the pages know.
    if (!device.dfuPackageInfo?.mustUpdateFirst) device.profile1 = await this.#storage.read(1);
    if (!this.#isEnded) this.#announce(device);
  }

  async #describe(situation: Situation<Library>): Promise<DeviceRecord> {
    const { info } = situation;
    const device = { ...this.ids, type: this.model.firmwareType(situation) };
    const versions = await this.model.versions(situation);
    const record = controllerRegistry.initialConfig(device, deviceModels.getConfig(device));
    controllerRegistry.setFwVersion(device, { ...versions, deviceTypeId: this.ids.deviceTypeId });
    Object.assign(record.state, { chargeState: Number(info.isCharging), batteryLevel: info.battery });
    this.model.complete?.(record, situation);
    return record;
  }

  #announce(record: DeviceRecord): void {
    this.#editor = new ProfileEditor(this.path, this.#storage, this.model.resets);
    this.listen(this.#requests);
    this.#abilities = (this.model.abilities ?? []).map((serve) => serve(this.#served));
    for (const { requests } of this.#abilities) this.listen(requests);
    deviceEventEmitter.emit('deviceLoaded', record);
    this.isLoaded = true;
  }

  #receive(report: Uint8Array): void {
    const changed = this.#changedSections(report);
    if (changed.length) this.#readLater(changed);
    if (!this.model.reports.isInput(report)) return;
    this.#report = report;
    this.#hear();
    if (!this.#isRecording) this.receiveInput(report);
  }

  #readLater(names: readonly string[]): void {
    for (const name of names) this.#changed.add(name);
    clearTimeout(this.#readTimer);
    this.#readTimer = setTimeout(() => void this.#readChanged(), BEFORE_READING);
  }

  async #readChanged(): Promise<void> {
    // Some sections may have been read before they changed.
    if (!this.isLoaded) return this.#readLater([]);
    const names = [...this.#changed];
    this.#changed.clear();
    try {
      const held = await this.#storage.read(1, names);
      if (!this.#isEnded) this.#show(1, held);
      if (names.includes('KeyProfiles')) await this.#followRecording();
    } catch (error) {
      log.error('change on the controller not read', this.path, error);
      if (!this.#isEnded) this.#readLater(names);
    }
  }

  /** Tells the pages what the controller holds, unless they show it already. */
  #show(slot: Slot, held: PlainRecord): void {
    const shown = this.#editor.profile(slot) ?? {};
    if (Object.keys(held).every((name) => isDeepStrictEqual(shown[name], held[name]))) return;
    const deviceId = this.path;
    appStore.dispatch('updateProfileProperties', { deviceId, profileIndex: slot, payload: held });
    deviceEventEmitter.emit('onProfileRefresh', { deviceId, profileNum: slot, profile: held });
  }

  #startUpdate(isManual: boolean, file?: string): void {
    const record = findDevice(appStore.state.AppModel, this.path);
    if (!record) return;
    const vendorInterface = this.#interface;
    this.model.startUpdate({ device: this.#device, record, vendorInterface, isManual, file });
  }

  /** Its end is not always told. */
  async #followRecording(): Promise<void> {
    clearTimeout(this.#recordingTimer);
    const recordKey = await this.model.recording?.current?.(this.#device);
    if (recordKey === undefined || this.#isEnded) return;
    this.#isRecording = recordKey !== '';
    const state = { macroRecordState: this.#isRecording, recordKey };
    appStore.dispatch('updateDeviceProperties', { deviceId: this.path, state });
    if (this.#isRecording)
      this.#recordingTimer = setTimeout(() => void this.#followRecording(), RECORDING_PACE);
  }

  #keepLater(): void {
    clearTimeout(this.#keepTimer);
    if (this.model.keepChanges) this.#keepTimer = setTimeout(() => this.#keep(), BEFORE_KEEPING);
  }

  #keep(): void {
    clearTimeout(this.#keepTimer);
    this.#keepTimer = undefined;
    void this.model.keepChanges?.(this.#device);
  }
}
