import type { DeviceRecord } from '#common/records/device.ts';
import { deviceModels } from '../devices/catalogue/device-models.ts';
import type { DeviceIds } from '../devices/catalogue/mode-lookup.ts';
import { controllerRegistry } from '../devices/controller-registry.ts';
import { batteryStateIn } from './battery.ts';
import type { ControllerSnapshot, NativeModel } from './native-model.ts';

/** Adds the controller to the registry, and returns its `DeviceRecord` for the store, without its profiles. */
export async function registerController<Library>(
  model: NativeModel<Library>,
  ids: DeviceIds & { path: string },
  snapshot: ControllerSnapshot<Library>,
): Promise<DeviceRecord> {
  // The type tells which of the model's firmware packages this controller can get.
  const device = { ...ids, type: model.firmwareType(snapshot, ids) };
  // `comparedVersion` isn't shown. It only tells whether a firmware package is newer than the controller's firmware.
  const { comparedVersion, ...shownVersions } = await model.versions(snapshot);
  const deviceRecord = controllerRegistry.initialConfig(device, deviceModels.getConfig(device));
  // `setFwVersion` sets the versions and firmware package of `deviceRecord`, as the registry holds the same object.
  controllerRegistry.setFwVersion(
    device,
    { ...shownVersions, deviceTypeId: ids.deviceTypeId },
    comparedVersion,
  );
  deviceRecord.uniqueId = ids.path;
  Object.assign(deviceRecord.state, batteryStateIn(snapshot.info), { mac: snapshot.info.mac });
  model.completeRecord?.(deviceRecord, snapshot);
  return deviceRecord;
}
