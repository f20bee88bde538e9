import { Injectable } from '@angular/core';
import { Capacitor, type PluginListenerHandle, registerPlugin } from '@capacitor/core';

interface Build {
  readonly version: string;
  readonly url?: string;
  readonly checksum?: string;
  readonly sessionKey?: string;
}

interface UpdaterPlugin {
  notifyAppReady(): Promise<unknown>;
  getLatest(): Promise<Build>;
  download(build: Build): Promise<{ id: string }>;
  set(bundle: { id: string }): Promise<void>;
  addListener(
    event: 'download',
    listener: (state: { percent: number }) => void,
  ): Promise<PluginListenerHandle>;
}

const Updater = registerPlugin<UpdaterPlugin>('CapacitorUpdater');

/** Brings a newer build of the app to the phone without the app store. A browser loads the newest one by itself. */
@Injectable({ providedIn: 'root' })
export class LiveUpdate {
  /** Tells the phone that this build runs. Without that it goes back to the build before. */
  async confirmStart(): Promise<void> {
    if (this.#isThere) await Updater.notifyAppReady();
  }

  async isAvailable(): Promise<boolean> {
    return (await this.#findBuild().catch(() => null)) !== null;
  }

  /** Downloads the newest build, reports from 0 to 100 how far that is, and restarts the app with it. */
  async synchronise(onProgress: (progress: number) => void): Promise<void> {
    const build = await this.#findBuild();
    if (!build) throw new Error('There is no newer build');
    const listener = await Updater.addListener('download', ({ percent }) => onProgress(percent));
    try {
      const { id } = await Updater.download(build);
      await Updater.set({ id });
    } finally {
      await listener.remove();
    }
  }

  /** A build without a checksum could be anybody's, so it doesn't count. */
  async #findBuild(): Promise<Build | null> {
    if (!this.#isThere) return null;
    const { version, url, checksum, sessionKey } = await Updater.getLatest();
    return url && checksum ? { version, url, checksum, sessionKey } : null;
  }

  get #isThere(): boolean {
    return Capacitor.isPluginAvailable('CapacitorUpdater');
  }
}
