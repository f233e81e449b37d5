import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import type { ControllerLink } from '../drivers/live-driver.ts';
import { log } from '../support/log.ts';
import { updateOverHid } from './firmware-update.ts';
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import { hidTransport } from './protocol/hid-transport.ts';

/** Past the queue. */
export function sendNow(path: string, report: Report): void {
  hidTransport.writeImmediately(path, report).catch((error) => log.error('not sent', path, error));
}

export const rawLink = (path: string): ControllerLink => ({
  async vibrate(left, right) {
    await hidTransport.writeImmediately(path, commands.getVibrationCommand(left, right));
    return true;
  },
  enterUpdateMode() {
    firmwareUpdates.expect();
    sendNow(path, commands.getQuickUpdateCommand());
  },
  takeFirmware: (request) => updateOverHid(path, request),
});
