import { findDevice } from '#common/store/devices.ts';
import { restartAsDrive } from '../devices/firmware/restart-as-drive.ts';
import { PendingCommand, type CommandResult } from '../drivers/commands.ts';
import type { ControllerLink, ReportedActivities } from '../drivers/live-driver.ts';
import type { DeviceEvents } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { updateOverHid } from './firmware-update.ts';
import { rawHidCommandBuilder as reports } from './protocol/commands.ts';
import { hidTransport } from './protocol/hid-transport.ts';
import { ReportQueue } from './protocol/report-queue.ts';
import { rawCommands, type RawCommand } from './raw-commands.ts';

/** Sends commands to one controller, as HID reports. */
export class RawLink implements ControllerLink {
  readonly queue = new ReportQueue((report) => hidTransport.writeImmediately(this.path, report));

  constructor(private readonly path: string) {}

  vibrate(left: number, right: number, pending: PendingCommand): Promise<CommandResult> {
    return this.sendCommand(rawCommands.vibrate({ left, right }), pending);
  }

  /**
   * Sends a command. Many controllers don't reply to it. Then `activities`, which the controller's input keeps up to
   * date, can show whether the command has taken effect.
   */
  sendCommand(
    { report, activity, isStart, canLeaveInputUnchanged }: RawCommand,
    pending: PendingCommand,
    activities: ReportedActivities = {},
  ): Promise<CommandResult> {
    const readActivity = (): boolean | undefined => activity && activities[activity];
    const wasRunning = readActivity();
    /** Whether the command has taken effect, or undefined if the input can't tell. The queue calls this repeatedly. */
    const isInEffect = (): CommandResult => {
      const isRunning = readActivity();
      if (isRunning === undefined) return undefined;
      // Such a command can take effect without a change in the input.
      if (canLeaveInputUnchanged && isRunning === wasRunning) return undefined;
      return isRunning === isStart;
    };
    // A refusal doesn't say which command it refuses. A start is exclusive, so that it isn't repeated after the refusal
    // of another command.
    return this.queue.sendCommand(report, pending, { isInEffect, isExclusive: isStart });
  }

  /** Makes the controller restart as a drive. `isInDialog` is true if the player follows the update in a dialog. */
  enterUpdateMode(isInDialog: boolean): void {
    const device = findDevice(appStore.state.AppModel, this.path);
    if (!device) return;
    const sendCommand = (): void => {
      // Nothing ever cancels this command.
      const pending = new PendingCommand();
      this.queue
        .sendCommand(reports.getQuickUpdateCommand(), pending)
        .catch((error) => log.warn('not sent', this.path, error));
    };
    void restartAsDrive(device, { isInDialog, sendCommand });
  }

  flash(request: DeviceEvents['reqDfu']): Promise<void> {
    return updateOverHid(this.path, request);
  }
}
