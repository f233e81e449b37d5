import { workerData } from 'node:worker_threads';
import { bring } from './job.ts';

const { udisk, ufwPath } = workerData as Record<'udisk' | 'ufwPath', string>;
bring('jl_firmware_upgrade_x86', ufwPath, { drive: udisk });
