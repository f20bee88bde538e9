/*
 * Loads a client's communication preferences into a table and saves the changes, unless a signed
 * form locks them. `read` fetches the preferences and the signed state together and sets
 * `disablePref`, which disables the table, makes the frame display-only and shows the note. The
 * table edits `record` directly through its two-way binding, and `write` hands the result to
 * `storeChanges`.
 */
import { Component, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { nonEmptyRecord } from '@core/data/read-reply';
import { RecordPage } from '@core/page/record-page';
import { ClientAnswersService } from '@core/people/client-questions/client-answers.service';
import {
  type CommunicationPreferences,
  readPreferences,
} from '@core/people/client-questions/communication-preferences';
import { PreferenceTableComponent } from '@core/people/client-questions/preference-table.component';
import { ClientService } from '@core/people/client.service';
import { StateService } from '@core/state/state.service';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { ClientMessagingService } from '@app/messaging/client-messaging/client-messaging.service';

/**
 * A client's communication preferences. If they are part of the signed client form, they can only be changed
 * there.
 */
@Component({
  selector: 'app-my-communication-preferences',
  imports: [PreferenceTableComponent, RecordFrameComponent],
  template: `
    <app-record-frame title="Communication Preferences" [page]="this" [isDisplayOnly]="disablePref()">
      <app-preference-table [disabled]="disablePref()" [(flags)]="record" />
      @if (disablePref()) {
        <p class="form-note">
          These choices are part of the client form you signed. To change them, please ask your trainer.
        </p>
      }
    </app-record-frame>
  `,
  styles: `
    app-preference-table {
      margin: 16px var(--side);
    }
  `,
})
export default class CommunicationPreferencesPage extends RecordPage<CommunicationPreferences> {
  readonly #answers = inject(ClientAnswersService);
  readonly #clients = inject(ClientService);
  readonly #messaging = inject(ClientMessagingService);
  /**
   * Read once when the page is created, so loading and saving refer to the same client even if the
   * user signal changes later.
   */
  readonly #clientId = inject(StateService).globalState.user().id ?? '';

  readonly name = 'communication preferences';
  /**
   * Reading an empty object gives a record of the same shape as a loaded one, with the values
   * `readPreferences` uses for missing entries.
   */
  protected readonly emptyRecord = readPreferences({});
  protected readonly disablePref = signal(false);

  protected async read(): Promise<CommunicationPreferences> {
    // Both requests run in parallel. If either fails, `read` rejects before `disablePref` is
    // touched.
    const [preferences, isSigned] = await Promise.all([
      lastValueFrom(this.#messaging.getCommunicationPreferences(this.#clientId)),
      this.#answers.hasSignedPreferences(this.#clientId),
    ]);
    const stored = nonEmptyRecord(preferences);
    this.disablePref.set(isSigned);
    // The order matters: the values from `readPreferences` replace their raw counterparts, while
    // other stored fields stay in the record.
    return { ...stored, ...readPreferences(stored) };
  }

  protected write(preferences: CommunicationPreferences): Promise<unknown> {
    return this.storeChanges(preferences, {
      // `client_id` comes last, so it overrides one that the stored record may carry.
      send: (latest) => this.#clients.saveCommunicationPreferences({ ...latest, client_id: this.#clientId }),
      ok: 'Your communication preferences have been saved!',
      ignoresServiceText: true,
    });
  }
}
