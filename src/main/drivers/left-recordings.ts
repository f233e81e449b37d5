import type { DeviceRequestPayloads } from '#common/messages.ts';
import { models, type ModelName } from '#common/models.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { appStore } from '../store/app-store.ts';

type RecordingRequest = DeviceRequestPayloads['reqSetMacroRecordStatus'];

/** Keys whose macros the player began to record, by model: a controller can come back by another way. */
const begun = new Map<string, { deviceId: string; key: string }>();

const codesOf = (model: string) => models[model as ModelName]?.recording;

/** None when it belongs to another one of the model that is there. */
function keyOf({ deviceId, productType }: DeviceRecord): string | undefined {
  const recording = begun.get(productType);
  const isOther =
    recording?.deviceId !== deviceId && findDevice(appStore.state.AppModel, recording?.deviceId);
  return isOther ? undefined : recording?.key;
}

export function noteRecording(device: DeviceRecord, { key, recordState }: RecordingRequest): void {
  const { deviceId, productType } = device;
  if (recordState === codesOf(productType)?.start) begun.set(productType, { deviceId, key });
  else if (keyOf(device)) begun.delete(productType);
}

/** What ends a recording that was left: the controller would take every press for its macro. */
export function endOfRecording(device: DeviceRecord): RecordingRequest | undefined {
  const [key, codes] = [keyOf(device), codesOf(device.productType)];
  return key && codes ? { key, recordState: codes.leave } : undefined;
}
