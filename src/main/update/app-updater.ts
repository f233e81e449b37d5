import { app, type WebContents } from 'electron';
import { clamp } from '#common/numbers.ts';
import type { AppUpdateState } from '#common/records/reports.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { notifyPage, notifyWindowPage } from '../page/page-channel.ts';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { downloadInstaller } from './download-installer.ts';
import { findRelease, type Release } from './find-release.ts';
import { installsSilently } from './install-mode.ts';

/** In milliseconds. */
const CHECK_INTERVAL = 8 * 60 * 60 * 1000;

/** Finds, downloads and installs updates of this program. */
class AppUpdater {
  #state: AppUpdateState = {
    status: 'idle',
    currentVersion: appManifest.version,
    latestVersion: '',
    progress: 0,
    downloadUrl: '',
    releaseNotes: '',
  };
  /** The release that can be installed. Undefined if the program is up to date. */
  #release: Release | undefined;
  #runningCheck: Promise<void> | undefined;
  #isDownloading = false;
  #checkTimer: NodeJS.Timeout | undefined;

  /** Starts the regular checks. Call once, when the window has been created. */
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

  async checkForUpdates(): Promise<void> {
    if (this.#isDownloading) log.info('Skipping app update check because an update is downloading');
    else await (this.#runningCheck ??= this.#check().finally(() => (this.#runningCheck = undefined)));
  }

  async downloadAndInstall(): Promise<void> {
    if (!app.isPackaged) {
      log.warn('Skipping app update download because application is not packaged');
      return;
    }
    if (!this.#release) await this.checkForUpdates();
    if (!this.#release || this.#isDownloading) return;
    this.#isDownloading = true;
    try {
      await this.#install(this.#release);
    } catch (error) {
      log.error('Failed to download app update:', error);
      // The next attempt searches again, as this release may have been withdrawn.
      this.#release = undefined;
      this.#updateState({ status: 'error', progress: 0 });
    } finally {
      this.#isDownloading = false;
    }
  }

  async #check(): Promise<void> {
    this.#updateState({ status: 'checking', progress: 0 });
    try {
      const { version, release } = await findRelease();
      this.#showRelease(version, release);
    } catch (error) {
      log.error('Failed to check for app updates:', error);
      this.#updateState({ status: 'error', progress: 0 });
    }
  }

  /** Without a release, the program counts as up to date. */
  #showRelease(latestVersion: string, release?: Release): void {
    this.#release = release;
    const { installer: downloadUrl = '', notes: releaseNotes = '' } = release ?? {};
    const status = release ? 'available' : 'upToDate';
    this.#updateState({ status, latestVersion, progress: 0, downloadUrl, releaseNotes });
  }

  async #install(release: Release): Promise<void> {
    log.info('Preparing app update download from:', release.folder);
    this.#updateState({ status: 'downloading', progress: 0 });
    const install = await downloadInstaller(release, (percent) => {
      const progress = clamp(Math.round(percent), 0, 100);
      if (progress !== this.#state.progress) this.#updateState({ progress });
    });
    const isWithdrawn = !install;
    if (isWithdrawn) return this.#showRelease(appManifest.version);
    this.#updateState({ progress: 100 });
    const isSilent = await installsSilently();
    // The installation ends the program. Running firmware updates must be complete before.
    await firmwareUpdates.finish();
    log.info('App update downloaded, quitting to install:', { isSilent });
    install(isSilent);
  }

  #updateState(changes: Partial<AppUpdateState>): void {
    this.#state = { ...this.#state, ...changes };
    notifyWindowPage('AppUpdateStateNotice', this.#state);
  }
}

export const appUpdater = new AppUpdater();
