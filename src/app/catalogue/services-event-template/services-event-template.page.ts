/*
 * Edits one template in a form that serves both sessions and classes. The navigation state
 * supplies the template and the choices of categories and locations, and `isClass` selects the
 * service, the wording and the save format. The form opens at once from that template, while its
 * booking restrictions arrive later and are added to both the opened values and the form. Saving
 * merges the typed values with the latest stored ones, and a successful save or removal marks the
 * list as changed and goes back.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { MergeService, requireFound } from '@core/data/merge.service';
import { OneRecord } from '@core/data/one-record';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { TrainerSelectionComponent } from '@core/people/trainer-selection.component';
import { TrainerService } from '@core/people/trainer.service';
import { fields } from '@core/records/fields';
import { selectedCount } from '@core/records/selection-summary';
import { EditorPage } from '@core/page/editor-page';
import { EditedForm } from '@core/page/edited-form';
import { StateService } from '@core/state/state.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import type { BookingRestrictions } from '@app/events/booking-restrictions';
import type { EventCategoryModel } from '@app/events/event-category.model';
import type { EventLocationModel } from '@app/events/event-location.model';
import { EventConstants } from '@app/events/event.constants';
import { EventService } from '@app/events/event.service';
import { emptyListsHint } from '@app/events/empty-lists-hint';
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { EventRestrictBookingModalComponent } from '../restrict-booking/event-restrict-booking-modal.component';
import { ClassTmpService } from '../templates/class-tmp.service';
import { SessionTmpService } from '../templates/session-tmp.service';
import type { TemplateModel } from '../templates/template.model';
import { type TemplateForm, isNeeded, missing, toForm, toRestriction, toSave } from './template-form';

/**
 * Fields that make sense just in combination, given to the merge as groups. A cancellation number
 * from one edit with the unit from another, for example, would be a policy that nobody entered.
 */
const TOGETHER = [
  ['max_number', 'max_number_unlim'],
  ['cancellation_policy', 'cancellation_policy_type'],
  ['restrict_booking_opts', 'restrict_booking_package_ids', 'restrict_booking_membership_ids'],
];
/**
 * Labels for fields of the save format, whose keys differ from what the form shows: `rate` appears
 * as "Price".
 */
const NAMES = {
  duration_m: 'Duration',
  rate: 'Price',
  max_number: 'Spaces',
  restrict_booking_opts: 'Online booking restrictions',
  enable_booking: 'Allow online booking',
};

/** Navigation state, passed by the template lists. */
interface PageState {
  /**
   * Required in practice: without a template the page goes back. A new template is passed as a
   * model without an id.
   */
  readonly template?: TemplateModel;
  readonly isClass?: boolean;
  /**
   * The first category and the first location also serve as defaults for the form.
   */
  readonly categories?: readonly EventCategoryModel[];
  readonly locations?: readonly EventLocationModel[];
}

/** Adds, edits or removes a session or class template. */
@Component({
  selector: 'app-services-event-template',
  imports: [FORM, EditorFrameComponent, RetryComponent, SkeletonComponent],
  templateUrl: './services-event-template.page.html',
  styleUrl: './services-event-template.page.css',
})
export default class ServicesEventTemplatePage extends EditorPage {
  readonly #classes = inject(ClassTmpService);
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #paymentCategories = inject(PaymentCategoryService);
  readonly #sessions = inject(SessionTmpService);
  readonly #trainers = inject(TrainerService);
  protected readonly state = inject(StateService);
  protected readonly home = '/tabs/services';

