import { app } from 'electron';
import { findMode, findModes, type DeviceIds } from '../../devices/catalogue/mode-lookup.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { log } from '../../support/log.ts';

/** In milliseconds. An update that started longer ago can't be the reason why a controller is silent. */
const LONGEST_UPDATE = 60_000;

/** When the last update started. Only updates of models that can be silent afterwards count. */
let lastUpdateStart = -Infinity;

export function noteUpdateStart(ids: DeviceIds): void {
  if (findMode(ids)?.entry.CanBeMuteAfterUpdate) lastUpdateStart = performance.now();
}

/**
 * Restarts the program if a recent update can be the reason why a controller is silent: some models only answer again
 * once a new process has loaded the native library. Returns whether it restarts.
 */
export function restartAfterUpdate(ids: DeviceIds): boolean {
  const canBeSilentAfterUpdate = findModes(ids).some(({ entry }) => entry.CanBeMuteAfterUpdate);
  const wasUpdatedRecently = performance.now() - lastUpdateStart <= LONGEST_UPDATE;
  if (!canBeSilentAfterUpdate || !wasUpdatedRecently) return false;
  // Another silent controller must not start the program a second time before this process has ended.
  lastUpdateStart = -Infinity;
  log.info('no answer after an update, the program begins anew');
  // `quit` closes the window in the usual way, so pending edits are still sent.
  void firmwareUpdates.finish().then(() => {
    app.relaunch();
    app.quit();
  });
  return true;
}
