import type { ProfileSlot } from '#common/records/profile.ts';
import type { ProfileResetRequest } from '#common/messages.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { findDevice } from '#common/store/devices.ts';
import { sleep } from '#common/times.ts';
import { deviceModels } from '../devices/catalogue/device-models.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { updateLedger } from '../devices/firmware/update-ledger.ts';
import { SilentController } from '../devices/live-drivers.ts';
import { LiveDriver, type RequestHandlers } from '../drivers/live-driver.ts';
import { ProfileEditor } from '../drivers/profile-editor.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { battery } from './battery.ts';
import { ChangesReader } from './changes-reader.ts';
import { ConfigSaver } from './config-saver.ts';
import type { ConnectedDevice } from './connections.ts';
import { describeController } from './describe-controller.ts';
import { parseDeviceInfo, type DeviceInfo } from './device-info.ts';
import { SUCCESS } from './library/status.ts';
import type { Ability, ControllerSnapshot, NativeModel, ReportedChange } from './native-model.ts';
import { RecordStorage, type ChangedSections } from './record-storage.ts';
import { retry } from './retry.ts';
import { SlotReader } from './slot-reader.ts';
import type { SharedLibrary } from './stored-records.ts';
import { VendorInterface } from './vendor-interface.ts';

/** What the controller sends as its input: nothing, the pressed controls, or what these are mapped to. */
const inputModes = { off: 0, pressed: 1, mapped: 2 };
// In milliseconds:
/** A controller that waits for another one of its model may soon be served, so the player isn't told at once. */
const PROMPT_DELAY = 2000;
const FIRST_REPORT_TIMEOUT = 200;

/** The driver of one controller of the native library. */
export class NativeDriver<Library extends SharedLibrary> extends LiveDriver {
  readonly #interface: VendorInterface;
  readonly #detectChange: (report: Uint8Array) => ReportedChange | undefined;
  readonly #changes = new ChangesReader((...change) => this.#readChange(...change));
  readonly #loading: Promise<void>;
  #finishLoading!: () => void;
  #device?: ConnectedDevice<Library>;
  #storage?: RecordStorage<Library>;
  #slots?: SlotReader<Library>;
  #editor?: ProfileEditor;
  #abilities: readonly Ability[] = [];
  #lastInput?: Uint8Array;
  #onInput = (): void => undefined;
  /** The slot that the controller has reported while its profiles were still being read. */
  #reportedSlot?: number;
  #inputMode = inputModes.mapped;
  #endHeartbeat?: () => void;
  #isEnded = false;
  /** Only for models that forget changes unless they are told to save them. */
  readonly #configSaver: ConfigSaver | undefined;

  constructor(
    private readonly model: NativeModel<Library>,
    private readonly ids: DeviceIds & { path: string },
  ) {
    const vendorInterface = new VendorInterface(ids, model.reports);
    super(ids.path, model, {
      // The controller doesn't acknowledge this. Undefined leaves open whether the report has arrived.
      vibrate: async (left, right) =>
        (await vendorInterface.write(model.reports.vibrate(left, right))) ? undefined : false,
      enterUpdateMode: (isManual) => this.#startUpdate(isManual),
    });
    this.#interface = vendorInterface;
    this.#detectChange = model.reports.createChangeDetector();
    const { saveConfig } = model;
    this.#configSaver =
      saveConfig &&
      new ConfigSaver(
        ids.path,
        model.name,
        this.commands,
        async () => !!this.#device && (await saveConfig(this.#device)) >= SUCCESS,
      );
    this.#loading = new Promise((resolve) => (this.#finishLoading = resolve));
  }