  readonly #pageState = signal<PageState>({});
  /**
   * A state without the flag means a session.
   */
  protected readonly isClass = computed(() => Boolean(this.#pageState().isClass));
  protected readonly categories = computed(() => this.#pageState().categories ?? []);
  protected readonly locations = computed(() => this.#pageState().locations ?? []);
  /**
   * Chosen again when the flag changes, so it must be read after the navigation state is set, not
   * kept from construction.
   */
  readonly #service = computed(() => (this.isClass() ? this.#classes : this.#sessions));
  protected readonly modeSingle = computed(() => (this.isClass() ? 'Class' : 'Session'));
  protected readonly mode = computed(() => `${this.#service().noun} template`);
  protected readonly title = computed(() => `${this.form().id ? 'Edit' : 'New'} ${this.mode()}`);

  /**
   * A blank session stands in until `ngOnEnter` sets the real template, because the form and its
   * fields need a value at construction.
   */
  readonly #opened = signal(toForm(this.#sessions.create(), { category_id: '', location_id: '' }));
  readonly #edited = new EditedForm('template', {
    opened: this.#opened,
    // The prefix separates a class and a session with the same id, as in "class/7" and
    // "session/7". A new template has nothing after the slash.
    recordId: () => `${this.isClass() ? 'class' : 'session'}/${this.#opened().id ?? ''}`,
    isReady: () => this.#pageState().template !== undefined,
    // Compares in the save format, so a difference that wouldn't be sent doesn't count as an edit.
    comparedValues: (form) => toSave(form, this.isClass()),
    save: () => this.save(),
  });
  readonly mayLeave = this.#edited.mayLeave;
  protected readonly form = this.#edited.form;
  protected readonly template = fields(this.form);
  protected readonly errors = new FieldErrors(() =>
    missing(this.form(), this.isClass(), this.categories(), this.locations()),
  );
  protected readonly isNeeded = isNeeded;
  protected readonly emptyListsHint = computed(() =>
    emptyListsHint({
      [`${this.isClass() ? 'class' : 'session'} categories`]: this.categories(),
      locations: this.locations(),
    }),
  );
  protected readonly units = EventConstants.CANCEL_POLICY_TYPES;
  protected readonly trainers = new Choices('trainers', () => this.#trainers.getAll());
  protected readonly paymentCategories = new Choices('payment categories', () =>
    this.#paymentCategories.getAllWithDefault(),
  );
  /**
   * Read with the id of the opened template, which a new one lacks. `renew` must therefore follow
   * the setting of the page state.
   */
  protected readonly restrictions = new OneRecord('booking restrictions', () =>
    this.#readRestrictions(this.#pageState().template?.id),
  );

  /**
   * An empty selection stands for all trainers, and so does a full one. With five trainers, 0 or 5
   * ids give the same text, while 2 ids give a count.
   */
  protected readonly trainersText = computed(() => {
    const { length } = this.form().trainer_ids;
    const isAll = length === 0 || length === this.trainers.rows().length;
    return isAll ? 'All trainers selected' : selectedCount(length, 'trainer');
  });

  constructor() {
    super();
    // Runs when the restrictions arrive. `#addRestrictions` reads and sets the form, so without
    // `untracked` the effect would depend on the form and run again after edits.
    effect(() => {
      const restrictions = this.restrictions.record();
      if (restrictions) untracked(() => this.#addRestrictions(restrictions));
    });
  }

  async ngOnEnter(): Promise<void> {
    const pageState = (this.navParams.state ?? {}) as PageState;
    const { template } = pageState;
    if (!template) {
      this.navParams.backRouter();
      return;
    }
    // Must come before `#toForm` and the loads, which take the default ids and the kind of
    // template from this state.
    this.#pageState.set(pageState);
    this.#opened.set(this.#toForm(template));
    this.errors.clear();
    // The loader covers the choices of trainers and payment categories. The restrictions load
    // alongside without it, so they don't keep the user from the rest of the form.
    await Promise.all([
      this.#loader.during(() => Promise.all([this.trainers.load(), this.paymentCategories.load()])),
      this.restrictions.renew(),
    ]);
  }

  /** Includes the booking restrictions if they are loaded. */
  #toForm(template: TemplateModel, restrictions: BookingRestrictions | null = null): TemplateForm {
    // With an empty list, the default is an empty id.
    const first = {
      category_id: this.categories()[0]?.id ?? '',
      location_id: this.locations()[0]?.id ?? '',
    };
    // Restrictions come last to override the values from the template. Spreading null adds
    // nothing, so the restriction fields then stay as `toForm` made them.
    return { ...toForm(template, first), ...(restrictions && toRestriction(template, restrictions)) };
  }

  #addRestrictions(restrictions: BookingRestrictions): void {
    const { template } = this.#pageState();
    // Restrictions can't be assigned to a form before a template has been opened.
    if (!template) return;
    const known = toRestriction(template, restrictions);
    // A restored draft already has its restrictions.
    const withKnown = (form: TemplateForm) => (form.restriction === null ? { ...form, ...known } : form);
    // The form is read before the opened values change and set afterwards, so edits made during
    // the loading survive. Both get the same restrictions, as otherwise their arrival would look
    // like an edit by the user.
    const form = this.form();
    this.#edited.opened.update(withKnown);
    this.form.set(withKnown(form));
  }

  /**
   * Asks for a class with 0 and for a session with 1. The id is left out for a new template: class
   * 7 gives `template_id` 7 and `is_session_tamplate` 0, a new session just the 1.
   */
  async #readRestrictions(template_id: string | null | undefined): Promise<BookingRestrictions> {
    const is_session_tamplate = this.isClass() ? 0 : 1;
    const question = { ...(template_id && { template_id }), is_session_tamplate };
    return payloadOf(await lastValueFrom(this.#events.getBookingRestrictions(question)));
  }

  /** The latest stored template, in the format of a save. */
  async #readLatest(id: string): Promise<ServerRecord> {
    // Loads the whole list and picks the template by id, as it may have changed or disappeared
    // since the page opened.
    const templates = await lastValueFrom<readonly TemplateModel[]>(this.#service().loadCatalogue());
    const template = requireFound(
      templates.find((other) => other.id === id),
      this.mode(),
    );
    // The restrictions aren't part of the template, so they are read separately. The result has
    // the same format as the opened and typed values, which lets the merge compare the three.
    return toSave(this.#toForm(template, await this.#readRestrictions(id)), this.isClass());
  }

  protected async restrictBooking(): Promise<void> {
    const { packages: packageIds, memberships: membershipIds, restriction: bookingOpt } = this.form();
    // If the restrictions haven't loaded, the modal gets undefined lists of packages and
    // memberships.
    const { packages, memberships } = this.restrictions.record() ?? {};
    const inputs = { packageIds, packages, membershipIds, memberships, bookingOpt };
    const chosen = (await this.#modal.openModal(EventRestrictBookingModalComponent, inputs))
      ?.bookingRestrictions;
    // Closing the modal without a choice leaves the form as it was.
    if (!chosen) return;
    // Changes the form, not the store: the choice is sent with the next save. The modal answers
    // with the names of the request, which are mapped to those of the form here.
    this.form.update((form) => ({
      ...form,
      restriction: chosen.restrict_booking_opts,
      packages: chosen.restrict_booking_package_ids,
      memberships: chosen.restrict_booking_membership_ids,
    }));
  }

  protected async assignTrainers(): Promise<void> {
    // Tries again if the trainers didn't load on entering. If this fails too, the modal stays
    // closed, because an empty list of trainers couldn't be told from a full selection.
    if (!this.trainers.isLoaded()) await this.#loader.during(this.trainers.load);
    if (!this.trainers.isLoaded()) return;
    const inputs = {
      trainers: this.trainers.rows(),
      selectedIds: this.form().trainer_ids,
      isShowSelectAll: true,
    };
    const result = await this.#modal.openModal(TrainerSelectionComponent, inputs);
    // Undefined if the modal was dismissed, which keeps the old selection. An empty array passes
    // the check below, so clearing the selection is stored as all trainers. With five trainers,
    // choosing 5 stores an empty list and choosing 2 stores those ids.
    const ids = result?.selectedIds;
    // An empty list means all trainers, including ones who join later.
    if (ids) this.template.trainer_ids.set(ids.length === this.trainers.rows().length ? [] : ids);
  }

  protected readonly save = async (): Promise<void> => {
    const form = this.form();
    // With missing fields, nothing is sent and the page stays open.
    if (!this.errors.check()) return;
    const { id } = form;
    const planned = this.isClass() ? 'Classes' : 'Sessions';
    // Compared before saving, against the price the form was opened with. The note about planned
    // events is added to the message for an existing template whose price the user changed.
    const isRepriced = form.rate !== this.#edited.opened().rate;
    const kept = isRepriced ? `. ${planned} already in the calendar keep their price` : '';
    // Works on three versions in the same format: the opened values, the typed ones and, for an
    // existing template, the stored ones that `read` fetches. From these it can tell the user's
    // edits from changes made elsewhere.
    const saved = await this.#merges.save({
      form: this.#edited,
      opened: toSave(this.#edited.opened(), this.isClass()),
      typed: toSave(form, this.isClass()),
      read: id !== null && (() => this.#readLatest(id)),
      send: (template) => this.#service().saveService(template),
      adds: id ? undefined : 'template',
      together: TOGETHER,
      names: NAMES,
      ok: form.id ? `${this.mode()} has been updated${kept}` : `New ${this.mode()} has been created`,
      refused: `Cannot save ${this.mode()}`,
      ignoresServiceText: true,
    });
    // Without a saved result the page stays open, so the typed values aren't lost.
    if (saved) await this.#close();
  };

  /**
   * Asks for confirmation before the request. If the user declines or the removal is refused, the
   * page stays open.
   */
  protected readonly remove = async (): Promise<void> => {
    const { id } = this.form();
    const removed = await this.store({
      ask: { message: `Are you sure you want to remove this ${this.mode()}?` },
      send: () => this.#service().deleteService(id ?? ''),
      rule: 'result',
      ok: `${this.modeSingle()} template successfully removed`,
      refused: `Cannot remove ${this.mode()}`,
      ignoresServiceText: true,
    });
    if (removed) await this.#close();
  };

  #close(): Promise<void> {
    // The mark is set before going back, so that the list can see it when it appears again. It
    // goes to the service of the edited kind, so the other list isn't affected.
    this.#service().markChanged();
    return this.back();
  }
}
