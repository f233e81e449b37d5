import type { DeviceRequestPayloads } from '#common/messages.ts';
import { models, type ModelName } from '#common/models.ts';

type RecordingRequest = DeviceRequestPayloads['reqSetMacroRecordStatus'];

/** Keys whose macros the player began to record, by model: a controller can come back by another way. */
const begun = new Map<string, string>();

const codesOf = (model: string) => models[model as ModelName]?.recording;

export function noteRecording(model: string, { key, recordState }: RecordingRequest): void {
  if (recordState === codesOf(model)?.start) begun.set(model, key);
  else begun.delete(model);
}

/** What ends a recording that was left: the controller would take every press for its macro. */
export function endOfRecording(model: string): RecordingRequest | undefined {
  const [key, codes] = [begun.get(model), codesOf(model)];
  return key && codes ? { key, recordState: codes.leave } : undefined;
}
