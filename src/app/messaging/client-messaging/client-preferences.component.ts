import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { ClientAnswersService } from '@core/people/client-questions/client-answers.service';
import { readPreferences } from '@core/people/client-questions/communication-preferences';
import { PreferenceTableComponent } from '@core/people/client-questions/preference-table.component';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { ClientMessagingService } from './client-messaging.service';
import type { MessagingTab } from './messaging-tab';
import { TabRecord } from './tab-record';

/** What the client agrees to get. Who has signed for it on the client form changes it there. */
@Component({
  selector: 'app-client-preferences',
  imports: [PreferenceTableComponent, RetryComponent, SkeletonComponent],
  template: `
    <app-retry [lists]="[record]" />
    @if (record.value(); as flags) {
      <app-preference-table
        [flags]="flags"
        [disabled]="disablePref()"
        (flagsChange)="record.value.set($event)"
      />
      @if (disablePref()) {
        <p class="form-note">
          These choices are part of the client form that is signed. To change them, reset the submission and
          have the form filled in again.
        </p>
      }
    } @else if (!stored.hasFailed()) {
      <app-skeleton kind="lines" />
    }
  `,
  styles: `
    app-preference-table {
      margin: 16px var(--side);
    }
  `,
})
export class ClientPreferencesComponent implements MessagingTab, OnInit {
  readonly #answers = inject(ClientAnswersService);
  readonly #clients = inject(ClientService);
  readonly #requests = inject(ClientMessagingService);

  readonly client = input.required<ClientModel>();

  /** The client's flags, then whether they are signed for. */
  protected readonly stored = new Choices<ServerRecord>('preferences', async () => {
    const { id } = this.client();
    const [flags, isSigned] = await Promise.all([
      lastValueFrom(this.#requests.getCommunicationPreferences(id)),
      this.#answers.hasSignedPreferences(id),
    ]);
    return [payloadOf<ServerRecord>(flags), { isSigned }];
  });
  protected readonly record = new TabRecord(this.stored, readPreferences);
  readonly isChanged = this.record.isChanged;
  readonly refresh = this.record.load;
  protected readonly disablePref = computed(() => Boolean(this.stored.rows()[1]?.['isSigned']));
  readonly canSave = computed(() => this.record.value() !== null && !this.disablePref());

  get button(): string {
    return this.disablePref() ? '' : 'Save';
  }

  ngOnInit(): void {
    void this.refresh();
  }

  readonly save = (): Promise<boolean> => {
    const client_id = this.client().id;
    return this.record.save({
      current: this.#requests.getCommunicationPreferences(client_id),
      send: (flags) => this.#clients.saveCommunicationPreferences({ client_id, ...flags }),
      ok: 'Communication Preferences have been saved successfully',
      refused: 'An error occurred. Please try again later',
    });
  };
}
