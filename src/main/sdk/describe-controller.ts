import type { DeviceRecord } from '#common/records/device.ts';
import { deviceModels } from '../devices/catalogue/device-models.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { controllerRegistry } from '../devices/controller-registry.ts';
import { batteryStateIn } from './battery.ts';
import type { ControllerSnapshot, NativeModel } from './native-model.ts';

/** Returns a controller's record for the store, still without its profiles. */
export async function describeController<Library>(
  model: NativeModel<Library>,
  ids: DeviceIds & { path: string },
  snapshot: ControllerSnapshot<Library>,
): Promise<DeviceRecord> {
  const device = { ...ids, type: model.firmwareType(snapshot, ids) };
  const { comparedVersion, ...versions } = await model.versions(snapshot);
  const record = controllerRegistry.initialConfig(device, deviceModels.getConfig(device));
  controllerRegistry.setFwVersion(device, { ...versions, deviceTypeId: ids.deviceTypeId }, comparedVersion);
  record.uniqueId = ids.path;
  Object.assign(record.state, batteryStateIn(snapshot.info), { mac: snapshot.info.mac });
  model.completeRecord?.(record, snapshot);
  return record;
}
