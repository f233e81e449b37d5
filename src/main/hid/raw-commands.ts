import type { ReportedActivities } from '../drivers/live-driver.ts';
import type { DeviceEventName, DeviceEvents } from '../events/event-channels.ts';
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import type { Protocol } from './protocol/protocol.ts';

/** A command that the controller may obey without a reply. */
export interface RawCommand {
  readonly report: Report;
  /** The activity that the command starts or ends. Many controllers show in their input whether it is going on. */
  readonly activity?: keyof ReportedActivities;
  /** Whether it starts that activity. It must not arrive twice then, as the activity would start again. */
  readonly isStart?: boolean;
  /**
   * The input can stay the same although the command was obeyed. That is so when the calibration of a motion sensor
   * begins, and when any calibration ends.
   */
  readonly canBeInvisible?: boolean;
}

const [START_RECORDING, START_CALIBRATION] = [1, 0];

/** The commands for requests that change no profile, by the names of these requests. */
export const rawCommands = {
  vibrate: ({ left, right }: Pick<DeviceEvents['vibrate'], 'left' | 'right'>) => ({
    report: commands.getVibrationCommand(left, right),
  }),
  reqGetRgbState: () => ({ report: commands.getReadRGBCommand() }),
  reqSetLightStatus: ({ isPlaying, frameIndex }) => ({
    report: commands.getSetLightStatusCommand(isPlaying, frameIndex),
  }),
  reqSetMacroRecordStatus: ({ key, recordState }, protocol) => ({
    report: commands.getSetMacroStatusCommand(protocol, key, recordState),
    activity: 'recording',
    isStart: recordState === START_RECORDING,
  }),
  reqToCalibrate: ({ calType, calPart }) => ({
    report: commands.getCalibrateCommand(calType, calPart),
    activity: 'calibration',
    isStart: calType === START_CALIBRATION,
    canBeInvisible: calType !== START_CALIBRATION || calPart === 'motion',
  }),
  reqSetCalibrationState: ({ state }) => ({ report: commands.getSetCalibrationStateCommand(state) }),
} satisfies {
  readonly [Event in DeviceEventName]?: (request: DeviceEvents[Event], protocol: Protocol) => RawCommand;
};
