import { readFile } from 'node:fs/promises';
import type { FirmwarePackage } from '#common/records/device.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { packageFile } from '../../devices/firmware/package-file.ts';
import { refuseUpdate, sendOff } from '../../devices/firmware/send-off.ts';
import { Patience } from '../../support/patience.ts';
import { nativeFirmware, type ArrivedDevice } from '../arrivals.ts';
import type { UpdateWish } from '../native-model.ts';
import type { Library } from './places.ts';

/** The controller, or the dongle that it is behind, comes back as a drive. */
const TAKE_FIRMWARE = [0, 242, 0, 4, 246];

export function becomeDrive({ record, vendorInterface, ...wish }: UpdateWish<Library>): void {
  if (!vendorInterface.isOpen) return refuseUpdate(record.deviceId);
  void sendOff(record, { ...wish, ask: () => vendorInterface.write(TAKE_FIRMWARE) });
}

/** By the library's count, the part of a controller that is updated. */
const PART = 1;
const DURATION = 30;
const LONGEST_SILENCE = 60_000;

/** Without becoming a drive: the library brings the firmware, and tells how it goes on. */
export function updateByLibrary(
  { handle, alone }: ArrivedDevice<Library>,
  firmware: FirmwarePackage & { deviceIds: string[] },
): void {
  void firmwareUpdates.start({ EstimatedDuration: DURATION, ...firmware }, async (tell) => {
    const file = await readFile(await packageFile(firmware));
    await alone(async (library) => {
      let end!: () => void;
      const isOver = new Promise<void>((resolve) => (end = resolve));
      const silence = new Patience(LONGEST_SILENCE, end);
      const follow = (progress: number, status: number): void => {
        silence.renew();
        tell({ ret: Math.min(status, 1), progress });
        if (status < 0 || progress >= 100) end();
      };
      nativeFirmware.on('progress', follow);
      library
        .UpdateFirmware(handle, PART, file, file.length, null, 0)
        .then((status) => status < 0 && follow(0, status), end);
      await isOver;
      silence.end();
      nativeFirmware.off('progress', follow);
    });
  });
}
