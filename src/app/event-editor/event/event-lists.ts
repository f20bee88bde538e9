import { computed, effect, inject, untracked } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { choicesFor } from '@core/data/cached-list';
import { Choices } from '@core/data/choices';
import { OneRecord } from '@core/data/one-record';
import { RefusedRead } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { BusinessService } from '@core/people/business.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { NotifyClientsService } from '@core/people/notify-clients.service';
import { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { StorageService } from '@core/session/storage.service';
import { ClassTmpService } from '@app/catalogue/templates/class-tmp.service';
import { SessionTmpService } from '@app/catalogue/templates/session-tmp.service';
import type { TemplateModel } from '@app/catalogue/templates/template.model';
import type { TemplateService } from '@app/catalogue/templates/template.service';
import { EventCategoryService } from '@app/events/event-category.service';
import { EventClientsChoice, areAllIn } from '@app/events/event-clients-choice.service';
import { EventLocationService } from '@app/events/event-location.service';
import { onlyClient } from './event-clients';
import type { EventDraft } from './event-draft';
import { type CalendarRights, getTrainersForSelection } from './new-event';

/** The options of the event page's forms. Each list loads separately, and most are cached on the phone. */
export class EventLists {
  readonly #business = inject(BusinessService);
  readonly #categories = inject(EventCategoryService);
  readonly #choice = inject(EventClientsChoice);
  readonly #classes = inject(ClassTmpService);
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #locations = inject(EventLocationService);
  readonly #notices = inject(NotifyClientsService);
  readonly #sessions = inject(SessionTmpService);
  readonly #trainers = inject(TrainerService);
  readonly #ownId = inject(StorageService).getUserField('trainer_id') ?? null;

  readonly trainers = new Choices('trainers', () => this.#trainers.getAll());
  readonly clients = new Choices('clients', () =>
    this.draft.isNew()
      ? this.#clients.getAll()
      : this.#choice.readClients(this.draft.record, this.draft.bookedIds),
  );
  readonly categories = new Choices('categories', async () =>
    choicesFor(await this.#categories.getAllWithRemoved(), this.draft.record().category_id),
  );
  readonly locations = new Choices('locations', async () =>
    choicesFor(await this.#locations.getAllWithRemoved(), this.draft.record().location_id),
  );
  readonly classTemplates = new Choices('class templates', () => latest(this.#classes));
  readonly sessionTemplates = new Choices('session templates', () => latest(this.#sessions));
  /** The business's default notifications. The form also works without them. */
  readonly notices = new OneRecord('notification settings', () => this.#notices.getAll());
  readonly all = [
    this.trainers,
    this.clients,
    this.categories,
    this.locations,
    this.classTemplates,
    this.sessionTemplates,
  ];
  /**
   * All clients, or only those booked for this event until the list has loaded. The event has their names, but doesn't say who
   * can be notified, so include everybody.
   */
  readonly knownClients = computed((): readonly ClientModel[] => {
    if (this.clients.isLoaded()) return this.clients.rows();
    const reachable = { has_email: true, has_phone: true };
    return this.draft
      .record()
      .event_clients.map(({ client_info }) => new ClientModel({ ...client_info, ...reachable }));
  });
  /** Whether everything needed for a new event's defaults has loaded. */
  readonly hasDefaults = computed(() => {
    const isForClient = this.draft.stored().clientSelected.length > 0;
    const lists = [this.trainers, this.categories, this.locations, ...(isForClient ? [this.clients] : [])];
    return lists.every((list) => list.isLoaded()) && (this.notices.isLoaded() || this.notices.hasFailed());
  });

  readonly rights: CalendarRights = {
    ownId: this.#ownId,
    canEditAll: this.#business.trainerAllowed(TrainerConstants.CALENDAR_ALL_EDIT_PERMISSION),
    canEditOwn: this.#business.trainerAllowed(TrainerConstants.CALENDAR_OWN_EDIT_PERMISSION),
  };
  /** The trainers that the user can assign. For read-only events all, so that the current one is included. */
  readonly eventTrainers = computed(() => {
    const all = [new TrainerModel(TrainerModel.NO_ASSIGNED_TRAINER), ...this.trainers.rows()];
    return this.draft.record().disabled_edition ? all : getTrainersForSelection(all, this.rights);
  });
  readonly timeslotTrainers = computed(() =>
    getTrainersForSelection(this.#trainers.getAllActiveTrainer(this.trainers.rows()), this.rights),
  );

  constructor(private readonly draft: EventDraft) {
    // Clients who book while the page is open may be new, or those of another trainer.
    effect(() => {
      const ids = this.draft.bookedIds();
      untracked(() => {
        if (this.clients.isLoaded() && !areAllIn(this.clients.rows(), ids)) void this.clients.load();
      });
    });
  }

  async load(): Promise<void> {
    await Promise.all([...this.all, this.notices].map((list) => list.load()));
  }

  /** The clients for a question that names them. Loads them again if that has failed. */
  async clientsToName(): Promise<readonly ClientModel[]> {
    if (!this.clients.isLoaded()) await this.#loader.duringVisit(this.clients.load);
    // A new event doesn't have any names.
    if (!this.clients.isLoaded() && this.draft.isNew()) throw new RefusedRead(this.clients.refusal());
    return this.knownClients();
  }

  /** Call this after a save was refused. A colleague may have deleted an option, so the next event loads the lists again. */
  refresh(): void {
    for (const list of [this.#categories, this.#locations, this.#classes, this.#sessions])
      void list.refreshStorage();
  }

  /** Call this before a session gets the price of its only client, as the phone's copy may be older. */
  async refreshClient(ids: readonly string[]): Promise<void> {
    const { rows } = this.clients;
    const client = onlyClient(ids, rows());
    if (!client || !this.#business.trainerAllowed(TrainerConstants.CLIENTS_PERMISSION)) return;
    const latest = await this.#loader.during(() => this.#clients.readLatest(client));
    rows.update((clients) => clients.map((other) => (other === client ? latest : other)));
  }
}

/** Events get the price of their template, so it must not come from the phone's copy. */
async function latest<T extends TemplateModel>(templates: TemplateService<T>): Promise<readonly T[]> {
  await templates.refreshStorage();
  return templates.getAllWithDefault();
}
