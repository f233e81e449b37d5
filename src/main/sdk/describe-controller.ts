import type { DeviceRecord } from '#common/records/device.ts';
import { deviceModels } from '../devices/catalogue/device-models.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { controllerRegistry } from '../devices/controller-registry.ts';
import { batteryOf } from './battery.ts';
import type { NativeModel, Situation } from './native-model.ts';

/** All that is known of a controller besides its profiles. */
export async function describeController<Library>(
  model: NativeModel<Library>,
  ids: DeviceIds & { path: string },
  situation: Situation<Library>,
): Promise<DeviceRecord> {
  const device = { ...ids, type: model.firmwareType(situation, ids) };
  const { comparedVersion, ...versions } = await model.versions(situation);
  const record = controllerRegistry.initialConfig(device, deviceModels.getConfig(device));
  controllerRegistry.setFwVersion(device, { ...versions, deviceTypeId: ids.deviceTypeId }, comparedVersion);
  record.uniqueId = ids.path;
  Object.assign(record.state, batteryOf(situation.info), { mac: situation.info.mac });
  model.complete?.(record, situation);
  return record;
}
