import { app, type WebContents } from 'electron';
import { clamp } from '#common/numbers.ts';
import type { AppUpdateState } from '#common/records/reports.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { notifyPage, notifyWindowPage } from '../page/page-channel.ts';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { downloadInstaller } from './download-installer.ts';
import { findRelease, type Release } from './find-release.ts';
import { canInstallSilently } from './install-mode.ts';

/** How often the program looks for a new version of itself. */
const CHECK_INTERVAL = 8 * 60 * 60 * 1000;

/** Updates this program itself, and shows the page how far the update is. */
class AppUpdater {
  #state: AppUpdateState = {
    status: 'idle',
    currentVersion: appManifest.version,
    latestVersion: '',
    progress: 0,
    downloadUrl: '',
    releaseNotes: '',
  };
  /** The newer release that can be installed. Undefined if there is none. */
  #release: Release | undefined;
  #runningCheck: Promise<void> | undefined;
  #isDownloading = false;
  #checkTimer: NodeJS.Timeout | undefined;

  /** Shows the page the present state. Looks for a new version now and every eight hours, until `stop` is called. */
  start(): void {
    notifyWindowPage('AppUpdateStateNotice', this.#state);
    if (!app.isPackaged) {
      log.info('Skipping automatic app update checks because application is not packaged');
      return;
    }
    this.#checkTimer = setInterval(() => void this.checkForUpdates(), CHECK_INTERVAL);
    void this.checkForUpdates();
  }

  stop(): void {
    clearInterval(this.#checkTimer);
  }

  sendStateTo(page: WebContents): void {
    notifyPage(page, 'AppUpdateStateNotice', this.#state);
  }

  /** Looks for a new version. Resolves when the page shows the result, also if the check has failed. */
  async checkForUpdates(): Promise<void> {
    if (this.#isDownloading) {
      log.info('Skipping app update check because an update is downloading');
      return;
    }
    // If a check is running already, this call waits for its end, and starts no other.
    this.#runningCheck ??= this.#check().finally(() => (this.#runningCheck = undefined));
    await this.#runningCheck;
  }

  /** Installs the newest release, which ends and restarts the program. Does nothing if the program is up to date. */
  async downloadAndInstall(): Promise<void> {
    if (!app.isPackaged) {
      log.warn('Skipping app update download because application is not packaged');
      return;
    }
    if (!this.#release) await this.checkForUpdates();
    // During the check, another call may have begun to download.
    if (!this.#release || this.#isDownloading) return;
    this.#isDownloading = true;
    try {
      await this.#install(this.#release);
    } catch (error) {
      log.error('Failed to download app update:', error);
      // The release may have been withdrawn, so the next attempt looks for a release again.
      this.#release = undefined;
      this.#updateState({ status: 'error', progress: 0 });
    } finally {
      this.#isDownloading = false;
    }
  }

  async #check(): Promise<void> {
    this.#updateState({ status: 'checking', progress: 0 });
    try {
      this.#setRelease(await findRelease());
    } catch (error) {
      log.error('Failed to check for app updates:', error);
      this.#updateState({ status: 'error', progress: 0 });
    }
  }

  /** Notes the release that can be installed, and shows it on the page. Without one, the program is up to date. */
  #setRelease({ version, release }: { version: string; release?: Release }): void {
    this.#release = release;
    const { installer: downloadUrl = '', notes: releaseNotes = '' } = release ?? {};
    const status = release ? 'available' : 'upToDate';
    this.#updateState({ status, latestVersion: version, progress: 0, downloadUrl, releaseNotes });
  }

  async #install(release: Release): Promise<void> {
    log.info('Preparing app update download from:', release.folder);
    this.#updateState({ status: 'downloading', progress: 0 });
    const startInstaller = await downloadInstaller(release, (percent) => {
      const progress = clamp(Math.round(percent), 0, 100);
      if (progress !== this.#state.progress) this.#updateState({ progress });
    });
    const isWithdrawn = !startInstaller;
    if (isWithdrawn) {
      // The page now shows that the program is up to date.
      this.#setRelease({ version: appManifest.version });
      return;
    }
    this.#updateState({ progress: 100 });
    const isSilent = await canInstallSilently();
    // The installation ends the program, which must not interrupt a firmware update.
    await firmwareUpdates.finish();
    log.info('App update downloaded, quitting to install:', { isSilent });
    startInstaller(isSilent);
  }

  #updateState(changes: Partial<AppUpdateState>): void {
    this.#state = { ...this.#state, ...changes };
    notifyWindowPage('AppUpdateStateNotice', this.#state);
  }
}

export const appUpdater = new AppUpdater();
