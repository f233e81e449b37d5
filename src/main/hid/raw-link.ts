import { findDevice } from '#common/store/devices.ts';
import { sendOff } from '../devices/firmware/send-off.ts';
import { Wish, type Answer } from '../drivers/commands.ts';
import type { ControllerLink, GoingOn } from '../drivers/live-driver.ts';
import type { DeviceEvents } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { updateOverHid } from './firmware-update.ts';
import { rawHidCommandBuilder as commands } from './protocol/commands.ts';
import { hidTransport } from './protocol/hid-transport.ts';
import { ReportLine } from './protocol/report-line.ts';
import { rawCommands, type RawCommand } from './raw-commands.ts';

/** The way to one raw-HID controller. */
export class RawLink implements ControllerLink {
  readonly line = new ReportLine((report) => hidTransport.writeImmediately(this.path, report));

  constructor(private readonly path: string) {}

  vibrate(left: number, right: number, wish: Wish): Promise<Answer> {
    return this.tell(rawCommands.vibrate({ left, right }), wish);
  }

  tell(
    { report, matter, isHidden, isBegin }: RawCommand,
    wish: Wish,
    goingOn: GoingOn = {},
  ): Promise<Answer> {
    const before = matter && goingOn[matter];
    const isShown = (): Answer => {
      const isOn = matter && goingOn[matter];
      if (isOn === undefined || (isHidden && isOn === before)) return undefined;
      return isOn === isBegin;
    };
    return this.line.tell(report, wish, isShown, isBegin);
  }

  enterUpdateMode(isManual: boolean): void {
    const record = findDevice(appStore.state.AppModel, this.path);
    const ask = (): void =>
      void this.line
        .tell(commands.getQuickUpdateCommand(), new Wish(), () => undefined)
        .catch((error) => log.warn('not sent', this.path, error));
    if (record) void sendOff(record, { isManual, ask });
  }

  takeFirmware(request: DeviceEvents['reqDfu']): Promise<void> {
    return updateOverHid(this.path, request);
  }
}
