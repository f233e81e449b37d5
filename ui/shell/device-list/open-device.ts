import { ref, shallowRef, watch } from 'vue';
import { useRouter } from 'vue-router';
import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { hasPage } from '#ui/core/tables/pages.ts';

/** The window wears the colours of the device's edition. */
export function wearTheme(device: DeviceRecord | undefined): void {
  if (device?.Theme) store.dispatch('setPreviewTheme', device.Theme);
  else store.dispatch('clearPreviewTheme');
}

/** Leads to a device's pages, unless its firmware is too old for them. */
export function deviceOpening() {
  const router = useRouter();
  /** The last device that had to be updated first. */
  const outdated = shallowRef<{ deviceId: string; firmware: FirmwarePackage }>();
  const asksToUpdate = ref(false);
  watch(
    () => store.getters.getDevices.some(({ deviceId }) => deviceId === outdated.value?.deviceId),
    (isConnected) => void (isConnected || (asksToUpdate.value = false)),
  );

  async function open(device: DeviceRecord): Promise<void> {
    const { deviceId, productType, dfuPackageInfo } = device;
    wearTheme(device);
    if (dfuPackageInfo?.mustUpdateFirst) {
      outdated.value = { deviceId, firmware: dfuPackageInfo };
      asksToUpdate.value = true;
      return;
    }
    await store.dispatchPromise('setCurrentDeviceId', deviceId);
    // It can have been unplugged meanwhile.
    if (store.getters.getCurrentDevice?.deviceId !== deviceId) return;
    const page = hasPage(productType, 'overview') ? 'profileInfo' : 'buttonTest';
    await router.push(`/${productType}/${page}`);
  }

  function update(): void {
    const { deviceId, firmware } = outdated.value!;
    if (firmware.FallbackType === 'OpenManualLink' && firmware.ManualLink)
      rendererIpc.send('OpenLinkRequest', { url: firmware.ManualLink });
    if (firmware.FallbackType === 'Update') rendererIpc.sendCommonReq('reqQuickUpdateWithPrompt', deviceId);
  }

  return { outdated, asksToUpdate, open, update };
}
