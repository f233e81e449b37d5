import { workerData } from 'node:worker_threads';
import { installFirmware } from './job.ts';

const { deviceId, ufwPath } = workerData as Record<'deviceId' | 'ufwPath', string>;
installFirmware('JL_upgradeUtility_x86', ufwPath, { deviceId });
