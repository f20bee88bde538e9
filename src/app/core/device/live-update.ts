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

/** Updates the phone app without the app store. Browsers load the latest version by themselves. */
@Injectable({ providedIn: 'root' })
export class LiveUpdate {
  /** Confirms that this version works. Otherwise the phone returns to the previous one. */
  async confirmStart(): Promise<void> {
    if (this.#hasPlugin) await Updater.notifyAppReady();
  }

  async hasUpdate(): Promise<boolean> {
    return (await this.#findBuild().catch(() => null)) !== null;
  }

  /** Downloads the latest version, reports the progress from 0 to 100, and restarts the app. */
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

  /** Ignores versions without a checksum, as they could come from anybody. */
  async #findBuild(): Promise<Build | null> {
    if (!this.#hasPlugin) return null;
    const { version, url, checksum, sessionKey } = await Updater.getLatest();
    return url && checksum ? { version, url, checksum, sessionKey } : null;
  }

  get #hasPlugin(): boolean {
    return Capacitor.isPluginAvailable('CapacitorUpdater');
  }
}
