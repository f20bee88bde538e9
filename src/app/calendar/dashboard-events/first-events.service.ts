import { Injectable } from '@angular/core';
import { type Observable, ReplaySubject } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply } from '@core/data/reply';
import { isExpriedTime, now } from '@core/records/clock';
import { UPCOMING_REQUEST } from '@app/events/upcoming-request';
import { shownTrainers } from './shown-trainers';

/** An older reply is outdated. */
const MAX_AGE = 30_000;

/** Loads the first events of the dashboard while the code of their page is still loading. */
@Injectable({ providedIn: 'root' })
export class FirstEventsService extends BaseDataService {
  readonly #shownTrainers = shownTrainers(AppConstants.TRAINER_FILTER_UPCOMING_KEY);
  #preloaded?: { readonly filterKey: string; readonly at: number; readonly reply: Observable<Reply> };

  preload(): void {
    const trainer_ids = this.#shownTrainers.get();
    const reply = new ReplaySubject<Reply>(1);
    this.hapiGet(UPCOMING_REQUEST, { page: 1, trainer_ids }).subscribe(reply);
    this.#preloaded = { filterKey: this.#filterKeyOf(trainer_ids), at: now(), reply };
  }

  /** Returns the reply if it is for these trainers. It can only be used once. */
  take(page: number, trainerIds: readonly string[]): Observable<Reply> | undefined {
    const preloaded = this.#preloaded;
    this.#preloaded = undefined;
    const isMatch = page === 1 && preloaded?.filterKey === this.#filterKeyOf(trainerIds);
    return isMatch && !isExpriedTime(preloaded.at, MAX_AGE) ? preloaded.reply : undefined;
  }

  /** Includes the token, so that a reply is never used in another session. */
  #filterKeyOf(trainerIds: readonly string[]): string {
    return [this.storage.getToken(), ...trainerIds].join();
  }
}
