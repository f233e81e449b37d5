import type { GoingOn } from '../drivers/live-driver.ts';
import type { DeviceEventName, DeviceEvents } from '../events/event-channels.ts';
import { rawHidCommandBuilder as commands, type Report } from './protocol/commands.ts';
import type { Protocol } from './protocol/protocol.ts';

/** Something that a controller may obey without a word. */
export interface RawCommand {
  readonly report: Report;
  /** It begins or ends what every controller shows with its input, if it shows any such thing. */
  readonly matter?: keyof GoingOn;
  /** That need not show: a motion sensor is measured unseen, and so can a calibration end. */
  readonly isHidden?: boolean;
  /** Arriving twice, it would begin anew. */
  readonly isBegin?: boolean;
}

const [START_RECORDING, START_CALIBRATION] = [1, 0];

/** What controllers are told besides edits, by the requests for it. */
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
    matter: 'recording',
    isBegin: recordState === START_RECORDING,
  }),
  reqToCalibrate: ({ calType, calPart }) => ({
    report: commands.getCalibrateCommand(calType, calPart),
    matter: 'calibration',
    isHidden: calType !== START_CALIBRATION || calPart === 'motion',
    isBegin: calType === START_CALIBRATION,
  }),
  reqSetCalibrationState: ({ state }) => ({ report: commands.getSetCalibrationStateCommand(state) }),
} satisfies {
  readonly [Event in DeviceEventName]?: (request: DeviceEvents[Event], protocol: Protocol) => RawCommand;
};
