import type { ReportedActivities } from '../drivers/live-driver.ts';
import type { DeviceEventName, DeviceEvents } from '../events/event-channels.ts';
import { rawHidCommandBuilder as reports, type Report } from './protocol/commands.ts';
import type { Protocol } from './protocol/protocol.ts';

/** A command that the controller may obey without a reply. */
export interface RawCommand {
  readonly report: Report;
  /** The activity that the command starts or ends. The input of many controllers shows whether it's running. */
  readonly activity?: keyof ReportedActivities;
  /** True if the command starts the activity. It must not arrive twice then, or the activity would start anew. */
  readonly isStart?: boolean;
  /**
   * True if the command can take effect without a change in the controller's input. This is so when the gyro's
   * calibration begins, and when any calibration ends.
   */
  readonly canLeaveInputUnchanged?: boolean;
}

const START_RECORDING = 1;
const START_CALIBRATION = 0;

/** Commands for requests that change no profile, by the event that carries the request. */
export const rawCommands = {
  vibrate: ({ left, right }: Pick<DeviceEvents['vibrate'], 'left' | 'right'>) => ({
    report: reports.getVibrationCommand(left, right),
  }),
  reqGetRgbState: () => ({ report: reports.getReadRGBCommand() }),
  reqSetLightStatus: ({ isPlaying, frameIndex }) => ({
    report: reports.getSetLightStatusCommand(isPlaying, frameIndex),
  }),
  reqSetMacroRecordStatus: ({ key, recordState }, protocol) => ({
    report: reports.getSetMacroStatusCommand(protocol, key, recordState),
    activity: 'recording',
    isStart: recordState === START_RECORDING,
  }),
  reqToCalibrate: ({ calType, calPart }) => ({
    report: reports.getCalibrateCommand(calType, calPart),
    activity: 'calibration',
    isStart: calType === START_CALIBRATION,
    canLeaveInputUnchanged: calType !== START_CALIBRATION || calPart === 'motion',
  }),
  reqSetCalibrationState: ({ state }) => ({ report: reports.getSetCalibrationStateCommand(state) }),
} satisfies {
  readonly [Event in DeviceEventName]?: (request: DeviceEvents[Event], protocol: Protocol) => RawCommand;
};
