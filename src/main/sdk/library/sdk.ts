import { servedIdsOf } from '../../devices/catalogue/mode-lookup.ts';
import type { DriverName } from '../../devices/catalogue/types.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { log } from '../../support/log.ts';
import { settings } from '../../support/settings.ts';
import { NativeLibrary, type NativeAnswer, type NativeCall } from '../../support/native-library.ts';
import { getStateName, SUCCESS } from './status.ts';

/**
 * The only way to a build of the controllers' library. Nothing but plain data passes, so the library can move
 * into a 32-bit process of its own without anybody noticing.
 */
export interface Sdk {
  call(call: NativeCall): Promise<NativeAnswer>;
}

interface OpenSdk extends Sdk {
  /** From then on, the library tells of nothing and serves no controller. */
  release(): void;
}

/** One build of the library, and the controllers that it serves. */
export interface SdkBuild {
  /** Without the system's extension. */
  file: string;
  drivers: readonly DriverName[];
  /** Those that the library must be told of, besides the controllers themselves. */
  dongles?: readonly number[];
}

export interface SdkListener {
  /** A controller can have several handles, all with its id. */
  deviceChanged(change: { handle: number; deviceId: number; isPresent: boolean }): void;
  firmwareProgress?(progress: number, status: number): void;
}

const CLIENT = 'VelkoraConnect';
/** The library's own layout, with the pointers of a 32-bit program. */
const attributes = {
  size: 88,
  name: 4,
  vendorIds: 8,
  productIds: 40,
  firmwareProgress: 72,
  deviceChange: 76,
};

/** Bytes of one in a 64-bit program, which is enough for all. */
const POINTER = 8;

function attributesFor(
  library: NativeLibrary,
  { drivers, dongles }: SdkBuild,
  { deviceChanged, firmwareProgress }: SdkListener,
): Uint8Array {
  const record = new DataView(new ArrayBuffer(attributes.size));
  const put = (at: number, value: number): void => record.setUint32(at, value, true);
  put(0, attributes.size);
  put(attributes.name, library.keepText(CLIENT));
  record.setUint16(attributes.vendorIds, settings.usbVendorId, true);
  servedIdsOf(drivers, dongles).forEach((id, index) =>
    record.setUint16(attributes.productIds + 2 * index, id, true),
  );
  const onChange = library.callback(['void *', 'int32', 'int32', 'void *'], (handle, status, deviceId) => {
    log.debug('[Device Change]', { handle, status, deviceId });
    const isPresent = status !== 0;
    // One that has left is known by its id alone.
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

/** Loads a build of the library, which from then on tells of its controllers. Rejects when its file is missing or broken, or when it refuses. */
export async function openSdk(build: SdkBuild, listener: SdkListener): Promise<OpenSdk> {
  const library = await NativeLibrary.open(getDfuPath(build.file));
  const instance = Buffer.alloc(POINTER);
  // It may hear of controllers through a hidden window, which belongs to the thread that opens it.
  const result = library.callHere({
    name: 'TovaniUni_Create',
    types: ['void *', 'void *'],
    values: [attributesFor(library, build, listener), instance],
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
