import { modelFacts, type ModelName } from '#common/models.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import type { Random } from './random.ts';

/** Begins something on a page that isn't an edit, and returns a function that ends it as a player would. */
type Activity = (deviceId: string, model: ModelName, random: Random) => () => void;

const startCalibration: Activity = (deviceId, _, random) => {
  const calPart = random.pick(['triggers_sticks', 'motion'] as const);
  rendererIpc.send('CalibrateRequest', { deviceId, calType: 0, calPart });
  return () => rendererIpc.send('CalibrateRequest', { deviceId, calType: random.pick([1, 2] as const) });
};

const startVibration: Activity = (deviceId, _, random) => {
  const setStrength = (left: number): void =>
    rendererIpc.send('VibrationRequest', { deviceId, left, right: 0, duration: random.pick([100, 60_000]) });
  for (let times = random.below(20); times >= 0; times--) setStrength(1 + random.below(255));
  return () => setStrength(0);
};

const startRecording: Activity = (deviceId, model, random) => {
  const codes = modelFacts[model].recordingCodes;
  const setState = (recordState: number): void =>
    rendererIpc.sendCommonReq('reqSetMacroRecordStatus', deviceId, { key: 'FL1', recordState });
  if (codes) setState(codes.start);
  return () => codes && setState(random.pick([codes.stop, codes.cancel]));
};

const startPreview: Activity = (deviceId, _, random) => {
  const setPlaying = (isPlaying: boolean): void =>
    rendererIpc.send('LightStatusRequest', { deviceId, isPlaying, frameIndex: 1 + random.below(8) });
  setPlaying(false);
  return () => setPlaying(true);
};

export const activities = [startCalibration, startVibration, startRecording, startPreview];
