import { workerData } from 'node:worker_threads';
import { installFirmware } from './job.ts';

const { udisk, ufwPath } = workerData as Record<'udisk' | 'ufwPath', string>;
installFirmware('jl_firmware_upgrade_x86', ufwPath, { drive: udisk });
