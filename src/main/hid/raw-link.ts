import { findDevice } from '#common/store/devices.ts';
import { sendOff } from '../devices/firmware/send-off.ts';
import type { ControllerLink } from '../drivers/live-driver.ts';
import { appStore } from '../store/app-store.ts';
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
  enterUpdateMode(isManual) {
    const record = findDevice(appStore.state.AppModel, path);
    const ask = (): void => sendNow(path, commands.getQuickUpdateCommand());
    if (record) void sendOff(record, { isManual, ask });
  },
  takeFirmware: (request) => updateOverHid(path, request),
});
