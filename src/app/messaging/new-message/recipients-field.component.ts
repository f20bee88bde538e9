/*
 * Shows who a message goes to: a fixed name for a reply, or else a link that opens the selection
 * modal. The contact detail asked for, email or mobile, decides the wording and which clients
 * count as unreachable. The modal gives back both the chosen IDs and its client list, which is
 * kept here because it may have been reloaded there.
 */
import { Component, computed, inject, input, linkedSignal, model } from '@angular/core';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { FieldComponent } from '@core/ui/field/field.component';
import { LinkFieldComponent } from '@core/ui/field/link-field.component';
import { MoreTextComponent } from '@core/ui/more-text/more-text.component';
import { MessagingClientsSelection } from './messaging-clients-selection.component';

export interface Recipient {
  readonly id: string;
  readonly name: string;
}

/**
 * Selects the recipients of a message. Only clients with an email address or mobile number are offered. The others are
 * listed below, except for family members, whose messages go to the master account.
 */
@Component({
  selector: 'app-recipients-field',
  imports: [FieldComponent, LinkFieldComponent, MoreTextComponent, PlainDirective],
  template: `
    @if (answered(); as client) {
      <app-field [label]="label()" [isShort]="true">
        <span class="name" [plain]="client.name"></span>
        <p slot="under" class="form-note">{{ note() }}</p>
      </app-field>
    } @else {
      <app-link-field [label]="label()" [value]="summary()" [hasError]="hasError()" (follow)="choose()">
        <div slot="under" class="form-note">
          <p>{{ note() }}</p>
          @if (chosen().length && unreachable().length) {
            <app-more-text [markup]="without()" [lines]="2" less="Less" />
          }
        </div>
      </app-link-field>
    }
  `,
  styles: `
    .name {
      overflow-wrap: anywhere;
    }

    p {
      max-width: 300px;
    }

    app-more-text {
      margin-top: 6px;
    }
  `,
})
export class RecipientsFieldComponent {
  readonly #modal = inject(ModalService);

  /**
   * Names the property of a client that must be filled in for them to be reachable, and so also
   * tells the email field from the SMS field.
   */
  readonly contact = input.required<'email' | 'phone1'>();
  readonly clients = input<readonly ClientModel[]>([]);
  /** The fixed recipient of a reply. */
  readonly answered = input<Recipient>();
  /**
   * Two-way, so the parent's form gets the new IDs as soon as the modal returns them.
   */
  readonly chosen = model<readonly string[]>([]);
  readonly hasError = input(false);

  /**
   * Starts as the parent's list and is replaced by the one from the modal. If the parent passes
   * another list, that one takes over again.
   */
  readonly #latestClients = linkedSignal(() => this.clients());
  readonly #isEmail = computed(() => this.contact() === 'email');
  protected readonly label = computed(() => (this.#isEmail() ? 'Send email to' : 'Send SMS to'));
  protected readonly note = computed(() => {
    const stored = this.#isEmail() ? 'email addresses' : 'mobile numbers';
    return `Only clients with stored ${stored} will appear in this list.`;
  });
  protected readonly summary = computed(() => {
    const { length } = this.chosen();
    return length ? `${length} selected` : 'Select clients...';
  });
  /**
   * Inactive clients are left out too, but leads without the contact detail are listed.
   */
  protected readonly unreachable = computed(() =>
    this.#latestClients().filter(
      (client) =>
        !client[this.contact()] &&
        client.status !== ClientModel.INACTIVE_STATUS &&
        !client.parent_family_account_id,
    ),
  );
  /**
   * Gives a line such as "No mobile number: Ann, Ben". The template shows it once somebody is
   * chosen, if there are names to list.
   */
  protected readonly without = computed(() => {
    const missing = this.#isEmail() ? 'email address' : 'mobile number';
    const names = this.unreachable().map(({ shownName }) => shownName);
    return markup`No ${missing}: ${names.join(', ')}`;
  });

  /**
   * Opens the modal with the latest list rather than the parent's, so a reload made there isn't
   * lost when it is opened again.
   */
  protected async choose(): Promise<void> {
    const inputs = { clients: this.#latestClients(), contact: this.contact(), selectedIds: this.chosen() };
    const result = await this.#modal.openModal(MessagingClientsSelection, inputs);
    // Without a result, the list and the selection stay as they were.
    if (!result) return;
    this.#latestClients.set(result.clients);
    // The IDs replace the earlier selection instead of adding to it. The modal started from that
    // selection and has already removed clients who can no longer be reached.
    this.chosen.set(result.selectedOptions);
  }
}
