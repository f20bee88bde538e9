import { Component, inject, output, signal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientDetailsModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { isFuture, parse, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { isEmail } from '@core/records/texts';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';

/** The form with which the business adds a client. Its host has the button and calls `onSave`. */
@Component({
  selector: 'app-clients-details-component',
  imports: [FORM],
  templateUrl: './clients-details.component.html',
  styleUrl: './clients-details.component.css',
})
export class ClientsDetailsComponent {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);
  readonly #user = inject(StateService).globalState.user();

  /** Staff members add clients of their own, the owner clients whom nobody trains yet. */
  readonly client = signal(
    new ClientDetailsModel({
      status: ClientDetailsModel.ACTIVE_STATUS,
      gender: ClientDetailsModel.GENDER_ARRAY[0],
      trainer_id: this.#user.trainer_id || TrainerModel.NO_ASSIGNED_TRAINER.id,
    }),
  );
  /** The client is saved; with the id. */
  readonly goBack = output<string>();

  protected readonly fields = fields(this.client);
  protected readonly birthday = signal<Date | string | null | undefined>('');
  protected readonly errors = new FieldErrors<'first' | 'last' | 'email' | 'birthday'>();
  protected readonly trainers = signal<readonly TrainerModel[]>([]);
  protected readonly dialCode = this.#user.dial_code ? `+${this.#user.dial_code}` : '';

  constructor() {
    void inject(TrainerService)
      .getAllWithDefault()
      .then((trainers) => this.trainers.set(trainers));
  }

  readonly onSave = async (): Promise<void> => {
    if (!this.#isRight()) {
      this.#toast.danger(this.errors.text);
      return;
    }
    const saved = await this.#writes.runWrite({
      send: () => this.#clients.save(this.#toSave()),
      rule: ({ new_client }) => Boolean(new_client),
      ok: 'Client has been added',
      refused: 'Unable to add client',
    });
    if (!saved) return;
    const client = new ClientDetailsModel(saved['new_client'] as object);
    // Until the form has gone, nobody saves the client a second time.
    await this.#loader.during(() => this.#clients.updateInStorage(client));
    this.goBack.emit(client.id);
  };

  #isRight(): boolean {
    const { errors } = this;
    const email = this.client().email?.trim();
    errors.clear();
    if (!errors.require(this.client(), ['first', 'last'], 'Please enter first & last name')) return false;
    if (email && !isEmail(email)) errors.mark('email', 'Email is invalid');
    else if (isFuture(parse(toDay(this.birthday())))) errors.mark('birthday', 'Birthday is not future days');
    return errors.isClean;
  }

  #toSave() {
    const { first, last, email, phone1, status, gender, trainer_id, important_notes, emergency_contact } =
      this.client();
    const [birthday_year, birthday_month, birthday_day] = toDay(this.birthday()).split('-');
    return {
      first,
      last,
      email: email?.trim(),
      phone1,
      emergency_contact,
      birthday_day,
      birthday_month,
      birthday_year: birthday_year || null,
      status,
      important_notes,
      gender,
      trainer_id,
    };
  }
}
