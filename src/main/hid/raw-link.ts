import { findDevice } from '#common/store/devices.ts';
import { restartAsDrive } from '../devices/firmware/restart-as-drive.ts';
import { PendingCommand, type CommandResult } from '../drivers/commands.ts';
import type { ControllerLink, ReportedActivities } from '../drivers/live-driver.ts';
import type { DeviceEvents } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { updateOverHid } from './firmware-update.ts';
import { rawHidCommandBuilder as commands } from './protocol/commands.ts';
import { hidTransport } from './protocol/hid-transport.ts';
import { ReportQueue } from './protocol/report-queue.ts';
import { rawCommands, type RawCommand } from './raw-commands.ts';

/** Sends commands to one raw-HID controller. */
export class RawLink implements ControllerLink {
  readonly queue = new ReportQueue((report) => hidTransport.writeImmediately(this.path, report));

  constructor(private readonly path: string) {}

  vibrate(left: number, right: number, pending: PendingCommand): Promise<CommandResult> {
    return this.sendCommand(rawCommands.vibrate({ left, right }), pending);
  }

  /** `activities` is kept up to date with the controller's input. It shows whether the command has taken effect. */
  sendCommand(
    { report, activity, isStart, canBeInvisible }: RawCommand,
    pending: PendingCommand,
    activities: ReportedActivities = {},
  ): Promise<CommandResult> {
    const wasGoingOn = activity && activities[activity];
    const isInEffect = (): CommandResult => {
      const isGoingOn = activity && activities[activity];
      const saysNothing = canBeInvisible && isGoingOn === wasGoingOn;
      if (isGoingOn === undefined || saysNothing) return undefined;
      return isGoingOn === isStart;
    };
    return this.queue.sendCommand(report, pending, isInEffect, isStart);
  }

  enterUpdateMode(isManual: boolean): void {
    const record = findDevice(appStore.state.AppModel, this.path);
    const sendCommand = (): void =>
      void this.queue
        .sendCommand(commands.getQuickUpdateCommand(), new PendingCommand(), () => undefined)
        .catch((error) => log.warn('not sent', this.path, error));
    if (record) void restartAsDrive(record, { isManual, sendCommand });
  }

  flash(request: DeviceEvents['reqDfu']): Promise<void> {
    return updateOverHid(this.path, request);
  }
}
