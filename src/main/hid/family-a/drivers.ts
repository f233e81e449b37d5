import { convertBCDToVersionStr } from '#common/versions.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { controllerRegistry } from '../../devices/controller-registry.ts';
import type { HidDevice } from '../../devices/hid-port.ts';
import { hidTransport } from '../../devices/hid-transport.ts';
import { retryLater } from '../../devices/hot-plug.ts';
import { deviceEventEmitter } from '../../messages/event-channels.ts';
import { log } from '../../support/log.ts';
import type { RawHidFamily } from '../common/family.ts';
import { InputDriver } from '../common/input-driver.ts';
import { protocols } from '../common/protocol.ts';
import { lightProfileResolverV6, profileResolverV6 } from './images.ts';
import { inputV6, inputZ9Lite } from './input.ts';
import { resetsV6 } from './resets.ts';

export const familyV6: RawHidFamily = {
  name: 'proxyV6',
  protocol: protocols.V6,
  profiles: profileResolverV6,
  lights: lightProfileResolverV6,
  input: inputV6,
  resets: resetsV6,
};

const OPEN_DELAY = 100;

/** Tells its input and keeps no profiles, so it is announced before it is opened. */
export class ProxyZ9Lite extends InputDriver {
  #openTimer?: NodeJS.Timeout;

  constructor(path: string) {
    super(path, { name: 'proxyZ9Lite', input: inputZ9Lite });
    this.listen({ recvdata: (report) => report[0] === 16 && report[1] === 20 && this.receiveInput(report) });
  }

  loadProfile(device: HidDevice): void {
    log.debug('proxyZ9Lite.loadProfile: ', this.path);
    clearTimeout(this.#openTimer);
    this.#openTimer = setTimeout(() => this.#open(device), OPEN_DELAY);
    controllerRegistry.setProfile(device, 1, {});
    const fwVersion = convertBCDToVersionStr(device.release);
    controllerRegistry.setFwVersion(device, { fwVersion, dongleVersion: '' });
    deviceEventEmitter.emit(
      'deviceLoaded',
      controllerRegistry.getControllerByDeviceId(this.path) as DeviceRecord,
    );
    this.isLoaded = true;
  }

  override destroy(): void {
    clearTimeout(this.#openTimer);
    super.destroy();
  }

  #open(device: HidDevice): void {
    hidTransport.addDevice(device).catch((error) => {
      if (this.isDestroyed) return;
      log.error('not opened', this.path, error);
      retryLater(this.path);
    });
  }
}
