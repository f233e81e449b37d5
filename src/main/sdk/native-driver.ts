import type { ProfileSlot } from '#common/records/profile.ts';
import type { ProfileResetRequest } from '#common/messages.ts';
import type { PlainObject } from '#common/plain-data.ts';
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
import { batteryPolling } from './battery.ts';
import { ChangesReader } from './changes-reader.ts';
import { ConfigSaver } from './config-saver.ts';
import type { ConnectedDevice } from './connections.ts';
import { parseDeviceInfo, type DeviceInfo } from './device-info.ts';
import { SUCCESS } from './library/status.ts';
import type {
  Ability,
  AbilityContext,
  ControllerSnapshot,
  NativeModel,
  ReportedChange,
} from './native-model.ts';
import { RecordStorage, slotsOf, type ChangedSections } from './record-storage.ts';
import { registerController } from './register-controller.ts';
import { retry } from './retry.ts';
import { SlotReader } from './slot-reader.ts';
import type { SharedLibrary } from './stored-records.ts';
import { VendorInterface } from './vendor-interface.ts';

/** What the controller sends as its input: nothing, the pressed controls, or what these are mapped to. */
const inputModes = { off: 0, pressed: 1, mapped: 2 };
// All times are in milliseconds.
/** How long a controller waits for another one of its model before the player gets a message. */
const PROMPT_DELAY = 2000;
const FIRST_REPORT_TIMEOUT = 200;

/** Serves a controller through the native library. `NativeModel` has everything in which the models differ. */
export class NativeDriver<Library extends SharedLibrary> extends LiveDriver {
  readonly #vendorInterface: VendorInterface;
  readonly #detectChange: (report: Uint8Array) => ReportedChange | undefined;
  readonly #changesReader = new ChangesReader((slot, sections) => this.#readChange(slot, sections));
  /** Resolves when `bindDevice` has loaded the controller. */
  readonly #loaded: Promise<void>;
  #finishLoading!: () => void;
  #device?: ConnectedDevice<Library>;
  #storage?: RecordStorage<Library>;
  #slotReader?: SlotReader<Library>;
  #editor?: ProfileEditor;
  #abilities: readonly Ability[] = [];
  #lastInputReport?: Uint8Array;
  /** Ends the wait of `#openInterface` for the first input report. */
  #noteFirstInput = (): void => undefined;
  /** The open slot that the controller has reported while it was still loading. */
  #reportedSlot?: ProfileSlot;
  #inputMode = inputModes.mapped;
  #stopKeepingAwake?: () => void;
  #isEnded = false;
  /** Saves the settings on the controller. Only for models that forget changes unless they are told to save them. */
  readonly #configSaver: ConfigSaver | undefined;

  constructor(
    private readonly model: NativeModel<Library>,
    private readonly ids: DeviceIds & { path: string },
  ) {
    // The interface is in a variable at first, as `super` needs it, but members can only be set after `super`.
    const vendorInterface = new VendorInterface(ids, model.reports);
    super(ids.path, model, {
      vibrate: async (left, right) => {
        const isSent = await vendorInterface.write(model.reports.vibrate(left, right));
        if (!isSent) return false;
        // Undefined means that the result is unknown, as the controller doesn't reply to this command.
        return undefined;
      },
      enterUpdateMode: (isInDialog) => this.#startUpdate(isInDialog),
    });
    this.#vendorInterface = vendorInterface;
    this.#detectChange = model.reports.createChangeDetector();
    if (model.saveConfig)
      this.#configSaver = new ConfigSaver(ids.path, model.name, this.commands, () => this.#saveConfig());
    this.#loaded = new Promise((resolve) => (this.#finishLoading = resolve));
  }

