import { app } from 'electron';
import { findMode, modesOf, type DeviceIds } from '../../devices/catalogue/mode-lookup.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { log } from '../../support/log.ts';

/** So long after its update began, a controller may still come back from it. In milliseconds. */
const AFTER_UPDATE = 60_000;

let updatedAt = -Infinity;

/** A controller begins to take firmware. */
export function noteUpdate(ids: DeviceIds): void {
  if (findMode(ids)?.entry.CanBeMuteAfterUpdate) updatedAt = performance.now();
}

/**
 * After its update, some may not answer before the library has been loaded anew, and that takes a new start of the
 * program. True for one that is worth it; that is never so twice for the same update.
 */
export function beginAnewFor(ids: DeviceIds): boolean {
  const canBeMute = modesOf(ids).some(({ entry }) => entry.CanBeMuteAfterUpdate);
  if (!canBeMute || performance.now() - updatedAt > AFTER_UPDATE) return false;
  updatedAt = -Infinity;
  log.info('no answer after an update, the program begins anew');
  // The window closes as always, so that all edits arrive before.
  void firmwareUpdates.finish().then(() => {
    app.relaunch();
    app.quit();
  });
  return true;
}
