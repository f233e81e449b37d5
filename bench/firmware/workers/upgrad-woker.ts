import { workerData } from 'node:worker_threads';
import { bring } from './job.ts';

const { deviceId, ufwPath } = workerData as Record<'deviceId' | 'ufwPath', string>;
bring('JL_upgradeUtility_x86', ufwPath, { deviceId });
