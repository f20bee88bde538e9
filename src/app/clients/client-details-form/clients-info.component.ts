/*
 * Edits a client's main details, including the custom fields, with rules for which inputs the
 * current user may change. Typed values go into the `client` and `customFields` models, which the
 * parent binds to its form, so nothing is sent from here directly. When a save is needed while the
 * form stays open, the `save` function handed in by the parent does it. The goals are left to the
 * assessments component.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronDown, chevronUp } from 'ionicons/icons';
import { AlertService } from '@core/feedback/alert.service';
import { type ClientCustomField, ClientDetailsModel } from '@core/people/client.model';
import { codeBefore } from '@core/people/phone';
import type { TrainerModel } from '@core/people/trainer.model';
import { now } from '@core/records/clock';
import { format, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { isTrue } from '@core/records/numbers';
import { StateService } from '@core/state/state.service';
import { FORM } from '@core/ui/form';
import { mayChangeStatus, seesOwnClientsOnly } from '../client-rights';
import { ClientCustomFieldComponent } from './client-custom-field.component';
import type { ClientErrors, ClientForm } from './client-form';
import { ClientLoginComponent } from './client-login.component';
import { ClientsAssessmentsComponent } from './clients-assessments.component';

addIcons({ chevronDown, chevronUp });

/** The client's details. The ones used daily come first; "More info" opens the rest. */
@Component({
  selector: 'app-clients-info-component',
  imports: [
    FORM,
    ClientCustomFieldComponent,
    ClientLoginComponent,
    ClientsAssessmentsComponent,
    IonIcon,
    NgTemplateOutlet,
  ],
  templateUrl: './clients-info.component.html',
  styleUrls: ['./clients-info.component.css', './more-info.css'],
})
export class ClientsInfoComponent {
  readonly #alert = inject(AlertService);
  protected readonly state = inject(StateService);
  readonly #user = this.state.globalState.user();

  readonly client = model.required<ClientForm>();
  /** Null until loaded. */
  readonly customFields = model.required<readonly ClientCustomField[] | null>();
  readonly trainers = input.required<readonly TrainerModel[]>();
  readonly errorFields = input.required<ClientErrors>();
  readonly save = input.required<() => Promise<ClientDetailsModel | null>>();

  protected readonly fields = fields(this.client);
  protected readonly isTrue = isTrue;
  protected readonly genders = ClientDetailsModel.GENDER_ARRAY;
  /**
   * Follows the phone number as it is typed, with the user's own dial code as the fallback passed
   * to `codeBefore`.
   */
  protected readonly dialCode = computed(() => codeBefore(this.client().phone1, this.#user.dial_code));
  protected readonly showAdditionalInfo = signal(false);
  readonly #mayChangeStatus = mayChangeStatus();
  /**
   * A client without an id is still being added, so anyone may choose its status. Once it has an
   * id, the user needs the right to change it.
   */
  protected readonly isDisableChangeStatus = computed(
    () => Boolean(this.client().id) && !this.#mayChangeStatus,
  );
  /** A trainer limited to their own clients would lose access to this one halfway through saving. */
  protected readonly isDisableChangeTrainer = seesOwnClientsOnly();
  /**
   * Also locks the email, through `isEmailDisabled` below.
   */
  protected readonly isLockedName = computed(() => isTrue(this.client().is_sso_client));
  /** The address comes from single sign-on or from the family's master account. */
  protected readonly isEmailDisabled = computed(
    () => this.isLockedName() || Boolean(this.client().parent_family_account_id),
  );
  protected readonly created = computed(() => format('dd MMMM, yyyy', toDay(this.client().created_date)));
  /**
   * This group and `billing` have the same four keys, so the same markup can take either of them.
   */
  protected readonly address = {
    address: this.fields.address,
    city: this.fields.city,
    state: this.fields.state,
    zip: this.fields.zip,
  };
  protected readonly billing = {
    address: this.fields.billing_address,
    city: this.fields.billing_city,
    state: this.fields.billing_state,
    zip: this.fields.billing_zip,
  };

  /**
   * The time serves as an id until the field is saved, since `change` and `onDeleteCustomField`
   * find fields by id. A list that is still null is treated as empty.
   */
  protected onAddCustomField(): void {
    this.customFields.update((all) => [
      ...(all ?? []),
      { id: String(now()), label: 'Custom Field', value: '' },
    ]);
  }

  /**
   * Builds a new list with the one field replaced, so that the model sees a change. A list that
   * hasn't loaded stays null.
   */
  protected change(field: ClientCustomField): void {
    this.customFields.update((all) => all?.map((other) => (other.id === field.id ? field : other)) ?? null);
  }

  protected async onDeleteCustomField(id: string): Promise<void> {
    const answer = await this.#alert.ask({
      message:
        '<b>Warning:</b> this custom field will be removed for ALL clients. ' +
        'Any data previously recorded using this custom field will be erased, forever.<br/>' +
        'Are you sure you want to remove this field?',
    });
    // Any answer other than "yes" keeps the field. Even then it is removed only from the form's
    // list; the server learns of it when the client is saved.
    if (answer === 'yes') this.customFields.update((all) => all?.filter((field) => field.id !== id) ?? null);
  }
}
