import { existsSync } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
import { installFirmware } from './job.ts';

interface WorkerMessage {
  action: string;
  packagePath: string;
  deviceId: string;
}

/** The length of an instance's attributes, and where they have the callback for input. */
const ATTRIBUTES_LENGTH = 88;
const INPUT_CALLBACK_AT = 80;

/**
 * Creates an instance of the library with a callback, as the real script does. The library goes on calling it, so the
 * program must not end this thread.
 */
async function createInstance(libraryPath: string): Promise<void> {
  const koffiUrl = new URL('../../../windows/node_modules/koffi/index.js', import.meta.url);
  const koffi = (await import(koffiUrl.href)) as typeof import('koffi');
  const callbackType = koffi.pointer(koffi.proto('int32', ['void *', 'void *']));
  const callbackAddress = koffi.register(() => 0, callbackType);
  const attributes = Buffer.alloc(ATTRIBUTES_LENGTH);
  // The attributes begin with their own length.
  attributes.writeUInt32LE(ATTRIBUTES_LENGTH);
  attributes.writeUInt32LE(Number(callbackAddress), INPUT_CALLBACK_AT);
  // The library writes the handle of the instance here. This script doesn't need it.
  const handleBuffer = new Uint8Array(8);
  const create = koffi.load(libraryPath).func('TovaniUni_Create', 'int32', ['void *', 'void *']);
  create(attributes, handleBuffer);
}

// Only the bench on Windows has library files.
const libraryPath = `${(workerData as { dllPath: string }).dllPath}.dll`;
if (process.platform === 'win32' && existsSync(libraryPath)) await createInstance(libraryPath);

parentPort!.on('message', ({ action, packagePath, deviceId }: WorkerMessage) => {
  if (action === 'startDfu') installFirmware('tovaniuniapis_x86_v1.0.16', packagePath, { deviceId });
});
