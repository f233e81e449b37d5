import { parentPort } from 'node:worker_threads';
import { bring } from './job.ts';

interface Order {
  action: string;
  packagePath: string;
  deviceId: string;
}

parentPort!.on('message', ({ action, packagePath, deviceId }: Order) => {
  if (action === 'startDfu') bring('tovaniuniapis_x86_v1.0.16', packagePath, { deviceId });
});
