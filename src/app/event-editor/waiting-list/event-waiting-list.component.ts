/*
 * Loads two lists for a class, the waiting clients and those whose move up failed, and joins them
 * with the known clients for names and photos. Both use the same entry type, whose `hasFailed`
 * decides which list is reloaded and how an entry is deleted. Writes go through `#manage`, except
 * for deleting a failed entry, and the lists are read again after a successful one. Bookings also
 * go into the draft, so that the rest of the event page can count them.
 */
import {
  Component,
  type TemplateRef,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { ReorderEndCustomEvent } from '@ionic/angular';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import { addIcons } from 'ionicons';
import {
  alertCircleOutline,
  ellipsisVertical,
  personAddOutline,
  reorderThreeOutline,
  trashOutline,
} from 'ionicons/icons';
import { type Observable, lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { rowsOf } from '@core/data/read-reply';
import type { Reply, ServerRecord } from '@core/data/reply';
import { type Write, WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import { ClientSingleSelectionComponent } from '@core/people/client-single-selection.component';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { moveItem } from '@core/records/move-item';
import { StateService } from '@core/state/state.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { newClashQuestion } from '@app/events/clash-question';
import { eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import type { EventDraft } from '../event/event-draft';
import type { EventLists } from '../event/event-lists';
import type { PlusTab } from '../event/event-page-state';
import {
  type SentWaiting,
  type WaitingClient,
  bookingQuestion,
  positionsOf,
  toFailed,
  toWaiting,
  withPhoto,
} from './waiting-client';

addIcons({ alertCircleOutline, ellipsisVertical, personAddOutline, reorderThreeOutline, trashOutline });

/**
 * Shared by both ways to book: assigning from the menu, and adding while a spot is free.
 */
const BOOKED = 'Client has been added to the class';

/** The waiting list of a class, and clients who couldn't be moved up. Changes here are saved immediately. */
@Component({
  selector: 'app-event-waiting-list-component',
  imports: [ClientAvatarComponent, IonIcon, IonReorder, IonReorderGroup, PlainDirective, RetryComponent],
  templateUrl: './event-waiting-list.component.html',
  styleUrl: './event-waiting-list.component.css',
})
export class EventWaitingListComponent implements PlusTab {
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly draft = input.required<EventDraft>();
  readonly lists = input.required<EventLists>();

  /**
   * The class id is read inside the callback, as the required `draft` input has no value yet while
   * fields are initialised.
   */
  protected readonly waiting = new Choices('waiting list', () =>
    this.#read(this.#events.getWaitingList(this.#classId), toWaiting),
  );
  /**
   * Entries get the client's id as `id` and keep their own as `list_id`: a row with id "9" and
   * client_id "4" becomes id "4", list_id "9".
   */
  protected readonly failed = new Choices('clients who could not be moved', () =>
    this.#read(this.#events.getWaitingListFailed(this.#classId), toFailed),
  );
  readonly #both = [this.waiting, this.failed];
  protected readonly isLoaded = computed(() => this.#both.every((list) => list.isLoaded()));
  /**
   * Not the opposite of `isLoaded`: if one list has failed and the other is done, both are false.
   */
  protected readonly isLoading = computed(() =>
    this.#both.some((list) => !list.isLoaded() && !list.hasFailed()),
  );
  readonly #clients = computed(() => this.lists().clients.rows());
  protected readonly shownWaiting = computed(() => this.#withPhotos(this.waiting));
  protected readonly shownFailed = computed(() => this.#withPhotos(this.failed));

  protected readonly menuHead = viewChild.required<TemplateRef<unknown>>('menuHead');
  protected readonly chosen = signal<ReturnType<typeof withPhoto> | null>(null);

  constructor() {
    // Reload with the event, as clients move up when a spot becomes free. Also reload after an error, as a client may
    // have left the list.
    effect(() => {
      // These two reads only make the effect run again when the record or the refusal time
      // changes. The loads are untracked, as signals read while loading would otherwise trigger
      // further loads.
      this.draft().record();
      this.#state.globalState.latestRefusalTime();
      for (const list of this.#both) untracked(() => void list.load());
    });
    // Waits for both lists, so that the count never covers just one of them. 3 waiting and 1
    // failed give 4.
    effect(() => {
      if (this.isLoaded())
        this.draft().waitingCount.set(this.waiting.rows().length + this.failed.rows().length);
    });
  }

  get #classId(): string {
    return this.draft().record().id ?? '';
  }

  get #words() {
    return eventWords(this.draft().form().is_class);
  }

  /**
   * A failed request rejects here, and the list that called it has to deal with that.
   */
  async #read(reply: Observable<Reply>, toEntry: (row: SentWaiting) => WaitingClient) {
    return rowsOf<SentWaiting>(await lastValueFrom(reply)).map(toEntry);
  }

  /**
   * Runs again when the entries or the clients change, so photos appear even if the clients arrive
   * later. Entries without a known client keep their own name.
   */
  #withPhotos(list: Choices<WaitingClient>) {
    return list.rows().map((entry) => withPhoto(entry, this.#clients()));
  }

  canAdd(): boolean {
    return true;
  }

  /**
   * Offers the clients who are not yet on a list or in the class, then adds the chosen one. The
   * server may book the client instead, which only shows in the lists afterwards.
   */
  async add(): Promise<void> {
    const { clients } = this.lists();
    const needed = [...this.#both, clients];
    // Loads just what is missing. If something still fails to load, the method stops, as it
    // couldn't tell who is already taken.
    const open = needed.filter((list) => !list.isLoaded());
    if (open.length) await this.#loader.during(() => Promise.all(open.map((list) => list.load())));
    if (!needed.every((list) => list.isLoaded())) return;
    const { bookedIds, form } = this.draft();
    const ids = this.#both.flatMap((list) => list.rows().map(({ id }) => id));
    // With 1 waiting, 2 failed, 3 booked and 4 selected in the form, only client 5 of 1 to 5 is
    // offered.
    const taken = new Set([...ids, ...bookedIds(), ...form().clientSelected]);
    const result = await this.#modal.openModal(ClientSingleSelectionComponent, {
      clients: clients.rows().filter(({ id }) => !taken.has(id)),
      isConfirmHasChanges: true,
      eventModeUC: this.#words.title,
      isWaitingList: true,
    });
    // Clients may have been added there. Reload, as the result only has the clients passed to the modal.
    if (result?.clients) void clients.load();
    const client_id = result?.selectedId;
    if (!client_id) return;
    if (!(await this.#manage('add_client', { client_id }))) return;
    // Has to finish before the check below, which takes a client found in neither list as booked.
    // A list that failed to load proves nothing, so the client then counts as waiting.
    await this.#reload(...this.#both);
    // If there was a free spot, the client was booked straight away.
    const isBooked = this.#both.every(
      (list) => !list.hasFailed() && list.rows().every(({ id }) => id !== client_id),
    );
    if (isBooked) this.#book(client_id);
    this.#toast.info(isBooked ? BOOKED : 'Client has been added to this waiting list');
  }

  protected async open(entry: ReturnType<typeof withPhoto>): Promise<void> {
    this.chosen.set(entry);
    await this.#menu.open(this.menuHead(), [
      { text: 'Assign to class', icon: 'person-add-outline', act: () => this.#assign(entry) },
      { text: 'Delete', icon: 'trash-outline', isDanger: true, act: () => this.#remove(entry) },
    ]);
  }

  /**
   * Asks first, and the question mentions a larger class if it is full: 12 booked of 12 spots asks
   * to increase to 13. Nothing changes here unless the write succeeds.
   */
  async #assign(entry: WaitingClient): Promise<void> {
    const { id, list_id, hasFailed } = entry;
    const { bookedIds, stored } = this.draft();
    const { mode, title } = this.#words;
    const spots = stored().class_max_number ?? 0;
    // `is_list_failed` is only sent for failed entries, as spreading `false` adds no field.
    // `clashes_seen` starts at 0, and an answer of the same name would replace it, as `#manage`
    // puts answers last.
    const fields = { list_id, clashes_seen: 0, ...(hasFailed && { is_list_failed: true }) };
    const booked = await this.#manage('add_to_class', fields, BOOKED, {
      ask: {
        header: `Add Client to the ${title}`,
        message: bookingQuestion(entry, title, bookedIds().length, spots),
      },
      questionIn: newClashQuestion,
      refused: `Unable to add client to the ${mode}`,
    });
    if (!booked) return;
    this.#book(id);
    // The entry was in one list only, so the other needn't be loaded.
    await this.#reload(hasFailed ? this.failed : this.waiting);
  }

  /**
   * Adds the client to the booked ids in the draft without loading the event again.
   */
  #book(id: string): void {
    this.draft().syncBooked([...this.draft().bookedIds(), id]);
    this.#state.markEventsChanged();
  }

  async #remove({ id, list_id, name, hasFailed }: WaitingClient): Promise<void> {
    const ask = {
      header: 'Remove Client',
      message: markup`Are you sure you want to remove ${name} client from the waiting list?`,
    };
    const ok = 'Client has been removed from the list';
    const removed = hasFailed
      ? await this.#writes.runWrite({
          ask,
          // Takes the client's id, while removing from the waiting list takes the entry's
          // `list_id`.
          send: () => this.#events.deleteWaitingListFailed(this.#classId, id),
          rule: 'result',
          ok,
        })
      : await this.#manage('remove', { list_id }, ok, { ask });
    if (removed) await this.#reload(hasFailed ? this.failed : this.waiting);
  }

  protected async order({ detail }: ReorderEndCustomEvent): Promise<void> {
    // Ends the drag without letting Ionic move the elements, as the order on screen comes from
    // `rows`. Needed even if the entry was dropped where it started.
    detail.complete(false);
    if (detail.from === detail.to) return;
    const before = this.waiting.rows();
    const after = moveItem(before, detail.from, detail.to);
    // A load that is still running would bring back the old order.
    this.waiting.dropLoad();
    // Shows the new order before it is saved. If saving fails, `before` is put back.
    this.waiting.rows.set(after);
    // The whole order is sent, not just the moved entry: moving c to the front of a, b, c gives c
    // 1, a 2 and b 3.
    const fields = { list_numbers: positionsOf(after) };
    // Others may have joined or left the list.
    if (await this.#manage('sort_order', fields, 'New clients order has been saved'))
      void this.waiting.reloadQuietly();
    else this.waiting.rows.set(before);
  }

  /**
   * Later fields win: answers to a question override `fields`, and `send` and `ok` override
   * anything of that name in `more`.
   */
  #manage(mode: string, fields: ServerRecord, ok?: string, more: Partial<Write> = {}) {
    const send = (answers: ServerRecord) =>
      this.#events.manageWaitingList({ mode, class_id: this.#classId, ...fields, ...answers });
    return this.#writes.runWrite({ ...more, send, ok });
  }

  /**
   * Keeps the loader up until the slowest list is done.
   */
  #reload(...lists: readonly Choices<WaitingClient>[]) {
    return this.#loader.during(() => Promise.all(lists.map((list) => list.load())));
  }
}
