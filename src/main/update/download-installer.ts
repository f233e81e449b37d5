import { log } from '../support/log.ts';
import type { Release } from './find-release.ts';

/** In milliseconds. A host that sends nothing for so long has gone. */
const LONGEST_SILENCE = 60_000;

/** Ends the program, runs the installer and starts the program again. */
type Install = (isSilent: boolean) => void;

function unlessSilent<Result>(work: (heard: () => void) => Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('The release host says nothing')), LONGEST_SILENCE);
    void work(() => timer.refresh())
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

/**
 * Gets the installer and checks it against its digest and, where it is signed, its publisher. Nothing when the
 * release has been withdrawn.
 */
export async function downloadInstaller(
  { folder }: Release,
  tell: (percent: number) => void,
): Promise<Install | undefined> {
  // Much code, and hardly ever needed.
  const { NsisUpdater } = await import('electron-updater');
  const updater = new NsisUpdater({ provider: 'generic', url: folder, useMultipleRangeRequest: false });
  Object.assign(updater, { logger: log, disableWebInstaller: true });
  updater.autoDownload = updater.autoInstallOnAppQuit = false;
  const found = await unlessSilent(() => updater.checkForUpdates());
  if (!found?.isUpdateAvailable) return undefined;
  for (const { url } of found.updateInfo.files)
    if (new URL(url, folder).protocol !== 'https:') throw new Error(`No safe address for an update: ${url}`);
  try {
    await unlessSilent((heard) => {
      updater.on('download-progress', ({ percent }) => {
        heard();
        tell(percent);
      });
      return updater.downloadUpdate(found.cancellationToken);
    });
  } catch (error) {
    found.cancellationToken?.cancel();
    throw error;
  }
  return (isSilent) => updater.quitAndInstall(isSilent, true);
}
