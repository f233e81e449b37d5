import type { DeviceRecord } from '#common/records/device.ts';
import { convertBCDToVersionStr } from '#common/versions.ts';
import { controllerRegistry } from '../../devices/controller-registry.ts';
import type { HidDevice } from '../../devices/hid-port.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import { inputParser } from '../../drivers/input/input-report.ts';
import { wholeByte } from '../../drivers/input/input-watch.ts';
import { LiveDriver } from '../../drivers/live-driver.ts';
import { log } from '../../support/log.ts';
import { hidTransport } from '../protocol/hid-transport.ts';
import { RECEIPT } from '../protocol/replies.ts';
import { RawLink } from '../raw-link.ts';

/** The first two bytes of every input report. */
const [INPUT_ID, INPUT_CODE] = [16, 20];
/** The bit in byte 14 of an input report that tells whether turbo is on. */
const TURBO_ON = 16;

export const inputZ9Lite: InputModel = {
  controls: inputParser({
    length: 21,
    axes: [
      [7, 6],
      [9, 8],
      [11, 10],
      [13, 12],
    ],
    signedAxes: true,
    hat: { at: 2, clockwise: '198a2645' },
    triggers: [4, 5],
    buttons: {
      Share: [2, 16],
      Options: [2, 32],
      L3: [2, 64],
      R3: [2, 128],
      L1: [3, 1],
      R1: [3, 2],
      Home: [3, 4],
      CRO: [3, 16],
      CIR: [3, 32],
      SQU: [3, 64],
      TRI: [3, 128],
      L2: [4, 255],
      R2: [5, 255],
      M: [14, 1],
      Camera: [14, 2],
      FL1: [14, 4],
      FR1: [14, 8],
      RealB: [20, 1],
    },
  }),
  status: {
    watchedBits: [[14, TURBO_ON], wholeByte(18), wholeByte(19)],
    liveState: (report) => ({
      l3Raw: report[18] === 1,
      r3Raw: report[19] === 1,
      turboOn: (report[14]! & TURBO_ON) !== 0,
    }),
  },
  colours: { at: 15, zones: ['rgb'] },
};

/** Serves a Z9Lite. This model has input and lights, but stores no profiles. */
export class ProxyZ9Lite extends LiveDriver {
  constructor(path: string) {
    const link = new RawLink(path);
    super(path, { name: 'proxyZ9Lite', input: inputZ9Lite }, link);
    this.listen({
      recvdata: (report) => {
        const [id, code] = report;
        if (id === INPUT_ID && code === INPUT_CODE) this.receiveInput(report);
        // Of all replies, the report queue only needs those that tell whether a command was accepted.
        else if (code === RECEIPT) link.queue.receive(report);
      },
    });
  }

  /** Connects the controller and makes the pages show it. This model has no settings to read. */
  async loadProfile(device: HidDevice): Promise<void> {
    log.debug('proxyZ9Lite.loadProfile: ', this.path);
    await hidTransport.addDevice(device);
    this.stopLeftovers(device);
    // The registry only creates the controller's record when it gets a profile.
    const emptyProfile = {};
    controllerRegistry.setProfile(device, 1, emptyProfile);
    const fwVersion = convertBCDToVersionStr(device.release);
    controllerRegistry.setFwVersion(device, { fwVersion, dongleVersion: '' });
    this.announceLoaded(controllerRegistry.getControllerByDeviceId(this.path) as DeviceRecord);
  }

  protected override close(): void {
    hidTransport.close(this.path);
  }
}
