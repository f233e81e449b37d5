import { ref, shallowRef, watch } from 'vue';
import { useRouter } from 'vue-router';
import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { hasPage } from '#ui/core/tables/pages.ts';
import { forgetInterruption } from '../interrupted-page.ts';
import { pathOfPage } from '../page-path.ts';

export function applyEditionTheme(device: DeviceRecord | undefined): void {
  if (device?.Theme) store.dispatch('setPreviewTheme', device.Theme);
  else store.dispatch('clearPreviewTheme');
}

export function useDeviceOpening() {
  const router = useRouter();
  /** The last device that wasn't opened because its firmware was too old. */
  const outdatedDevice = shallowRef<{ deviceId: string; firmware: FirmwarePackage }>();
  const showsUpdateDialog = ref(false);

  const isOutdatedDeviceConnected = (): boolean =>
    store.getters.getDevices.some(({ deviceId }) => deviceId === outdatedDevice.value?.deviceId);
  watch(isOutdatedDeviceConnected, (isConnected) => {
    if (!isConnected) showsUpdateDialog.value = false;
  });

  /** Opens the page at `path`, or else the device's first page. An outdated device is offered an update instead. */
  async function openDevice(device: DeviceRecord, path?: string): Promise<void> {
    const { deviceId, productType, dfuPackageInfo: firmware } = device;
    forgetInterruption();
    applyEditionTheme(device);
    if (firmware?.mustUpdateFirst) {
      outdatedDevice.value = { deviceId, firmware };
      showsUpdateDialog.value = true;
      return;
    }
    await store.dispatchPromise('setCurrentDeviceId', deviceId);
    // The device may have been unplugged in the meantime.
    if (store.getters.getCurrentDevice?.deviceId !== deviceId) return;
    const firstPage = hasPage(productType, 'overview') ? 'overview' : 'buttonTest';
    await router.push(path ?? pathOfPage(productType, firstPage));
  }

  /** Updates the outdated device. If the program can't do that, opens a manual that tells the player how. */
  function updateDevice(): void {
    const { deviceId, firmware } = outdatedDevice.value!;
    if (firmware.FallbackType === 'OpenManualLink' && firmware.ManualLink)
      rendererIpc.send('OpenLinkRequest', { url: firmware.ManualLink });
    if (firmware.FallbackType === 'Update') rendererIpc.sendCommonReq('reqQuickUpdateWithPrompt', deviceId);
  }

  return { outdatedDevice, showsUpdateDialog, openDevice, updateDevice };
}
