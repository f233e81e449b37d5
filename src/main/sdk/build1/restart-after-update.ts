import { app } from 'electron';
import { findMode, modesOf, type DeviceIds } from '../../devices/catalogue/mode-lookup.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { log } from '../../support/log.ts';

/** A controller can reconnect until so long after its update has begun. In milliseconds. */
const LONGEST_UPDATE = 60_000;

let lastUpdateStart = -Infinity;

export function noteUpdateStart(ids: DeviceIds): void {
  if (findMode(ids)?.entry.CanBeMuteAfterUpdate) lastUpdateStart = performance.now();
}

/**
 * Restarts the program if a controller doesn't answer after its update. Some models only answer again once the native
 * library has been loaded anew, which takes a new process. Returns false without a recent update, or if the program
 * has already restarted for it.
 */
export function restartAfterUpdate(ids: DeviceIds): boolean {
  const canBeMute = modesOf(ids).some(({ entry }) => entry.CanBeMuteAfterUpdate);
  if (!canBeMute || performance.now() - lastUpdateStart > LONGEST_UPDATE) return false;
  lastUpdateStart = -Infinity;
  log.info('no answer after an update, the program begins anew');
  // `quit` closes the window in the usual way, so pending edits are still sent.
  void firmwareUpdates.finish().then(() => {
    app.relaunch();
    app.quit();
  });
  return true;
}
