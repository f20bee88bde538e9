/*
 * Shows a client's stored details as rows of a label and a value, with nothing to edit. The page's
 * blocks are computed lists built from the `client` input, and they are all drawn by the one
 * `facts` template. The trainers and custom fields come in as separate inputs, because the client
 * holds only the trainer's id and the parent may have newer custom fields than the client does.
 * The lists for daily use, login and creation date are always drawn, while the rest wait for the
 * button.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronDown, chevronUp } from 'ionicons/icons';
import { birthdayText } from '@core/people/birthday';
import type { ClientCustomField, ClientDetailsModel } from '@core/people/client.model';
import { codeBefore } from '@core/people/phone';
import { TrainerModel } from '@core/people/trainer.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { format, toDay } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { isNull } from '@core/records/texts';
import { StateService } from '@core/state/state.service';
import { GOALS } from './clients-assessments.component';

// Registers the two icons at module load, so that `ion-icon` can find them by the names
// `chevron-up` and `chevron-down` used in the template.
addIcons({ chevronDown, chevronUp });

/**
 * The template reads a row by position: index 0 goes into the `dt` and index 1 into the `dd`. Both
 * may be undefined, as custom fields may lack a label and clients may lack a value.
 */
type Row = readonly [label: string | undefined, value: string | null | undefined];

/** A read-only view of the client's details. */
@Component({
  selector: 'app-client-profile',
  imports: [IonIcon, NgTemplateOutlet, PlainDirective],
  template: `
    <ng-container [ngTemplateOutlet]="facts" [ngTemplateOutletContext]="{ $implicit: daily() }" />
    <button type="button" class="more" [attr.aria-expanded]="isOpen()" (click)="isOpen.set(!isOpen())">
      {{ isOpen() ? 'Less info' : 'More info' }}
      <ion-icon [name]="isOpen() ? 'chevron-up' : 'chevron-down'" />
    </button>
    @if (isOpen()) {
      <h2 class="heading">Other info</h2>
      <ng-container [ngTemplateOutlet]="facts" [ngTemplateOutletContext]="{ $implicit: other() }" />
      <h2 class="heading">Address info</h2>
      <ng-container [ngTemplateOutlet]="facts" [ngTemplateOutletContext]="{ $implicit: address() }" />
      @if (billing(); as rows) {
        <h2 class="heading">Billing address</h2>
        <ng-container [ngTemplateOutlet]="facts" [ngTemplateOutletContext]="{ $implicit: rows }" />
      }
    }
    <ng-container
      [ngTemplateOutlet]="facts"
      [ngTemplateOutletContext]="{ $implicit: login(), isLogin: true }"
    />
    <ng-container [ngTemplateOutlet]="facts" [ngTemplateOutletContext]="{ $implicit: created() }" />

    <ng-template #facts let-rows let-isLogin="isLogin">
      <dl [class.login]="isLogin">
        @for (row of rows; track $index) {
          <div>
            <dt [plain]="row[0]"></dt>
            <dd [plain]="row[1]"></dd>
          </div>
        }
      </dl>
    </ng-template>
  `,
  styles: `
    :host {
      display: block;
      padding-bottom: 24px;
    }

    /* Labels and values are in two left-aligned columns, as the values can be long. */
    dl {
      margin: 8px 0 0;
    }

    dl:not(:first-child, .heading + dl) {
      margin-top: 20px;
    }

    dl > div {
      display: grid;
      grid-template-columns: minmax(116px, min-content) 1fr;
      gap: 8px;
      padding: 9px var(--side);
    }

    dt {
      color: var(--text-2);
      max-width: 50vw;
      font-size: 14px;
      line-height: 22px;
      overflow-wrap: break-word;
    }

    .login > :first-child dt {
      color: var(--text);
      font-weight: 700;
    }

    dd {
      margin: 0;
      font-size: 16px;
      line-height: 22px;
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
  `,
  styleUrl: './more-info.css',
})
export class ClientProfileComponent {
  readonly #price = inject(PricePipe);
  readonly #state = inject(StateService);

