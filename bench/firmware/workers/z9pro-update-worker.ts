import { existsSync } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
import { installFirmware } from './job.ts';

interface WorkerMessage {
  action: string;
  packagePath: string;
  deviceId: string;
}

const ATTRIBUTES_LENGTH = 88;
const INPUT_CALLBACK_AT = 80;

/**
 * Loads the native library and registers a callback for the input, as the real script does. The library then calls this
 * thread.
 */
async function loadLibrary(file: string): Promise<void> {
  const { href } = new URL('../../../windows/node_modules/koffi/index.js', import.meta.url);
  const koffi = (await import(href)) as typeof import('koffi');
  const callbackType = koffi.pointer(koffi.proto('int32', ['void *', 'void *']));
  const attributes = Buffer.alloc(ATTRIBUTES_LENGTH);
  attributes.writeUInt32LE(ATTRIBUTES_LENGTH);
  attributes.writeUInt32LE(Number(koffi.register(() => 0, callbackType)), INPUT_CALLBACK_AT);
  const create = koffi.load(file).func('TovaniUni_Create', 'int32', ['void *', 'void *']);
  create(attributes, new Uint8Array(8));
}

// Only the bench on Windows has library files that can be loaded.
const file = `${(workerData as { dllPath: string }).dllPath}.dll`;
if (process.platform === 'win32' && existsSync(file)) await loadLibrary(file);

parentPort!.on('message', ({ action, packagePath, deviceId }: WorkerMessage) => {
  if (action === 'startDfu') installFirmware('tovaniuniapis_x86_v1.0.16', packagePath, { deviceId });
});
