import { type Signal, inject, signal } from '@angular/core';
import { SettingService } from '@core/people/setting.service';

/** Whether the business hides exercise videos. They are shown until the setting has loaded. */
export class VideoSetting {
  readonly #settings = inject(SettingService);
  readonly #isHidden = signal(false);
  readonly isHidden: Signal<boolean> = this.#isHidden.asReadonly();

  async load(): Promise<void> {
    try {
      const { hide_watch_exercise_video } = await this.#settings.getSetting(['hide_watch_exercise_video']);
      this.#isHidden.set(hide_watch_exercise_video);
    } catch {
      // The rest of the exercise can still be shown.
    }
  }
}
