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
import { LiveDriver, type Requests } from '../drivers/live-driver.ts';
import { ProfileEditor } from '../drivers/profile-editor.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { ArrivedDevice } from './arrivals.ts';
import { battery } from './battery.ts';
import { ChangesReader } from './changes-reader.ts';
import { describeController } from './describe-controller.ts';
import { deviceInfoIn, type DeviceInfo } from './device-info.ts';
import { insist } from './insist.ts';
import { SUCCESS } from './library/status.ts';
import { KeptChanges } from './kept-changes.ts';
import type { Ability, NativeModel, News, Situation } from './native-model.ts';
import type { SharedLibrary } from './places.ts';
import { RecordStorage, type ChangedSections } from './record-storage.ts';
import { SlotReader } from './slot-reader.ts';
import { VendorInterface } from './vendor-interface.ts';

/** What the input reports show. */
const reported = { nothing: 0, asPressed: 1, asMapped: 2 };
/** In milliseconds. */
const BEFORE_TELLING = 2000;
const FIRST_REPORT = 200;

/** Reads, edits and follows one controller of the native library. */
export class NativeDriver<Library extends SharedLibrary> extends LiveDriver {
  readonly #interface: VendorInterface;
  readonly #newsIn: (report: Uint8Array) => News | undefined;
  readonly #changes = new ChangesReader((...change) => this.#readChange(...change));
  readonly #loading: Promise<void>;
  #finishLoading!: () => void;
  #device?: ArrivedDevice<Library>;
  #storage?: RecordStorage<Library>;
  #slots?: SlotReader<Library>;
  #editor?: ProfileEditor;
  #abilities: readonly Ability[] = [];
  #report?: Uint8Array;
  #hear = (): void => undefined;
  #openedSlot?: number;
  #shown = reported.asMapped;
  #endHeartbeat?: () => void;
  #isEnded = false;
  /** Only some have to be told to keep them. */
  readonly #kept: KeptChanges | undefined;

  constructor(
    private readonly model: NativeModel<Library>,
    private readonly ids: DeviceIds & { path: string },
  ) {
    const vendorInterface = new VendorInterface(ids, model.reports);
    super(ids.path, model, {
      // Nothing says whether it has arrived.
      vibrate: async (left, right) =>
        (await vendorInterface.write(model.reports.vibrate(left, right))) ? undefined : false,
      enterUpdateMode: (isManual) => this.#startUpdate(isManual),
    });
    this.#interface = vendorInterface;
    this.#newsIn = model.reports.watch();
    const { keepChanges } = model;
    this.#kept =
      keepChanges &&
      new KeptChanges(
        ids.path,
        model.name,
        this.commands,
        async () => !!this.#device && (await keepChanges(this.#device)) >= SUCCESS,
      );
    this.#loading = new Promise((resolve) => (this.#finishLoading = resolve));
  }

