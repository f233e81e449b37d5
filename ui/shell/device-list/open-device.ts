import { ref, shallowRef, watch } from 'vue';
import { useRouter } from 'vue-router';
import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { hasPage } from '#ui/core/tables/pages.ts';
import { interruptedPage } from '../interrupted-page.ts';

/** Shows the window in the theme of the device's edition, if that has one. */
export function applyEditionTheme(device: DeviceRecord | undefined): void {
  if (device?.Theme) store.dispatch('setPreviewTheme', device.Theme);
  else store.dispatch('clearPreviewTheme');
}

/**
 * For the device list: opens the pages of a device, or asks for an update first if its firmware is too old for them.
 */
export function useDeviceOpening() {
  const router = useRouter();
  /** The last device whose firmware was too old. */
  const outdatedDevice = shallowRef<{ deviceId: string; firmware: FirmwarePackage }>();
  const showsUpdateDialog = ref(false);
  watch(
    () => store.getters.getDevices.some(({ deviceId }) => deviceId === outdatedDevice.value?.deviceId),
    (isConnected) => void (isConnected || (showsUpdateDialog.value = false)),
  );

  /** Opens the page with this route, or else the first page of the device. */
  async function openDevice(device: DeviceRecord, path?: string): Promise<void> {
    const { deviceId, productType, dfuPackageInfo } = device;
    interruptedPage.value = undefined;
    applyEditionTheme(device);
    if (dfuPackageInfo?.mustUpdateFirst) {
      outdatedDevice.value = { deviceId, firmware: dfuPackageInfo };
      showsUpdateDialog.value = true;
      return;
    }
    await store.dispatchPromise('setCurrentDeviceId', deviceId);
    // The device can have been unplugged while the main side was answering.
    if (store.getters.getCurrentDevice?.deviceId !== deviceId) return;
    const page = hasPage(productType, 'overview') ? 'profileInfo' : 'buttonTest';
    await router.push(path ?? `/${productType}/${page}`);
  }

  /** Updates the outdated device, or opens a link to the manual if the program can't update it. */
  function updateDevice(): void {
    const { deviceId, firmware } = outdatedDevice.value!;
    if (firmware.FallbackType === 'OpenManualLink' && firmware.ManualLink)
      rendererIpc.send('OpenLinkRequest', { url: firmware.ManualLink });
    if (firmware.FallbackType === 'Update') rendererIpc.sendCommonReq('reqQuickUpdateWithPrompt', deviceId);
  }

  return { outdatedDevice, showsUpdateDialog, openDevice, updateDevice };
}
