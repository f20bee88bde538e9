/*
 * Loads the trainers and custom fields, shows the client as a read-only profile or as a tabbed
 * form, and saves what was typed in several requests. The tabs edit one shared `record`, so
 * switching tabs keeps the text. `#save` checks the form and sends the main request through the
 * merge service; `#saveMore` then notes the id, sends the remaining fields and any mail, and
 * refreshes the stored list. The order matters: the later requests need the id from the first, and
 * the edit is ended or restarted only once all have succeeded.
 */
import { Component, DestroyRef, computed, inject, input, model, output } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import { clientsState } from '@core/people/client-list.state';
import { ClientDetailsModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { TrainerService } from '@core/people/trainer.service';
import { fields } from '@core/records/fields';
import { isEqual } from '@core/records/objects';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { ClientRecordService } from '../client-record.service';
import { inactiveQuestion } from '../inactive-question';
import { ClientProfileComponent } from './client-profile.component';
import {
  ClientForm,
  NAMES,
  type SavedClient,
  validateClient,
  isActivating,
  isMailed,
  toForm,
  toRequest,
  toRest,
  toSave,
  withAnswers,
} from './client-form';
import { activationMail, resetMail } from './client-mail';
import { ClientsAssessmentsComponent } from './clients-assessments.component';
import { ClientsInfoComponent } from './clients-info.component';
import { ClientsPlanNutritionComponent } from './clients-plan-nutrition.component';

/**
 * The parts of the main reply that tell which client was stored. `#saveMore` takes the first id
 * that isn't empty, in the order `old_id`, `new_id`, `new_client.id`.
 */
interface Answer {
  readonly new_client: { readonly id?: string };
  readonly old_id?: string;
  readonly new_id?: string;
}

/**
 * The form for adding, editing or viewing a client. Its parent has the buttons and calls `onSave` and
 * `onDelete`.
 */
@Component({
  selector: 'app-clients-details-component',
  imports: [
    ClientProfileComponent,
    ClientsAssessmentsComponent,
    ClientsInfoComponent,
    ClientsPlanNutritionComponent,
    RetryComponent,
  ],
  template: `
    <app-retry [lists]="[trainers, customFields]" />
    @if (isOnlyInfo()) {
      <app-client-profile
        [client]="client()"
        [customFields]="fields() ?? client().custom_fields"
        [trainers]="trainers.rows()"
      />
    } @else {
      @switch (activeTab()) {
        @case (ASSESSMENTS) {
          <app-clients-assessments-component [(client)]="record" />
        }
        @case (PLAN_NUTRITION) {
          <app-clients-plan-nutrition-component [(client)]="record" />
        }
        @default {
          <app-clients-info-component
            [(client)]="record"
            [(customFields)]="fields"
            [trainers]="trainers.rows()"
            [errorFields]="errors"
            [save]="saveChanges"
          />
        }
      }
    }
  `,
})
export class ClientsDetailsComponent {
  readonly #clients = inject(ClientService);
  readonly #records = inject(ClientRecordService);
  readonly #destroyed = inject(DestroyRef);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #trainers = inject(TrainerService);
  readonly #writes = inject(WriteService);
  readonly #inactiveQuestion = inactiveQuestion();
  /**
   * Read once, when the form is created, so that `#updateStored` can later compare it with whoever
   * is signed in by then.
   */
  readonly #user = this.#state.globalState.user();

  readonly client = input(new ClientDetailsModel());
  /**
   * A model rather than an input, because a failed check in `#save` switches the tab from inside.
   */
  readonly activeTab = model<string>();
  readonly isOnlyInfo = input(false);
  /** Emits the client's id once everything is saved. */
  readonly goBack = output<string>();

  protected readonly ASSESSMENTS = ClientDetailsModel.FORM_ASSESSMENTS_TAB;
  protected readonly PLAN_NUTRITION = ClientDetailsModel.FORM_PLAN_NUTRITION_TAB;

  protected readonly trainers = new Choices('trainers', () => this.#trainers.getAllWithDefault());
  protected readonly customFields = new Choices('custom fields', () => this.#readFields());
  /**
   * The custom fields with this client's answers, as they were before any typing. `#save` compares
   * the typed fields with this list to decide whether they changed.
   */
  readonly #storedFields = computed(() =>
    this.customFields.isLoaded() ? withAnswers(this.customFields.rows(), this.client()) : null,
  );
  /**
   * Holds the typed values beside the opened ones. Both are compared in the shape that `toSave`
   * gives them. The form isn't ready in the read-only view, nor before the custom fields have
   * loaded.
   */
  readonly #edited = new EditedForm('client', {
    opened: () => ({ form: toForm(this.client(), this.#user.trainer_id), fields: this.#storedFields() }),
    recordId: () => this.client().id ?? '',
    name: ({ form: { first, last } }) => {
      const name = [first, last].filter(Boolean).join(' ');
      return name ? `${name}'s record` : 'this client';
    },
    isReady: () => !this.isOnlyInfo() && this.customFields.isLoaded(),
    comparedValues: ({ form, fields }) => toSave(form, form.id, fields),
    save: () => this.onSave(),
  });
  readonly mayLeave = this.#edited.mayLeave;
  readonly #values = fields(this.#edited.form);
  readonly record = this.#values.form;
  /** Null until the business's custom fields have loaded. */
  protected readonly fields = this.#values.fields;
  protected readonly errors = new FieldErrors(() => validateClient(this.record()));

  /**
   * Neither load is awaited, so the component can render first with the lists still empty.
   */
  constructor() {
    void this.trainers.load();
    void this.customFields.load();
  }

  /**
   * For the parent's save button. After a refusal the edit goes on with the typed values intact.
   * After a success the edit ends before `goBack` is emitted, so that the parent doesn't navigate
   * away from a form that still counts as being edited.
   */
  readonly onSave = async (): Promise<void> => {
    const saved = await this.#save();
    if (!saved) return;
    this.#edited.end();
    this.#toast.info(`Client has been ${this.client().id ? 'changed' : 'added'}`);
    // If the user has left the form, don't navigate.
    if (!this.#destroyed.destroyed) this.goBack.emit(saved.id);
  };

  /** Saves changes without closing the form. Returns the stored client, or null if something wasn't saved. */
  protected readonly saveChanges = async (): Promise<ClientDetailsModel | null> => {
    // Without changes no request is sent, and the current record stands in for the stored client.
    if (!this.#edited.isChanged()) return this.record();
    const saved = await this.#save();
    if (saved) {
      // Restarts the edit from the saved values, so that the next comparison is with what was just
      // stored and not with what was first opened.
      this.#edited.drop();
      this.#edited.begin({ form: toForm(saved), fields: this.fields() });
    }
    return saved;
  };

  readonly onDelete = (): Promise<void> => this.#clients.onDelete(this.client().id);

  async #readFields() {
    const reply = await lastValueFrom(this.#records.getCustomFields());
    return ClientDetailsModel.getCustomFieldsArray(payloadOf(reply));
  }

  /** Returns the stored client, or null if something wasn't saved. The user has already seen why. */
  async #save(): Promise<ClientDetailsModel | null> {
    // The other tabs aren't given the errors, so the tab that shows them is opened.
    if (!this.errors.check()) {
      this.activeTab.set(ClientDetailsModel.FORM_INFO_TAB);
      return null;
    }
    const { form, fields } = this.#edited.form();
    const opened = this.#edited.opened();
    // `addedId` is set when a new client was stored but a later request failed. If the first try
    // stored client "57", `form.id` is still empty, `cid` is "57", and trying again edits that
    // client instead of adding a second one.
    const cid = form.id || (form.addedId ?? '');
    const areFieldsChanged = !isEqual(fields, this.#storedFields());
    const { INACTIVE_STATUS } = ClientDetailsModel;
    // True only for a stored client whose status changes to inactive in this edit. One that was
    // inactive already, or is new, raises no question.
    const isDeactivated =
      form.id && form.status === INACTIVE_STATUS && opened.form.status !== INACTIVE_STATUS;
    // Reads the client as it is stored now, in the same shape as the opened and typed values.
    // While the form's custom fields are null, the stored ones are left out too.
    const readClient = async () => {
      const info = payloadOf<object>(await lastValueFrom(this.#records.getClientInfo(cid)));
      const client = new ClientDetailsModel({ ...this.client(), ...info });
      return toSave(toForm(client), cid, fields && client.custom_fields);
    };
    // A new client shares the custom fields with all others.
    const readFields = async () => toSave(opened.form, cid, await this.#readFields());
    // The merge gets the values as opened and as typed, and a way to read the current ones. An
    // existing client is read whole. A new one has nothing to read except the custom fields, and
    // those only if they were changed here. The birthday's three parts are listed together, as a
    // day from one edit and a month from another would make a date that nobody entered.
    const saved = await this.#merges.save({
      // The form stays open, as this is the first of several requests.
      form: { key: this.#edited.key, keep: () => this.#edited.keep(), end: () => undefined },
      ...(isDeactivated && { ask: await this.#inactiveQuestion(opened.form) }),
      opened: toSave(opened.form, cid, opened.fields),
      typed: toSave(form, cid, fields),
      read: cid ? readClient : areFieldsChanged && readFields,
      send: (client) => this.#clients.save(toRequest(client, areFieldsChanged)),
      together: [['birthday_day', 'birthday_month', 'birthday_year']],
      names: { ...NAMES, ...Object.fromEntries((fields ?? []).map(({ id, label = '' }) => [id, label])) },
      // A reply without `new_client` isn't accepted, because `#saveMore` reads the id and the
      // stored values from it.
      rule: ({ new_client }) => Boolean(new_client),
      refused: cid ? 'Unable to edit client' : 'Unable to add client',
      ...(!cid && { adds: 'client' }),
    });
    if (!saved) return null;
    const answer = saved.payload as ServerRecord & Answer;
    return this.#loader.during(() => this.#saveMore(form, saved.record, answer));
  }

  /**
   * Runs after the main request has succeeded, so the client exists on the server whatever happens
   * here. A null result means that a later request was refused, not that nothing was stored.
   */
  async #saveMore(
    form: ClientForm,
    sent: SavedClient,
    { new_client, old_id, new_id }: Answer,
  ): Promise<ClientDetailsModel | null> {
    // Events show client names.
    this.#state.markEventsChanged();
    const id = String(old_id || new_id || new_client.id);
    // Notes the id before the remaining requests, so that it survives a failure in them. It is
    // added to the current record, which keeps anything typed in the meantime.
    this.record.update((typed) => new ClientForm({ ...typed, addedId: id }));
    this.#edited.keep();

    const isAllSaved = await this.#saveRest(form, sent, id);
    const { custom_fields, ...rest } = toRest(sent);
    // Later spreads win: the reply overrides the opened client, and the sent custom fields and the
    // id override the reply. The values in `rest` are added below only if their requests
    // succeeded, so the stored list never shows them as saved when they weren't.
    const stored = { ...this.client(), ...new_client, ...(custom_fields && { custom_fields }), id };
    // Only an activation changes the login state here, so other saves skip this read. A false or
    // null `info` spreads to nothing.
    const info = isAllSaved && isActivating(form) && (await this.#reload(id));
    const client = new ClientDetailsModel({ ...stored, ...(isAllSaved && rest), ...info });
    // Done after a partial failure as well, since the main fields have been stored by then.
    await this.#updateStored(client);
    return isAllSaved ? client : null;
  }

  /**
   * Saves the fields that have requests of their own. The email goes last, so that trying again doesn't send
   * it twice.
   */
  async #saveRest(form: ClientForm, sent: SavedClient, id: string): Promise<boolean> {
    const refused = 'Unable to edit client';
    const writes: Write[] = [
      { send: () => this.#records.saveExtendFields(sent, id), rule: 'result', refused },
      { send: () => this.#records.saveBilling({ ...sent.billing, cid: id }), rule: 'result', refused },
    ];
    // At most one mail is sent; activation takes precedence over a password reset.
    if (isActivating(form)) writes.push(activationMail(this.#records, id));
    else if (isMailed(form)) writes.push(resetMail(this.#records, sent.email, this.#user.id));
    // Runs the requests one at a time and stops at the first refusal. If billing is refused, the
    // mail isn't sent.
    for (const write of writes) if (!(await this.#writes.runWrite(write))) return false;
    return true;
  }

  /** Reads the new login state. Everything is saved already, so an error here can be ignored. */
  async #reload(id: string): Promise<object | null> {
    try {
      return payloadOf<object>(await lastValueFrom(this.#records.getClientInfo(id)));
    } catch {
      return null;
    }
  }

  /** Updates the stored client list, and the open client if it is this one. */
  async #updateStored(client: ClientDetailsModel): Promise<void> {
    // Another user may have signed in since.
    if (this.#state.globalState.user().id !== this.#user.id) return;
    await this.#clients.updateInStorage(client);
    // The family may have followed a change of the status or trainer.
    if (client.has_sub_family_accounts) await this.#clients.refreshStorage();
    // Looks up the open client after the awaits above, as the user may have opened another one
    // while they ran.
    const open = this.#state.of(clientsState).currentItem();
    if (open?.id === client.id) this.#clients.refreshCurrentClientManage(client);
  }
}