  /** Reads the controller and announces it. Rejects when that fails; it can then be called again. */
  async bindDevice(device: ArrivedDevice<Library>): Promise<void> {
    this.#device = device;
    if (this.model.isAddressedByModel && !device.isFirst()) await this.#untilFirst(device);
    if (this.#isEnded) return;
    this.#endHeartbeat ??= this.model.keepAwake?.(device);
    await this.#openInterface();
    if (this.#isEnded) return;
    const storage = (this.#storage ??= this.#serve(device));
    this.greet(this.ids);
    const situation = await this.#findOut(device);
    const obstacle = await this.model.obstacle?.(situation);
    if (obstacle) {
      appStore.dispatch('removeLoadingDevice', this.path);
      return deviceEventEmitter.emit('promptMsg', obstacle);
    }
    const record = await describeController(this.model, this.ids, situation);
    const slots = new SlotReader(this.path, storage, this.model);
    // What such firmware holds is not what the pages know.
    const isReadable = !record.dfuPackageInfo?.mustUpdateFirst;
    if (isReadable)
      await slots.readOpen(record, (await this.model.findOpenSlot?.(device, this.#openedSlot)) ?? 1);
    if (this.#isEnded) return;
    this.#slots = slots;
    this.tellLoaded(record);
    this.#finishLoading();
    this.#kept?.resume();
    if (this.#openedSlot) this.#follow({ slot: this.#openedSlot });
    if (isReadable) void slots.readOthers().then(() => slots.readRest());
  }

  async finish(): Promise<void> {
    await this.#storage?.settled();
    await this.#kept?.end();
  }

  override destroy(isGone: boolean): void {
    this.#isEnded = true;
    void this.#kept?.end();
    super.destroy(isGone);
    this.#endHeartbeat?.();
    this.#editor?.end();
    this.#changes.end();
    this.#slots?.end();
    for (const { end } of this.#abilities) end?.();
  }

  protected override hush(): Promise<boolean> {
    return this.#askForInput(false);
  }

  protected override close(): void {
    this.#interface.end();
  }

  async #untilFirst(device: ArrivedDevice<Library>): Promise<void> {
    log.info('waits until the other one of its model has left', this.path);
    appStore.dispatch('removeLoadingDevice', this.path);
    const tell = (): void => deviceEventEmitter.emit('promptMsg', 'OnlyOneOfThisModel');
    const timer = setTimeout(tell, BEFORE_TELLING);
    // The first one may wait for its firmware until it is known what has become of this one.
    this.#recognize(device).catch((error) => log.warn('not recognized', this.path, error));
    await device.untilFirst();
    clearTimeout(timer);
  }

  async #recognize(device: ArrivedDevice<Library>): Promise<void> {
    const record = await describeController(this.model, this.ids, await this.#findOut(device));
    if (!this.#isEnded) deviceEventEmitter.emit('deviceRecognized', record);
  }

  #requests(editor: ProfileEditor): Requests {
    return {
      reqSetProfileByProperty: (request) => editor.setSections(request),
      resetProfile: (request) => this.#reset(editor, request),
      // Not from its interface, so it tells nothing but the controls.
      recvdata: (report) => this.receiveInput(report, false),
      reqSetNotifyType: ({ isTestMode }) => {
        this.#shown = isTestMode ? reported.asPressed : reported.asMapped;
        return this.#askForInput(this.#interface.isOpen);
      },
    };
  }

  /** Unheard, a controller is to be silent: another one of its model may be looking for its interface. */
  async #askForInput(isWanted: boolean): Promise<boolean> {
    if (!this.#device) return false;
    const { library, handle } = this.#device;
    const mode = isWanted && !this.#isEnded ? this.#shown : reported.nothing;
    return this.commands.tell(
      'input',
      async () => (await library.SetGamepadStateReport(handle, mode)) >= SUCCESS,
    );
  }

  async #openInterface(): Promise<void> {
    const firstReport = new Promise<void>((resolve) => (this.#hear = resolve));
    await this.#interface.open({
      askForInput: (isWanted) => this.#askForInput(isWanted),
      onReport: (report) => this.#receive(report),
    });
    if (this.#interface.isOpen) await Promise.race([firstReport, sleep(FIRST_REPORT)]);
  }

  async #readInfo({ library, handle }: ArrivedDevice<Library>): Promise<DeviceInfo> {
    const record = await insist(() => library.GetDeviceInfo(handle));
    if (!record) throw new SilentController();
    return deviceInfoIn(record, this.model.hasRichCharging);
  }

  async #findOut(device: ArrivedDevice<Library>): Promise<Situation<Library>> {
    return {
      device,
      info: await this.#readInfo(device),
      isWireless: deviceModels.getConfig(this.ids).mode === 'Wireless',
      report: this.#report,
    };
  }

  /** From now on the controller can be told something, and so can end what it did before it was away. */
  #serve(device: ArrivedDevice<Library>): RecordStorage<Library> {
    const storage = new RecordStorage(device, this.model, {
      taken: () => this.#kept?.keepLater(),
      holds: (...news) => this.#show(...news),
    });
    const editor = new ProfileEditor(this.path, storage, {
      ...this.model.resets,
      ...this.model.commonResets,
    });
    this.#editor = editor;
    this.#abilities = [battery, ...(this.model.abilities ?? [])].map((serve) =>
      serve({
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
    const news = this.#newsIn(report);
    if (news?.changed) this.#readLater(news.changed);
    if (news) this.#follow(news);
    if (!this.model.reports.isInput(report)) return;
    this.#report = report;
    this.#hear();
    this.receiveInput(report);
  }

  /** A slot that was opened while the controller was read is followed later. */
  #follow(news: News): void {
    if (!this.isLoaded) {
      this.#openedSlot = news.slot ?? this.#openedSlot;
      return;
    }
    for (const { follow } of this.#abilities) follow?.(news);
  }

  protected override readAnew(): void {
    const { slots } = this.model;
    const all = ([1, 2, 3, 4, 'Shift'] as const).filter((slot) => slots[slot]);
    this.#readLater(all.map((slot) => [slot, Object.keys(slots[slot]!)]));
  }

  #readLater(changed: ChangedSections): void {
    this.#storage?.doubt(changed);
    this.#changes.note(changed);
  }

  async #readChange(slot: ProfileSlot, sections: string[]): Promise<void> {
    // Some of them may have been read before they changed.
    await this.#loading;
    await this.#storage?.read(slot, sections);
  }

  /** While a slot is read, only what the pages have been given of it already. */
  #show(slot: ProfileSlot, held: PlainRecord, isSetThere: boolean): void {
    const { record } = this.#editor ?? {};
    if (!this.isLoaded || !record) return;
    const isRead = !record.profileLoadingState?.[slot];
    const shown = this.#editor!.profile(slot) ?? {};
    const known = Object.entries(held).filter(([name, value]) => value !== null && (isRead || name in shown));
    if (known.length) this.#editor?.show(slot, Object.fromEntries(known), isSetThere);
  }

  async #reset(editor: ProfileEditor, request: ProfileResetRequest): Promise<OperationResult> {
    const { type, properties, profileIndex } = request;
    if (properties) return editor.reset(request);
    const { resets, commonResets = {} } = this.model;
    const names = type?.length ? [type].flat() : Object.keys({ ...resets, ...commonResets });
    const isCommon = (name: string): boolean => name in commonResets;
    const [own, common] = [names.filter((name) => !isCommon(name)), names.filter(isCommon)];
    const results = await Promise.all([
      ...(own.length ? [editor.reset({ type: own, profileIndex })] : []),
      ...(common.length ? [editor.reset({ type: common, profileIndex: 1 })] : []),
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
