import { Component, computed, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { stripData } from '@core/data/reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { TrainerSelectionComponent } from '@core/people/trainer-selection.component';
import { TrainerService } from '@core/people/trainer.service';
import { fields } from '@core/records/fields';
import { selectedCount } from '@core/records/selection-summary';
import { EditorPage } from '@core/page/editor-page';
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
import { PaymentCategoryService } from '@app/finances/payment-category.service';
import { EventRestrictBookingModalComponent } from '../restrict-booking/event-restrict-booking-modal.component';
import { ClassTmpService } from '../templates/class-tmp.service';
import { SessionTmpService } from '../templates/session-tmp.service';
import type { TemplateModel } from '../templates/template.model';
import { missing, toForm, toRestriction, toSave } from './template-form';

/** What the lists hand over. */
interface Handed {
  readonly template?: TemplateModel;
  readonly isClass?: boolean;
  readonly categories?: readonly EventCategoryModel[];
  readonly locations?: readonly EventLocationModel[];
}

/** Adds, changes or removes a session template or a class template. */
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
  readonly #modal = inject(ModalService);
  readonly #paymentCategories = inject(PaymentCategoryService);
  readonly #sessions = inject(SessionTmpService);
  readonly #trainers = inject(TrainerService);
  protected readonly state = inject(StateService);
  protected readonly home = '/tabs/services';

  readonly #handed = signal<Handed>({});
  protected readonly isClass = computed(() => Boolean(this.#handed().isClass));
  protected readonly categories = computed(() => this.#handed().categories ?? []);
  protected readonly locations = computed(() => this.#handed().locations ?? []);
  readonly #service = computed(() => (this.isClass() ? this.#classes : this.#sessions));
  protected readonly modeSingle = computed(() => (this.isClass() ? 'Class' : 'Session'));
  protected readonly mode = computed(() => `${this.#service().noun} template`);
  protected readonly title = computed(() => `${this.form().id ? 'Edit' : 'New'} ${this.mode()}`);

  protected readonly form = signal(toForm(this.#sessions.create(), { category_id: '', location_id: '' }));
  protected readonly template = fields(this.form);
  protected readonly errors = new FieldErrors(() => missing(this.form(), this.isClass()));
  protected readonly units = EventConstants.CANCEL_POLICY_TYPES;
  protected readonly trainers = new Choices('trainers', () => this.#trainers.getAll());
  protected readonly paymentCategories = new Choices('payment categories', () =>
    this.#paymentCategories.getAllWithDefault(),
  );
  protected readonly bookingRestrictions = signal<BookingRestrictions | null>(null);
  /** Whether it has been asked how clients may book, with or without an answer. */
  protected readonly isReady = signal(false);

  protected readonly trainersText = computed(() => {
    const { length } = this.form().trainer_ids;
    const isAll = length === 0 || length === this.trainers.rows().length;
    return isAll ? 'All trainers selected' : selectedCount(length, 'trainer');
  });

  async ngOnEnter(): Promise<void> {
    const handed = (this.navParams.state ?? {}) as Handed;
    const { template } = handed;
    if (!template) {
      this.navParams.backRouter();
      return;
    }
    this.#handed.set(handed);
    this.form.set(
      toForm(template, {
        category_id: this.categories()[0]?.id ?? '',
        location_id: this.locations()[0]?.id ?? '',
      }),
    );
    this.errors.clear();
    await Promise.all([
      this.#loader.during(() => Promise.all([this.trainers.load(), this.paymentCategories.load()])),
      this.#loadRestrictions(template),
    ]);
  }

  async #loadRestrictions(template: TemplateModel): Promise<void> {
    this.isReady.set(false);
    this.bookingRestrictions.set(null);
    const is_session_tamplate = this.isClass() ? 0 : 1;
    const question = { ...(template.id && { template_id: template.id }), is_session_tamplate };
    try {
      const reply = await lastValueFrom(this.#events.getBookingRestrictions(question));
      if (reply.error || !reply.result) return;
      const restrictions = stripData<BookingRestrictions>(reply);
      this.bookingRestrictions.set(restrictions);
      this.form.update((form) => ({ ...form, ...toRestriction(template, restrictions) }));
    } finally {
      this.isReady.set(true);
    }
  }

  protected async restrictBooking(): Promise<void> {
    const { packages: packageIds, memberships: membershipIds, restriction: bookingOpt } = this.form();
    const { packages, memberships } = this.bookingRestrictions() ?? {};
    const inputs = { packageIds, packages, membershipIds, memberships, bookingOpt };
    const chosen = (await this.#modal.openModal(EventRestrictBookingModalComponent, inputs))
      ?.bookingRestrictions;
    if (!chosen) return;
    this.form.update((form) => ({
      ...form,
      restriction: chosen.restrict_booking_opts,
      packages: chosen.restrict_booking_package_ids,
      memberships: chosen.restrict_booking_membership_ids,
    }));
  }

  protected async assignTrainers(): Promise<void> {
    if (!this.trainers.isLoaded()) await this.#loader.during(this.trainers.load);
    if (!this.trainers.isLoaded()) return;
    const inputs = {
      trainers: this.trainers.rows(),
      selectedIds: this.form().trainer_ids,
      isShowSelectAll: true,
    };
    const result = await this.#modal.openModal(TrainerSelectionComponent, inputs);
    const ids = result?.selectedIds;
    // Who joins the business later belongs to all trainers too, so no names are kept for all.
    if (ids) this.template.trainer_ids.set(ids.length === this.trainers.rows().length ? [] : ids);
  }

  protected readonly save = async (): Promise<void> => {
    const form = this.form();
    if (!this.isComplete(this.errors)) return;
    const saved = await this.store({
      send: () => this.#service().saveService(toSave(form, this.isClass())),
      ok: form.id ? `${this.mode()} has been updated` : `New ${this.mode()} has been created`,
      refused: `Cannot save ${this.mode()}`,
      isOwnText: true,
    });
    if (saved) await this.#leave();
  };

  protected readonly remove = async (): Promise<void> => {
    const { id } = this.form();
    const removed = await this.store({
      ask: { message: `Are you sure you want to remove this ${this.mode()}?` },
      send: () => this.#service().deleteService(id ?? ''),
      rule: 'result',
      ok: `${this.modeSingle()} template successfully removed`,
      refused: `Cannot remove ${this.mode()}`,
      isOwnText: true,
    });
    if (removed) await this.#leave();
  };

  #leave(): Promise<void> {
    this.#service().markChanged();
    return this.back();
  }
}
