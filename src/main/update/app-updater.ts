import { app, type WebContents } from 'electron';
import { clamp } from '#common/numbers.ts';
import type { AppUpdateState } from '#common/records/reports.ts';
import { firmwareUpdates } from '../devices/firmware/firmware-updates.ts';
import { notify, tellPage } from '../page/page-channel.ts';
import { log } from '../support/log.ts';
import { appManifest } from '../support/manifest.ts';
import { downloadInstaller } from './download-installer.ts';
import { findRelease, type Release } from './find-release.ts';
import { installsSilently } from './install-mode.ts';

const CHECK_PERIOD = 8 * 60 * 60 * 1000;

/** Keeps the program itself up to date. */
class AppUpdater {
  #state: AppUpdateState = {
    status: 'idle',
    currentVersion: appManifest.version,
    latestVersion: '',
    progress: 0,
    downloadUrl: '',
    releaseNotes: '',
  };
  /** The one that can be installed. */
  #release: Release | undefined;
  #checking: Promise<void> | undefined;
  #isDownloading = false;
  #checkTimer: NodeJS.Timeout | undefined;

  /** Call once, when the window is there. */
  start(): void {
    tellPage('AppUpdateStateNotice', this.#state);
    if (!app.isPackaged) {
      log.info('Skipping automatic app update checks because application is not packaged');
      return;
    }
    this.#checkTimer = setInterval(() => void this.checkForUpdates(), CHECK_PERIOD);
    void this.checkForUpdates();
  }

  stop(): void {
    clearInterval(this.#checkTimer);
  }

  sendStateTo(page: WebContents): void {
    notify(page, 'AppUpdateStateNotice', this.#state);
  }

  async checkForUpdates(): Promise<void> {
    if (this.#isDownloading) log.info('Skipping app update check because an update is downloading');
    else await (this.#checking ??= this.#check().finally(() => (this.#checking = undefined)));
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
      // The next try looks for it again: it may have been taken back.
      this.#release = undefined;
      this.#change({ status: 'error', progress: 0 });
    } finally {
      this.#isDownloading = false;
    }
  }

  async #check(): Promise<void> {
    this.#change({ status: 'checking', progress: 0 });
    try {
      const { version, release } = await findRelease();
      this.#offer(version, release);
    } catch (error) {
      log.error('Failed to check for app updates:', error);
      this.#change({ status: 'error', progress: 0 });
    }
  }

  #offer(latestVersion: string, release?: Release): void {
    this.#release = release;
    const { installer: downloadUrl = '', notes: releaseNotes = '' } = release ?? {};
    const status = release ? 'available' : 'upToDate';
    this.#change({ status, latestVersion, progress: 0, downloadUrl, releaseNotes });
  }

  async #install(release: Release): Promise<void> {
    log.info('Preparing app update download from:', release.folder);
    this.#change({ status: 'downloading', progress: 0 });
    const install = await downloadInstaller(release, (percent) => {
      const progress = clamp(Math.round(percent), 0, 100);
      if (progress !== this.#state.progress) this.#change({ progress });
    });
    if (!install) return this.#offer(appManifest.version);
    this.#change({ progress: 100 });
    const isSilent = await installsSilently();
    // A controller must not lose its update half-way.
    await firmwareUpdates.finish();
    log.info('App update downloaded, quitting to install:', { isSilent });
    install(isSilent);
  }

  #change(changes: Partial<AppUpdateState>): void {
    this.#state = { ...this.#state, ...changes };
    tellPage('AppUpdateStateNotice', this.#state);
  }
}

export const appUpdater = new AppUpdater();
