import { log } from '../support/log.ts';
import type { Release } from './find-release.ts';

/** The download fails if the release host sends nothing for so long. In milliseconds. */
const SILENCE_TIMEOUT = 60_000;

/** Ends the program, runs the installer and starts the program again. */
type Install = (isSilent: boolean) => void;

/** Runs a task that waits for the release host. Rejects on a timeout, which the task restarts when it receives data. */
function withTimeout<Result>(task: (restartTimeout: () => void) => Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('The release host says nothing')), SILENCE_TIMEOUT);
    void task(() => timer.refresh())
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

/**
 * Downloads the installer, and checks its digest and, if it is signed, its publisher. Resolves to undefined if the
 * release has been withdrawn.
 */
export async function downloadInstaller(
  { folder }: Release,
  reportProgress: (percent: number) => void,
): Promise<Install | undefined> {
  // This package is large and rarely needed, so it is only loaded here.
  const { NsisUpdater } = await import('electron-updater');
  const updater = new NsisUpdater({ provider: 'generic', url: folder, useMultipleRangeRequest: false });
  Object.assign(updater, { logger: log, disableWebInstaller: true });
  updater.autoDownload = updater.autoInstallOnAppQuit = false;
  const update = await withTimeout(() => updater.checkForUpdates());
  if (!update?.isUpdateAvailable) return undefined;
  for (const { url } of update.updateInfo.files)
    if (new URL(url, folder).protocol !== 'https:') throw new Error(`No safe address for an update: ${url}`);
  try {
    await withTimeout((restartTimeout) => {
      updater.on('download-progress', ({ percent }) => {
        restartTimeout();
        reportProgress(percent);
      });
      return updater.downloadUpdate(update.cancellationToken);
    });
  } catch (error) {
    update.cancellationToken?.cancel();
    throw error;
  }
  return (isSilent) => updater.quitAndInstall(isSilent, true);
}
