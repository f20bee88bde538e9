/*
 * Loads, edits and saves a client's communication preferences. The record reads the stored flags
 * together with whether they belong to a signed form, and the table edits them through the form
 * that the record shares. For a signed form the table is disabled and the button's text is empty,
 * which makes the page leave out its footer.
 */
import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { EditedRecord } from '@core/data/edited-record';
import { nonEmptyRecord } from '@core/data/read-reply';
import { ClientAnswersService } from '@core/people/client-questions/client-answers.service';
import { readPreferences } from '@core/people/client-questions/communication-preferences';
import { PreferenceTableComponent } from '@core/people/client-questions/preference-table.component';
import { EditedForm } from '@core/page/edited-form';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { ClientMessagingService } from './client-messaging.service';
import type { MessagingTab } from './messaging-tab';

/** The client's communication preferences. If they are part of a signed client form, they can only be changed there. */
@Component({
  selector: 'app-client-preferences',
  imports: [PreferenceTableComponent, RetryComponent, SkeletonComponent],
  template: `
    <app-retry [lists]="[record]" />
    @if (record.isLoaded()) {
      <app-preference-table [(flags)]="flags" [disabled]="disablePref()" />
      @if (disablePref()) {
        <p class="form-note">
          These choices are part of the signed client form. To change them, clear the submission on the Client
          Form page, then have the form filled in again.
        </p>
      }
    } @else if (!record.hasFailed()) {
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

  /**
   * Set again by each successful read, so after the submission is cleared, a refresh unlocks the
   * table.
   */
  protected readonly disablePref = signal(false);
  readonly edited = new EditedForm('preferences', {
    // Flags to start with, made from an empty record. They aren't the client's own, which is why
    // isReady is false until the record has loaded.
    opened: () => readPreferences({}),
    // The record is declared below and itself refers to this form, so it can only be read later,
    // inside a function. The written return type keeps TypeScript from inferring the two types in
    // a circle.
    isReady: (): boolean => this.record.isLoaded(),
    save: () => this.save(),
  });
  protected readonly flags = this.edited.form;
  protected readonly record = new EditedRecord({
    name: () => 'preferences',
    edited: this.edited,
    read: async () => {
      const { id } = this.client();
      // If either request fails, the read fails before disablePref changes. The flags are
      // therefore not offered for editing without knowing whether they were signed.
      const [flags, isSigned] = await Promise.all([
        lastValueFrom(this.#requests.getCommunicationPreferences(id)),
        this.#answers.hasSignedPreferences(id),
      ]);
      this.disablePref.set(isSigned);
      return readPreferences(nonEmptyRecord(flags));
    },
  });
  readonly refresh = this.record.load;
  readonly canSave = computed(() => this.record.isLoaded() && !this.disablePref());

  /**
   * A getter, as the text depends on the last read and can change with a refresh.
   */
  get button(): string {
    return this.disablePref() ? '' : 'Save';
  }

  ngOnInit(): void {
    // The page creates this component when its tab is first opened, so nothing is requested before
    // that.
    void this.refresh();
  }

  readonly save = async (): Promise<boolean> => {
    const client_id = this.client().id;
    const saved = await this.record.save({
      send: (flags) => this.#clients.saveCommunicationPreferences({ client_id, ...flags }),
      ok: 'Communication Preferences have been saved successfully',
      refused: 'An error occurred. Please try again later',
    });
    // Null stands for a save that didn't succeed, and the page then stays open.
    return saved !== null;
  };
}