  /** Reads the controller and announces it to the pages. Can be called again after a failure. */
  async bindDevice(device: ConnectedDevice<Library>): Promise<void> {
    this.#device = device;
    if (this.model.canServeOnlyOne && !device.isFirstOfModel()) await this.#waitForOthersOfModel(device);
    // The controller can disconnect during each `await`, which ends the driver.
    if (this.#isEnded) return;
    this.#stopKeepingAwake ??= this.model.keepAwake?.(device);
    await this.#openInterface();
    if (this.#isEnded) return;
    const storage = (this.#storage ??= this.#createStorage(device));
    if (!this.#editor) this.#createEditorAndAbilities(device, storage);
    // `stopLeftovers` sends requests to stop the activities, so the handlers of these requests must exist by now.
    this.stopLeftovers(this.ids);
    const snapshot = await this.#takeSnapshot(device);
    const obstacle = await this.model.findObstacle?.(snapshot);
    if (obstacle) {
      appStore.dispatch('removeLoadingDevice', this.path);
      return deviceEventEmitter.emit('promptMsg', obstacle);
    }
    const deviceRecord = await registerController(this.model, this.ids, snapshot);
    const slotReader = new SlotReader(this.path, storage, slotsOf(this.model));
    // Firmware that must be updated first stores profiles in a form that the program doesn't know.
    const isReadable = !deviceRecord.dfuPackageInfo?.mustUpdateFirst;
    if (isReadable) {
      const openSlot = (await this.model.leaveShiftLayer?.(device, this.#reportedSlot)) ?? 1;
      await slotReader.readOpenSlot(deviceRecord, openSlot);
    }
    if (this.#isEnded) return;
    this.#slotReader = slotReader;
    this.announceLoaded(deviceRecord);
    this.#finishLoading();
    this.#configSaver?.saveUnsaved();
    if (this.#reportedSlot) this.#notifyAbilities({ slot: this.#reportedSlot });
    if (isReadable) void slotReader.readRemainingSlots().then(() => slotReader.readMissing());
  }

  /** Resolves when the controller has received and saved all edits. */
  async finish(): Promise<void> {
    await this.#storage?.settled();
    await this.#configSaver?.saveNow();
  }

  override destroy(isGone: boolean): void {
    this.#isEnded = true;
    // The command to save must be sent before `super.destroy` sends the driver's last command.
    void this.#configSaver?.saveNow();
    super.destroy(isGone);
    this.#stopKeepingAwake?.();
    this.#editor?.end();
    this.#changesReader.end();
    this.#slotReader?.end();
    for (const { end } of this.#abilities) end?.();
  }

  protected override stopInput(): Promise<boolean> {
    return this.#setInputReports(false);
  }

  protected override close(): void {
    this.#vendorInterface.end();
  }

  async #saveConfig(): Promise<boolean> {
    if (!this.#device) return false;
    const status = await this.model.saveConfig!(this.#device);
    return status >= SUCCESS;
  }

  /**
   * Waits until all controllers of the same model that have connected earlier are disconnected. After `PROMPT_DELAY`, a
   * message asks the player to disconnect them.
   */
  async #waitForOthersOfModel(device: ConnectedDevice<Library>): Promise<void> {
    log.info('waits until the other one of its model has left', this.path);
    appStore.dispatch('removeLoadingDevice', this.path);
    // The controller is recognized before the wait: it may have restarted after a firmware update, and that update only
    // ends when the controller is recognized.
    this.#recognize(device).catch((error) => log.warn('not recognized', this.path, error));

    const showMessage = (): void => deviceEventEmitter.emit('promptMsg', 'OnlyOneOfThisModel');
    const timer = setTimeout(showMessage, PROMPT_DELAY);
    await device.untilFirstOfModel();
    clearTimeout(timer);
    deviceEventEmitter.emit('promptEnded', 'OnlyOneOfThisModel');
  }

  /** Tells the rest of the program which controller this is, without reading its profiles. No page shows it. */
  async #recognize(device: ConnectedDevice<Library>): Promise<void> {
    const snapshot = await this.#takeSnapshot(device);
    const deviceRecord = await registerController(this.model, this.ids, snapshot);
    if (!this.#isEnded) deviceEventEmitter.emit('deviceRecognized', deviceRecord);
  }

  /** Returns handlers for the requests that all models have in common. */
  #requestHandlers(editor: ProfileEditor): RequestHandlers {
    return {
      reqSetProfileByProperty: (request) => editor.setSections(request),
      resetProfile: (request) => this.#reset(editor, request),
      // `updateByScript` sends this request while it flashes the controller. No page does.
      recvdata: (report) => this.receiveInput(report, 'only controls'),
      reqSetNotifyType: ({ isTestMode }) => {
        this.#inputMode = isTestMode ? inputModes.pressed : inputModes.mapped;
        const areReportsOn = this.#vendorInterface.isOpen;
        return this.#setInputReports(areReportsOn);
      },
    };
  }

  /**
   * Switches the input reports on or off. After the driver's end, they stay off, as other drivers find their interfaces
   * by watching which ones send reports.
   */
  async #setInputReports(isOn: boolean): Promise<boolean> {
    if (!this.#device) return false;
    const { library, handle } = this.#device;
    const mode = isOn && !this.#isEnded ? this.#inputMode : inputModes.off;
    const setMode = async (): Promise<boolean> => {
      const status = await library.SetGamepadStateReport(handle, mode);
      return status >= SUCCESS;
    };
    return this.commands.send('input', setMode);
  }

  /** Opens the interface for input reports. Waits briefly for the first report: it can have the firmware's version. */
  async #openInterface(): Promise<void> {
    const firstInput = new Promise<void>((resolve) => {
      this.#noteFirstInput = resolve;
    });
    await this.#vendorInterface.open({
      setInputReports: (isOn) => this.#setInputReports(isOn),
      onReport: (report) => this.#handleReport(report),
    });
    // If the interface couldn't be opened, `open` tries again later, and the controller is set up without it.
    if (!this.#vendorInterface.isOpen) return;
    await Promise.race([firstInput, sleep(FIRST_REPORT_TIMEOUT)]);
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
      inputReport: this.#lastInputReport,
    };
  }

  #createStorage(device: ConnectedDevice<Library>): RecordStorage<Library> {
    return new RecordStorage(device, this.model, {
      onSendEnd: () => this.#configSaver?.scheduleSave(),
      onNewValues: (slot, values, isPlayerChange) => this.#showValues(slot, values, isPlayerChange),
    });
  }

  /** Creates what handles the pages' requests from now on: the editor and the abilities. */
  #createEditorAndAbilities(device: ConnectedDevice<Library>, storage: RecordStorage<Library>): void {
    const editor = new ProfileEditor(this.path, storage, {
      ...this.model.resets,
      ...this.model.commonResets,
    });
    this.#editor = editor;
    const context: AbilityContext<Library> = {
      deviceId: this.path,
      device,
      editor,
      commands: this.commands,
      readInfo: () => this.#readInfo(device),
      startUpdate: (isInDialog, file) => this.#startUpdate(isInDialog, file),
    };
    const abilityFactories = [batteryPolling, ...(this.model.abilities ?? [])];
    this.#abilities = abilityFactories.map((createAbility) => createAbility(context));
    this.listen(this.#requestHandlers(editor));
    for (const { requests } of this.#abilities) this.listen(requests);
  }

  /** Takes the input from a report. The report can also show what the player has changed on the controller. */
  #handleReport(report: Uint8Array): void {
    // `#detectChange` can compare each report with the one before, so it must get all of them.
    const change = this.#detectChange(report);
    if (change) {
      if (change.sections) this.#readSoon(change.sections);
      this.#notifyAbilities(change);
    }
    if (!this.model.reports.isInput(report)) return;
    this.#lastInputReport = report;
    this.#noteFirstInput();
    this.receiveInput(report);
  }

  /**
   * Tells the abilities about a change. While the controller is still loading, only notes the opened slot: `bindDevice`
   * passes it on at its end.
   */
  #notifyAbilities(change: ReportedChange): void {
    if (!this.isLoaded) {
      this.#reportedSlot = change.slot ?? this.#reportedSlot;
      return;
    }
    for (const { onReportedChange } of this.#abilities) onReportedChange?.(change);
  }

  /** Reads all profiles again, as the player may have changed them while the controller was silent. */
  protected override reread(): void {
    const { slots } = this.model;
    this.#readSoon(slotsOf(this.model).map((slot) => [slot, Object.keys(slots[slot]!)]));
  }

  #readSoon(changed: ChangedSections): void {
    this.#storage?.markStale(changed);
    this.#changesReader.readSoon(changed);
  }

  /** Reads sections again. If their values are new, the storage calls `#showValues`. */
  async #readChange(slot: ProfileSlot, sectionNames: string[]): Promise<void> {
    // These sections may have changed after they were read for loading, so they are read once more when that has ended.
    await this.#loaded;
    await this.#storage?.read(slot, sectionNames);
  }

  /** Shows new values on the pages. While the slot is still loading, only updates sections that pages already have. */
  #showValues(slot: ProfileSlot, values: PlainObject, isPlayerChange: boolean): void {
    const editor = this.#editor;
    if (!this.isLoaded || !editor?.deviceRecord) return;
    const isSlotLoading = Boolean(editor.deviceRecord.profileLoadingState?.[slot]);
    const shownProfile = editor.profile(slot) ?? {};
    const valuesToShow = Object.entries(values).filter(([name, value]) => {
      const isMissing = value === null;
      return !isMissing && (!isSlotLoading || name in shownProfile);
    });
    if (valuesToShow.length) editor.show(slot, Object.fromEntries(valuesToShow), isPlayerChange);
  }

  /** Settings of the whole controller (`commonResets`) are reset in the first slot, where they are stored. */
  async #reset(editor: ProfileEditor, request: ProfileResetRequest): Promise<OperationResult> {
    const { type, properties, profileIndex } = request;
    // `properties` has values to set in place of the defaults, all of them in the request's own slot.
    if (properties) return editor.reset(request);
    const { resets, commonResets = {} } = this.model;
    // `type` is one name or a list of them. If it's absent or empty, everything is reset.
    const names = type?.length ? [type].flat() : Object.keys({ ...resets, ...commonResets });
    const isCommon = (name: string): boolean => name in commonResets;
    const slotRequests = [
      { type: names.filter((name) => !isCommon(name)), profileIndex },
      { type: names.filter(isCommon), profileIndex: 1 as const },
    ];
    // The editor would take an empty list for a request to reset everything.
    const neededRequests = slotRequests.filter((slotRequest) => slotRequest.type.length > 0);
    const results = await Promise.all(neededRequests.map((slotRequest) => editor.reset(slotRequest)));
    return results.find(({ success }) => !success) ?? { success: true };
  }

  #startUpdate(isInDialog: boolean, file?: string): void {
    const deviceRecord = findDevice(appStore.state.AppModel, this.path);
    if (!deviceRecord || !this.#device) return updateLedger.refuse(this.path, 'UpdateFailed');
    this.model.startUpdate({
      device: this.#device,
      deviceRecord,
      vendorInterface: this.#vendorInterface,
      isInDialog,
      file,
    });
  }
}
