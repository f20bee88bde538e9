import { Injectable } from '@angular/core';
import { type Observable, ReplaySubject } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { BaseDataService } from '@core/data/base-data.service';
import type { Reply } from '@core/data/reply';
import { isExpriedTime, now } from '@core/records/clock';
import { EventConstants } from '@app/events/event.constants';
import { shownTrainers } from './shown-trainers';

/** An answer that waits longer than this for its page is old news. */
const LONGEST_WAIT = 30_000;

/** The events that somebody sees first. They are asked for while the code of their page still loads. */
@Injectable({ providedIn: 'root' })
export class FirstEventsService extends BaseDataService {
  readonly #shownTrainers = shownTrainers(AppConstants.TRAINER_FILTER_UPCOMING_KEY);
  #asked?: { readonly question: string; readonly at: number; readonly reply: Observable<Reply> };

  askEarly(): void {
    const trainer_ids = this.#shownTrainers.get();
    const reply = new ReplaySubject<Reply>(1);
    this.hapiGet(EventConstants.UPCOMING_REQUEST, { page: 1, trainer_ids }).subscribe(reply);
    this.#asked = { question: this.#questionOf(trainer_ids), at: now(), reply };
  }

  /** The answer, once, when these are the trainers that were asked for. */
  take(page: number, trainerIds: readonly string[]): Observable<Reply> | undefined {
    const asked = this.#asked;
    this.#asked = undefined;
    const isMeant = page === 1 && asked?.question === this.#questionOf(trainerIds);
    return isMeant && !isExpriedTime(asked.at, LONGEST_WAIT) ? asked.reply : undefined;
  }

  /** Nothing of one session is an answer in the next. */
  #questionOf(trainerIds: readonly string[]): string {
    return [this.storage.getToken(), ...trainerIds].join();
  }
}