  readonly client = input.required<ClientDetailsModel>();
  readonly customFields = input.required<readonly ClientCustomField[]>();
  readonly trainers = input.required<readonly TrainerModel[]>();
  /**
   * Starts closed. Computed lists are lazy, so the rows of the hidden sections aren't built until
   * the user first opens them.
   */
  protected readonly isOpen = signal(false);

  protected readonly daily = computed((): readonly Row[] => {
    const client = this.client();
    // A client without a trainer is looked up under the id of the "no trainer" entry, so
    // `trainers` has to contain that entry for its name to appear. An id that isn't in the list,
    // for instance before the trainers have loaded, leaves the value undefined instead of
    // throwing.
    const trainerId = isNull(client.trainer_id) ? TrainerModel.NO_ASSIGNED_TRAINER.id : client.trainer_id;
    const { phone1 } = client;
    // An empty phone number skips the lookup and is shown as it is. With a code of "+44" and a
    // phone of "7700" the row reads "+44 7700"; without a code it reads "7700".
    const code = phone1 && codeBefore(phone1, this.#state.globalState.user().dial_code);
    return [
      ['Assigned trainer', this.trainers().find(({ id }) => id === trainerId)?.fullName],
      ['Email', client.email],
      ['Mobile', code ? `${code} ${phone1}` : phone1],
      ['Birthday', birthdayText(client)],
      ['Important notes', client.important_notes],
      ['Emergency contact', client.emergency_contact],
    ];
  });
  /**
   * The labels and order of the goals come from `GOALS`, shared with the edit form, so a goal
   * added there appears here too. A missing session cost becomes an empty text and never reaches
   * the price pipe. Custom fields come last.
   */
  protected readonly other = computed((): readonly Row[] => {
    const client = this.client();
    return [
      ['Other number', client.phone2],
      ['Business name', client.client_business_name],
      ['Gender', client.gender],
      ['Occupation', client.occupation],
      ...GOALS.map(({ name, label }): Row => [label, client[name]]),
      [
        'Default session cost',
        client.default_session_cost ? this.#price.transform(client.default_session_cost) : '',
      ],
      ...this.customFields().map(({ label, value }): Row => [label, value]),
    ];
  });
  protected readonly address = computed((): readonly Row[] => {
    const { address, city, state, zip } = this.client();
    return toAddress(address, city, state, zip);
  });
  /**
   * Null, unlike an empty list, makes the template leave out the heading as well as the rows.
   */
  protected readonly billing = computed((): readonly Row[] | null => {
    const { use_billing_address, billing_address, billing_city, billing_state, billing_zip } = this.client();
    if (!isTrue(use_billing_address)) return null;
    return toAddress(billing_address, billing_city, billing_state, billing_zip);
  });
  protected readonly login = computed((): readonly Row[] => {
    const { client_login_status, sent_activation_email_date, is_not_suspended_account, email } =
      this.client();
    // Brands with single sign-on get no login rows at all.
    if (this.#state.brand().isSsoLoginEnabled) return [];
    // The invite note needs both conditions: "Inactive" with a sent date reads "Inactive (email
    // invite sent)", while "Active" with the same date gets no note.
    const isInvited = client_login_status === 'Inactive' && sent_activation_email_date;
    return [
      ['Client Login', `${client_login_status ?? ''} ${isInvited ? '(email invite sent)' : ''}`],
      ...(isTrue(is_not_suspended_account) ? [['Email', email] as const] : []),
    ];
  });
  protected readonly created = computed((): readonly Row[] => [
    ['Created', format('dd MMMM, yyyy', toDay(this.client().created_date))],
  ]);
}

/**
 * Pairs values with labels by position, so callers must pass street, city, state and zip in that
 * order: the value at index 2 is shown as "State/Province". This constant stands below the class,
 * which works because the computed lists call it only after the module has loaded.
 */
const toAddress = (...values: readonly Row[1][]): readonly Row[] =>
  ['Address', 'City', 'State/Province', 'Zip/Postal Code'].map((label, index) => [label, values[index]]);
