import type { NsisUpdater } from 'electron-updater';
import { log } from '../support/log.ts';
import type { Release } from './find-release.ts';

const SILENCE_TIMEOUT = 60_000;

/** Ends the program, installs the update, and starts the program again. If silent, the installer shows no window. */
type StartInstaller = (isSilent: boolean) => void;

/**
 * Runs a task, and rejects if the release host sends nothing for a minute. The task has to call `restartTimeout`
 * whenever something arrives. It isn't stopped by a timeout.
 */
function withSilenceTimeout<Result>(task: (restartTimeout: () => void) => Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('The release host says nothing')), SILENCE_TIMEOUT);
    const restartTimeout = (): void => void timer.refresh();
    void task(restartTimeout)
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

async function createUpdater(folderAddress: string): Promise<NsisUpdater> {
  // This package is large and rarely needed, so it isn't loaded when the program starts.
  const { NsisUpdater } = await import('electron-updater');
  // Some servers can't answer a request for several parts of a file at a time.
  const updater = new NsisUpdater({
    provider: 'generic',
    url: folderAddress,
    useMultipleRangeRequest: false,
  });
  updater.logger = log;
  // The files that a web installer downloads might have no signature.
  updater.disableWebInstaller = true;
  // The player decides when to install the update.
  updater.autoDownload = false;
  updater.autoInstallOnAppQuit = false;
  return updater;
}

/** Downloads a release. Resolves to a function that installs it, or to undefined if it has been withdrawn. */
export async function downloadInstaller(
  { folder }: Release,
  reportProgress: (percent: number) => void,
): Promise<StartInstaller | undefined> {
  const updater = await createUpdater(folder);
  // `updater` only downloads releases that it has found itself, so it has to search the folder again.
  const update = await withSilenceTimeout(() => updater.checkForUpdates());
  if (!update?.isUpdateAvailable) return undefined;
  for (const { url } of update.updateInfo.files) {
    // Without encryption, an attacker in the network could replace the installer by another program.
    const isEncrypted = new URL(url, folder).protocol === 'https:';
    if (!isEncrypted) throw new Error(`No safe address for an update: ${url}`);
  }
  try {
    await withSilenceTimeout((restartTimeout) => {
      updater.on('download-progress', ({ percent }) => {
        restartTimeout();
        reportProgress(percent);
      });
      // `downloadUpdate` also checks that the file is complete, and who has published it if the installer is signed.
      return updater.downloadUpdate(update.cancellationToken);
    });
  } catch (error) {
    // After a timeout, the download would otherwise go on.
    update.cancellationToken?.cancel();
    throw error;
  }
  const startsProgramAgain = true;
  return (isSilent) => updater.quitAndInstall(isSilent, startsProgramAgain);
}
