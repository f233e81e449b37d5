import type { DeviceRecord } from '#common/records/device.ts';
import { convertBCDToVersionStr } from '#common/versions.ts';
import { controllerRegistry } from '../../devices/controller-registry.ts';
import type { HidDevice } from '../../devices/hid-port.ts';
import type { InputModel } from '../../drivers/input/input-model.ts';
import { inputParser } from '../../drivers/input/input-report.ts';
import { LiveDriver } from '../../drivers/live-driver.ts';
import { log } from '../../support/log.ts';
import { hidTransport } from '../protocol/hid-transport.ts';
import { ACKNOWLEDGED } from '../protocol/replies.ts';
import { RawLink } from '../raw-link.ts';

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
    watchedBits: [
      [14, 16],
      [18, 255],
      [19, 255],
    ],
    liveState: (report) => ({
      l3Raw: report[18] === 1,
      r3Raw: report[19] === 1,
      turboOn: (report[14]! & 16) !== 0,
    }),
  },
  colours: { at: 15, zones: ['rgb'] },
};

/** Serves a Z9 Lite. It has input and lights, but stores no profiles. */
export class ProxyZ9Lite extends LiveDriver {
  constructor(path: string) {
    const link = new RawLink(path);
    super(path, { name: 'proxyZ9Lite', input: inputZ9Lite }, link);
    this.listen({
      recvdata: (report) => {
        const isInput = report[0] === 16 && report[1] === 20;
        if (isInput) this.receiveInput(report);
        else if (report[1] === ACKNOWLEDGED) link.queue.receive(report);
      },
    });
  }

  async loadProfile(device: HidDevice): Promise<void> {
    log.debug('proxyZ9Lite.loadProfile: ', this.path);
    await hidTransport.addDevice(device);
    this.noteArrival(device);
    controllerRegistry.setProfile(device, 1, {});
    const fwVersion = convertBCDToVersionStr(device.release);
    controllerRegistry.setFwVersion(device, { fwVersion, dongleVersion: '' });
    this.announceLoaded(controllerRegistry.getControllerByDeviceId(this.path) as DeviceRecord);
  }

  protected override close(): void {
    hidTransport.close(this.path);
  }
}
