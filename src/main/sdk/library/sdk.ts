import { productIdsServedBy } from '../../devices/catalogue/mode-lookup.ts';
import type { DriverName } from '../../devices/catalogue/types.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { makerConstants } from '../../support/maker-constants.ts';
import { NativeLibrary, type NativeResult, type NativeCall } from '../../support/native-library.ts';
import { getStateName, SUCCESS } from './status.ts';

/**
 * Calls the native library. All calls go through this interface and carry only plain data, so the library can move into
 * a 32-bit process of its own without changes elsewhere.
 */
export interface Sdk {
  call(call: NativeCall): Promise<NativeResult>;
}

interface OpenSdk extends Sdk {
  /** Stops the library. Afterwards, it reports no events and carries out no calls. */
  release(): void;
}

export interface SdkBuild {
  /** The name of the library's file, without an extension such as `.dll`. */
  file: string;
  drivers: readonly DriverName[];
  /** USB product ids of receivers that the library has to look for, besides the controllers. */
  receivers?: readonly number[];
}

/** Functions that are called when the library reports something by itself. */
export interface SdkListener {
  /** Called when a controller connects or disconnects. It can have several handles, all with the same `deviceId`. */
  deviceChanged(change: { handle: number; deviceId: number; isPresent: boolean }): void;
  /** Called during a firmware update. The progress is in percent. A status below 0 means that the update has failed. */
  firmwareProgress?(progress: number, status: number): void;
}

const CLIENT_NAME = 'VelkoraConnect';
/** The size of the record that the library needs to start, in bytes. */
const ATTRIBUTES_SIZE = 88;
/**
 * The offsets in the record that the library needs to start. It has room for 16 vendor ids and 16 product ids. Its
 * other members are 32-bit pointers.
 */
const attributeOffsets = {
  name: 4,
  vendorIds: 8,
  productIds: 40,
  firmwareProgress: 72,
  deviceChange: 76,
};

/** In bytes. This is enough for a 64-bit pointer. A 32-bit one leaves the second half as zeros. */
const POINTER_SIZE = 8;

const DISCONNECTED = 0;

/** Returns a pointer for the library to a function that reports connected and disconnected controllers. */
function connectionCallback(library: NativeLibrary, { deviceChanged }: SdkListener): number {
  // The last argument is a pointer that the program could give the library for its own use, but doesn't need.
  return library.callback(['void *', 'int32', 'int32', 'void *'], (handle, status, deviceId) => {
    log.debug('[Device Change]', { handle, status, deviceId });
    const isPresent = status !== DISCONNECTED;
    // A report without a handle only counts if it's about a disconnection.
    if (handle || !isPresent) deviceChanged({ handle, deviceId, isPresent });
  });
}

/** Returns a pointer for the library to the function that reports an update's progress, or 0 if there is none. */
function progressCallback(library: NativeLibrary, { firmwareProgress }: SdkListener): number {
  if (!firmwareProgress) return 0;
  return library.callback(['void *', 'uint32', 'int32', 'void *'], (_handle, progress, status) =>
    firmwareProgress(progress, status),
  );
}

/** The returned record tells the library which controllers to look for, and which functions to call about them. */
function createAttributes(
  library: NativeLibrary,
  { drivers, receivers }: SdkBuild,
  listener: SdkListener,
): Uint8Array {
  const offsets = attributeOffsets;
  const record = new DataView(new ArrayBuffer(ATTRIBUTES_SIZE));
  const isLittleEndian = true;
  const setId = (offset: number, id: number): void => record.setUint16(offset, id, isLittleEndian);
  // The library is a 32-bit one, so its pointers have 4 bytes.
  const setPointer = (offset: number, pointer: number): void =>
    record.setUint32(offset, pointer, isLittleEndian);

  // The record begins with its own size.
  record.setUint32(0, ATTRIBUTES_SIZE, isLittleEndian);
  setPointer(offsets.name, library.keepText(CLIENT_NAME));
  setPointer(offsets.deviceChange, connectionCallback(library, listener));
  setPointer(offsets.firmwareProgress, progressCallback(library, listener));
  setId(offsets.vendorIds, makerConstants.usbVendorId);
  const productIds = productIdsServedBy(drivers, receivers);
  productIds.forEach((id, index) => setId(offsets.productIds + 2 * index, id));
  return new Uint8Array(record.buffer);
}

/** Loads and starts the library. Rejects if its file is missing or broken, or if it returns an error. */
export async function openSdk(build: SdkBuild, listener: SdkListener): Promise<OpenSdk> {
  const library = await NativeLibrary.open(getDfuPath(build.file));
  /** The library writes the pointer to its new instance here. */
  const instance = Buffer.alloc(POINTER_SIZE);
  // The library is started in this thread: it may be notified of controllers through a hidden window, and a window
  // belongs to the thread that opens it.
  const status = library.callSync({
    name: 'TovaniUni_Create',
    types: ['void *', 'void *'],
    values: [createAttributes(library, build, listener), instance],
  });
  if (status !== SUCCESS) throw new Error(`TovaniUni_Create error: ${getStateName(status)}, ${build.file}`);
  log.info('TovaniUni_Create finish', build.file);
  return {
    call: (call) => library.call(call),
    release() {
      const instancePointer = Number(instance.readBigUInt64LE());
      library.callSync({ name: 'TovaniUni_Release', types: ['void *'], values: [instancePointer] });
    },
  };
}
