import { models, type ModelName } from '#common/models.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import type { Random } from './random.ts';

/** Something that a player begins on a page, besides edits. It gives how that ends there. */
type Undertaking = (deviceId: string, model: ModelName, random: Random) => () => void;

const calibrate: Undertaking = (deviceId, _, random) => {
  const calPart = random.of(['triggers_sticks', 'motion'] as const);
  rendererIpc.send('CalibrateRequest', { deviceId, calType: 0, calPart });
  return () => rendererIpc.send('CalibrateRequest', { deviceId, calType: random.of([1, 2] as const) });
};

const vibrate: Undertaking = (deviceId, _, random) => {
  const tell = (left: number): void =>
    rendererIpc.send('VibrationRequest', { deviceId, left, right: 0, duration: random.of([100, 60_000]) });
  for (let times = random.below(20); times >= 0; times--) tell(1 + random.below(255));
  return () => tell(0);
};

const record: Undertaking = (deviceId, model, random) => {
  const codes = models[model].recording;
  const tell = (recordState: number): void =>
    rendererIpc.sendCommonReq('reqSetMacroRecordStatus', deviceId, { key: 'FL1', recordState });
  if (codes) tell(codes.start);
  return () => codes && tell(random.of([codes.stop, codes.leave]));
};

const preview: Undertaking = (deviceId, _, random) => {
  const tell = (isPlaying: boolean): void =>
    rendererIpc.send('LightStatusRequest', { deviceId, isPlaying, frameIndex: 1 + random.below(8) });
  tell(false);
  return () => tell(true);
};

export const undertakings = [calibrate, vibrate, record, preview];