  /** Reads the controller and announces it to the pages. Can be called again after it has rejected. */
  async bindDevice(device: ConnectedDevice<Library>): Promise<void> {
    this.#device = device;
    if (this.model.canServeOnlyOne && !device.isFirstOfModel()) await this.#waitForOthers(device);
    if (this.#isEnded) return;
    this.#endHeartbeat ??= this.model.startHeartbeat?.(device);
    await this.#openInterface();
    if (this.#isEnded) return;
    const storage = (this.#storage ??= this.#createStorage(device));
    this.noteArrival(this.ids);
    const snapshot = await this.#takeSnapshot(device);
    const obstacle = await this.model.findObstacle?.(snapshot);
    if (obstacle) {
      appStore.dispatch('removeLoadingDevice', this.path);
      return deviceEventEmitter.emit('promptMsg', obstacle);
    }
    const record = await describeController(this.model, this.ids, snapshot);
    const slots = new SlotReader(this.path, storage, this.model);
    // Firmware that must be updated first stores profiles in a form that the program doesn't know.
    const isReadable = !record.dfuPackageInfo?.mustUpdateFirst;
    if (isReadable)
      await slots.readOpen(record, (await this.model.findOpenSlot?.(device, this.#reportedSlot)) ?? 1);
    if (this.#isEnded) return;
    this.#slots = slots;
    this.announceLoaded(record);
    this.#finishLoading();
    this.#configSaver?.saveUnsaved();
    if (this.#reportedSlot) this.#forwardChange({ slot: this.#reportedSlot });
    if (isReadable) void slots.readOthers().then(() => slots.readMissing());
  }

  async finish(): Promise<void> {
    await this.#storage?.settled();
    await this.#configSaver?.saveNow();
  }

  override destroy(isGone: boolean): void {
    this.#isEnded = true;
    void this.#configSaver?.saveNow();
    super.destroy(isGone);
    this.#endHeartbeat?.();
    this.#editor?.end();
    this.#changes.end();
    this.#slots?.end();
    for (const { end } of this.#abilities) end?.();
  }

  protected override stopInput(): Promise<boolean> {
    return this.#setInputReports(false);
  }

  protected override close(): void {
    this.#interface.end();
  }

  /** Resolves once no other controller of the model is served any more. */
  async #waitForOthers(device: ConnectedDevice<Library>): Promise<void> {
    log.info('waits until the other one of its model has left', this.path);
    appStore.dispatch('removeLoadingDevice', this.path);
    const prompt = (): void => deviceEventEmitter.emit('promptMsg', 'OnlyOneOfThisModel');
    const timer = setTimeout(prompt, PROMPT_DELAY);
    // A firmware update of the served controller may have to wait until it's known which controller this is.
    this.#recognize(device).catch((error) => log.warn('not recognized', this.path, error));
    await device.untilFirstOfModel();
    clearTimeout(timer);
    deviceEventEmitter.emit('promptEnded', 'OnlyOneOfThisModel');
  }

  /** Reports which controller this is, without serving it. */
  async #recognize(device: ConnectedDevice<Library>): Promise<void> {
    const record = await describeController(this.model, this.ids, await this.#takeSnapshot(device));
    if (!this.#isEnded) deviceEventEmitter.emit('deviceRecognized', record);
  }

  #requests(editor: ProfileEditor): RequestHandlers {
    return {
      reqSetProfileByProperty: (request) => editor.setSections(request),
      resetProfile: (request) => this.#reset(editor, request),
      // These reports don't come from the vendor interface, and only contain the controls.
      recvdata: (report) => this.receiveInput(report, false),
      reqSetNotifyType: ({ isTestMode }) => {
        this.#inputMode = isTestMode ? inputModes.pressed : inputModes.mapped;
        return this.#setInputReports(this.#interface.isOpen);
      },
    };
  }

  /**
   * Resolves to true once the controller has accepted the command. Reports that nobody receives must be off: another
   * controller of the model may be searching for its vendor interface, which it recognizes by its reports.
   */
  async #setInputReports(isOn: boolean): Promise<boolean> {
    if (!this.#device) return false;
    const { library, handle } = this.#device;
    const mode = isOn && !this.#isEnded ? this.#inputMode : inputModes.off;
    return this.commands.send(
      'input',
      async () => (await library.SetGamepadStateReport(handle, mode)) >= SUCCESS,
    );
  }

  /** Also waits for the first input report, as it can tell more about the controller. */
  async #openInterface(): Promise<void> {
    const firstInput = new Promise<void>((resolve) => (this.#onInput = resolve));
    await this.#interface.open({
      setInputReports: (isOn) => this.#setInputReports(isOn),
      onReport: (report) => this.#receive(report),
    });
    if (this.#interface.isOpen) await Promise.race([firstInput, sleep(FIRST_REPORT_TIMEOUT)]);
  }

  async #readInfo({ library, handle }: ConnectedDevice<Library>): Promise<DeviceInfo> {
    const record = await retry(() => library.GetDeviceInfo(handle));
    if (!record) throw new SilentController();
    return parseDeviceInfo(record, this.model.hasLevelWhileCharging);
  }

  async #takeSnapshot(device: ConnectedDevice<Library>): Promise<ControllerSnapshot<Library>> {
    return {
      device,
      info: await this.#readInfo(device),
      isWireless: deviceModels.getConfig(this.ids).mode === 'Wireless',
      report: this.#lastInput,
    };
  }

  /**
   * Creates the storage with its editor and abilities, and handles their requests from now on. So the controller can
   * be told to end what it began before it was disconnected.
   */
  #createStorage(device: ConnectedDevice<Library>): RecordStorage<Library> {
    const storage = new RecordStorage(device, this.model, {
      onWritten: () => this.#configSaver?.scheduleSave(),
      onNewValues: (...values) => this.#showValues(...values),
    });
    const editor = new ProfileEditor(this.path, storage, {
      ...this.model.resets,
      ...this.model.commonResets,
    });
    this.#editor = editor;
    this.#abilities = [battery, ...(this.model.abilities ?? [])].map((createAbility) =>
      createAbility({
        deviceId: this.path,
        device,
        editor,
        commands: this.commands,
        readInfo: () => this.#readInfo(device),
        startUpdate: (isManual, file) => this.#startUpdate(isManual, file),
      }),
    );
    for (const requests of [this.#requests(editor), ...this.#abilities.map((ability) => ability.requests)])
      this.listen(requests);
    return storage;
  }

  #receive(report: Uint8Array): void {
    const change = this.#detectChange(report);
    if (change?.sections) this.#readSoon(change.sections);
    if (change) this.#forwardChange(change);
    if (!this.model.reports.isInput(report)) return;
    this.#lastInput = report;
    this.#onInput();
    this.receiveInput(report);
  }

  /** While the controller is still loading, only remembers the slot: `bindDevice` forwards it at the end. */
  #forwardChange(change: ReportedChange): void {
    if (!this.isLoaded) {
      this.#reportedSlot = change.slot ?? this.#reportedSlot;
      return;
    }
    for (const { onReportedChange } of this.#abilities) onReportedChange?.(change);
  }

  protected override reread(): void {
    const { slots } = this.model;
    const ownSlots = ([1, 2, 3, 4, 'Shift'] as const).filter((slot) => slots[slot]);
    this.#readSoon(ownSlots.map((slot) => [slot, Object.keys(slots[slot]!)]));
  }

  #readSoon(changed: ChangedSections): void {
    this.#storage?.markStale(changed);
    this.#changes.readSoon(changed);
  }

  async #readChange(slot: ProfileSlot, sections: string[]): Promise<void> {
    // Loading may have read some of the sections before they changed, so they are read once more after it.
    await this.#loading;
    await this.#storage?.read(slot, sections);
  }

  /** Shows new values on the pages. While a slot is still being read, only for sections that the pages already have. */
  #showValues(slot: ProfileSlot, values: PlainRecord, isPlayerChange: boolean): void {
    const { record } = this.#editor ?? {};
    if (!this.isLoaded || !record) return;
    const isSlotRead = !record.profileLoadingState?.[slot];
    const shown = this.#editor!.profile(slot) ?? {};
    const toShow = Object.entries(values).filter(
      ([name, value]) => value !== null && (isSlotRead || name in shown),
    );
    if (toShow.length) this.#editor?.show(slot, Object.fromEntries(toShow), isPlayerChange);
  }

  /** Settings of the whole controller are reset in the first slot, where they are kept. */
  async #reset(editor: ProfileEditor, request: ProfileResetRequest): Promise<OperationResult> {
    const { type, properties, profileIndex } = request;
    if (properties) return editor.reset(request);
    const { resets, commonResets = {} } = this.model;
    const names = type?.length ? [type].flat() : Object.keys({ ...resets, ...commonResets });
    const isCommon = (name: string): boolean => name in commonResets;
    const [slotNames, commonNames] = [names.filter((name) => !isCommon(name)), names.filter(isCommon)];
    const results = await Promise.all([
      ...(slotNames.length ? [editor.reset({ type: slotNames, profileIndex })] : []),
      ...(commonNames.length ? [editor.reset({ type: commonNames, profileIndex: 1 })] : []),
    ]);
    return results.find(({ success }) => !success) ?? { success: true };
  }

  #startUpdate(isManual: boolean, file?: string): void {
    const record = findDevice(appStore.state.AppModel, this.path);
    if (!record || !this.#device) return updateLedger.refuse(this.path, 'UpdateFailed');
    const [device, vendorInterface] = [this.#device, this.#interface];
    this.model.startUpdate({ device, record, vendorInterface, isManual, file });
  }
}
