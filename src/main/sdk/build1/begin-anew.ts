import { app } from 'electron';
import { modesOf, type DeviceIds } from '../../devices/catalogue/mode-lookup.ts';
import { firmwareUpdates } from '../../devices/firmware/firmware-updates.ts';
import { log } from '../../support/log.ts';

/** So long after its update began, a controller may still come back from it. In milliseconds. */
const AFTER_UPDATE = 60_000;

let updatedAt = -Infinity;

/** A Z8MPro begins to take firmware. */
export const noteUpdate = (): void => void (updatedAt = performance.now());

/**
 * After its update, a Z8MPro may not answer before the library has been loaded anew, and that takes a new start of the
 * program. True for one that is worth it; that is never so twice for the same update.
 */
export function beginAnewFor(ids: DeviceIds): boolean {
  const canBeUpdated = modesOf(ids).some(({ entry }) => entry.Proxy === 'Z8MPro');
  if (!canBeUpdated || performance.now() - updatedAt > AFTER_UPDATE) return false;
  updatedAt = -Infinity;
  log.info('no answer after an update, the program begins anew');
  // The window closes as always, so that all edits arrive before.
  void firmwareUpdates.finish().then(() => {
    app.relaunch();
    app.quit();
  });
  return true;
}
