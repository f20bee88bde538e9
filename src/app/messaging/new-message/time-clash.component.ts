/*
 * Looks up whether a session at the given start would clash with the trainer's calendar or roster,
 * and shows the answer as a warning. A change of the start triggers a new look-up. Before sending,
 * the parent calls `hasNewWarning`, which reads again and compares the result with what the user
 * has already seen.
 */
import { Component, effect, inject, input, untracked } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { OneRecord } from '@core/data/one-record';
import { payloadOf } from '@core/data/read-reply';
import { SafePipe } from '@core/pipes/safe.pipe';
import { toDateTime } from '@core/records/days';
import { readWhole } from '@core/records/numbers';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { type Clashes, clashText } from '@app/events/clash-question';
import { EventService } from '@app/events/event.service';
import { rosterWarning } from '@app/events/roster-warning';
import type { MessageRecord } from '../message.service';

/** Warns if the session's time has passed or the trainer isn't available, before the client gets the answer. */
@Component({
  selector: 'app-time-clash',
  imports: [RetryComponent, SafePipe],
  template: `
    @if (start()) {
      <app-retry [lists]="[clash]" />
      @if (clash.isLoaded() && clash.record(); as text) {
        <p class="form-note" role="status" [innerHTML]="text | safe"></p>
      }
    }
  `,
  styles: `
    .form-note {
      color: var(--danger);
    }
  `,
})
export class TimeClashComponent {
  readonly #events = inject(EventService);

  readonly sessionRequest = input.required<MessageRecord>();
  /** "yyyy-MM-dd HH:mm:ss", or "" until chosen. */
  readonly start = input.required<string>();
  protected readonly clash = new OneRecord("trainer's calendar", () => this.#read());

  constructor() {
    effect(() => {
      // Untracked, so that the start alone triggers a look-up. Signals read or written while
      // renewing would otherwise become triggers too.
      if (this.start()) untracked(() => void this.clash.renew());
    });
  }

  /** Looks at the calendar again before the answer is sent. Returns true if that fails or brings up another warning. */
  async hasNewWarning(): Promise<boolean> {
    if (!this.start()) return false;
    // Remembered before loading, as the load replaces the record. If nothing was loaded yet, the
    // user has seen no warning, so whatever comes up counts as new.
    const shown = this.clash.isLoaded() ? this.clash.record() : '';
    await this.clash.load();
    const warning = this.clash.record();
    return this.clash.hasFailed() || (Boolean(warning) && warning !== shown);
  }

  async #read(): Promise<string> {
    const start = this.start();
    // Both are compared as text, which works because the parts run from year to second at fixed
    // widths: "2026-03-12 14:00:00" comes before "2026-03-12 14:05:00".
    if (start < toDateTime()) return 'This time has passed.';
    const { request_trainer_id: trainer_id, request_duration, client_id } = this.sessionRequest();
    // Without a trainer there is no calendar to check.
    if (!trainer_id) return '';
    const [date, time] = start.split(' ');
    const duration_mins = readWhole(request_duration);
    const held = { trainer_id, date, time, duration_mins, clients: [client_id] };
    // Asked in parallel. If either request fails, the whole look-up fails, so half an answer can't
    // pass for a free slot.
    const [double, roster] = await Promise.all([
      lastValueFrom(this.#events.getDoubleEvent(held)),
      lastValueFrom(this.#events.getRosterBlocksInteraction(start, duration_mins, trainer_id)),
    ]);
    // A clash with another event comes first. The roster is mentioned just when there is none.
    return clashText(payloadOf<Clashes>(double)) || rosterWarning(roster, false);
  }
}
