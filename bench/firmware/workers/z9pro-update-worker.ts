import { existsSync } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
import { bring } from './job.ts';

interface Order {
  action: string;
  packagePath: string;
  deviceId: string;
}

const ATTRIBUTES = 88;
const INPUT_CALLBACK_AT = 80;

/** From then on, the library calls this thread. */
async function useLibrary(file: string): Promise<void> {
  const { href } = new URL('../../../windows/node_modules/koffi/index.js', import.meta.url);
  const koffi = (await import(href)) as typeof import('koffi');
  const listener = koffi.pointer(koffi.proto('int32', ['void *', 'void *']));
  const attributes = Buffer.alloc(ATTRIBUTES);
  attributes.writeUInt32LE(ATTRIBUTES);
  attributes.writeUInt32LE(Number(koffi.register(() => 0, listener)), INPUT_CALLBACK_AT);
  const create = koffi.load(file).func('TovaniUni_Create', 'int32', ['void *', 'void *']);
  create(attributes, new Uint8Array(8));
}

// Only the bench on Windows has one that can be loaded.
const file = `${(workerData as { dllPath: string }).dllPath}.dll`;
if (process.platform === 'win32' && existsSync(file)) await useLibrary(file);

parentPort!.on('message', ({ action, packagePath, deviceId }: Order) => {
  if (action === 'startDfu') bring('tovaniuniapis_x86_v1.0.16', packagePath, { deviceId });
});
