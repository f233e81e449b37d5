import { servedIdsOf } from '../../devices/catalogue/mode-lookup.ts';
import type { DriverName } from '../../devices/catalogue/types.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { settings } from '../../support/settings.ts';
import { NativeLibrary, type NativeAnswer, type NativeCall } from '../../support/native-library.ts';
import { getStateName, SUCCESS } from './status.ts';

/**
 * Calls the functions of one build of the native library. All calls go through here and carry only plain data, so the
 * library can move into a 32-bit process of its own without changes elsewhere.
 */
export interface Sdk {
  call(call: NativeCall): Promise<NativeAnswer>;
}

interface OpenSdk extends Sdk {
  /** Afterwards, the library reports no events and carries out no calls. */
  release(): void;
}

/** One build of the native library, and the controllers that it serves. */
export interface SdkBuild {
  /** The library's file name, without an extension such as `.dll`. */
  file: string;
  drivers: readonly DriverName[];
  /** USB product ids of the receivers that the library has to look for, besides the controllers themselves. */
  receivers?: readonly number[];
}

export interface SdkListener {
  /** A controller can have several handles, all with the same `deviceId`. */
  deviceChanged(change: { handle: number; deviceId: number; isPresent: boolean }): void;
  firmwareProgress?(progress: number, status: number): void;
}

const CLIENT = 'VelkoraConnect';
/** The record that creates the library's instance: its size and the offsets of its fields. Pointers have 32 bits. */
const attributes = {
  size: 88,
  name: 4,
  vendorIds: 8,
  productIds: 40,
  firmwareProgress: 72,
  deviceChange: 76,
};

/** In bytes. A pointer in a 64-bit program, so there is room for one of 32 bits, too. */
const POINTER_SIZE = 8;

function createAttributes(
  library: NativeLibrary,
  { drivers, receivers }: SdkBuild,
  { deviceChanged, firmwareProgress }: SdkListener,
): Uint8Array {
  const record = new DataView(new ArrayBuffer(attributes.size));
  const put = (at: number, value: number): void => record.setUint32(at, value, true);
  put(0, attributes.size);
  put(attributes.name, library.keepText(CLIENT));
  record.setUint16(attributes.vendorIds, settings.usbVendorId, true);
  servedIdsOf(drivers, receivers).forEach((id, index) =>
    record.setUint16(attributes.productIds + 2 * index, id, true),
  );
  const onChange = library.callback(['void *', 'int32', 'int32', 'void *'], (handle, status, deviceId) => {
    log.debug('[Device Change]', { handle, status, deviceId });
    const isPresent = status !== 0;
    // A disconnected controller has no handle any more.
    if (handle || !isPresent) deviceChanged({ handle, deviceId, isPresent });
  });
  put(attributes.deviceChange, onChange);
  if (firmwareProgress) {
    const onProgress = library.callback(
      ['void *', 'uint32', 'int32', 'void *'],
      (_handle, progress, status) => firmwareProgress(progress, status),
    );
    put(attributes.firmwareProgress, onProgress);
  }
  return new Uint8Array(record.buffer);
}

/**
 * Loads a build of the native library, which from then on reports its controllers to the listener. Rejects if the
 * file is missing or broken, or if the library returns an error.
 */
export async function openSdk(build: SdkBuild, listener: SdkListener): Promise<OpenSdk> {
  const library = await NativeLibrary.open(getDfuPath(build.file));
  const instance = Buffer.alloc(POINTER_SIZE);
  // Has to run in this thread: the library may be notified of controllers through a hidden window, and a window
  // belongs to the thread that opens it.
  const result = library.callHere({
    name: 'TovaniUni_Create',
    types: ['void *', 'void *'],
    values: [createAttributes(library, build, listener), instance],
  });
  if (result !== SUCCESS) throw new Error(`TovaniUni_Create error: ${getStateName(result)}, ${build.file}`);
  log.info('TovaniUni_Create finish', build.file);
  return {
    call: (call) => library.call(call),
    release() {
      const values = [Number(instance.readBigUInt64LE())];
      library.callHere({ name: 'TovaniUni_Release', types: ['void *'], values });
    },
  };
}
