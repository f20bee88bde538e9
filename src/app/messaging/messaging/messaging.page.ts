/*
 * Lists the inbox and the sent messages, and opens, filters and writes messages for both the
 * business and clients. The chosen tab and client filter live in `messagesState`, and `list` reads
 * from there which rows to show and what to request. Opening a message loads its full record,
 * marks the row as read, lowers the unread count and then waits for the result of the details
 * dialog. That result decides whether the list is reloaded and whether the user goes on to book a
 * session.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { GENERIC_ERROR_MESSAGE } from '@core/constants/message.constants';
import { Choices } from '@core/data/choices';
import { PagedList } from '@core/data/paged-list';
import { RefusedRead } from '@core/data/read-reply';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { BasePage } from '@core/page/base-page';
import { ClientService } from '@core/people/client.service';
import { ClientSingleSelectionComponent } from '@core/people/client-single-selection.component';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { messagingState } from '@core/ui/header/messaging.state';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { MessageDetails } from '../details/message-details.component';
import { MessageModel } from '../message.model';
import { type MessageRecord, MessageService } from '../message.service';
import { type MessageTab, messagesState } from '../messages.state';
import { NewMessage } from '../new-message/new-message.component';
import { NewMessageToTrainer } from '../to-trainer/new-message-to-trainer.component';
import { MessageItemComponent } from './message-item.component';

/**
 * The keys double as the names of the lists in `messagesState` and as the type sent with the
 * request, so they must stay the same in all three places.
 */
const TABS = [
  { key: 'inbox', title: 'Inbox' },
  { key: 'sent', title: 'Sent' },
] as const;

/** The inbox and sent messages, for the business and for clients. */
@Component({
  selector: 'app-messaging',
  imports: [
    FilterButtonComponent,
    ListFrameComponent,
    MessageItemComponent,
    PageHeaderComponent,
    SearchBarComponent,
    SegmentComponent,
  ],
  template: `
    <app-page-header title="Messaging" [back]="back">
      @if (!isClient()) {
        <app-filter-button slot="end" [count]="filterId() ? 1 : 0" (click)="openClientFilter()" />
      }
      <div slot="below">
        <app-segment [options]="tabs" [chosen]="tab()" (chosenChange)="choose($event)" />
        <app-search-bar [pause]="500" [(text)]="list.text" />
      </div>
    </app-page-header>
    <app-list-frame
      [list]="list"
      searching="Searching message..."
      moreText="Loading more messages..."
      picture="assets/img/message_empty.svg"
      [text]="emptyText()"
      action="New message"
      (add)="write()"
    >
      @for (message of list.rows(); track message.message_id) {
        <app-message-item
          [message]="message"
          [photo]="photos().get(message.client_id)"
          (getOne)="open(message)"
        />
      }
    </app-list-frame>
  `,
})
export default class MessagingPage extends BasePage {
  readonly #clientService = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #messages = inject(MessageService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  readonly #toast = inject(ToastService);
  readonly #opening = new Guard();
  /** Where the user came from. Saved now, as the page of a new event also returns here. */
  readonly #origin = this.#state.previousRoute;

  protected readonly tabs = TABS;
  /**
   * Set again on each entry by `ngOnEnter`, so it is a signal and not a constant.
   */
  protected readonly isClient = signal(this.#storage.isClientApp());
  protected readonly tab = computed(() => this.#state.of(messagesState).activeTab());
  protected readonly filterId = computed(() => this.#state.of(messagesState).filterId());
  /**
   * Loaded only for the business. For clients the rows stay empty, and so does the map of photos.
   */
  readonly #clients = new Choices('clients', () => this.#clientService.getAll());
  protected readonly photos = computed(
    () => new Map(this.#clients.rows().map((client) => [client.id, client.photo_filename_webpath])),
  );
  /**
   * Pages are requested by the last ids already shown, not by a page number. `slice` picks the
   * list of the active tab, so each tab keeps its own rows.
   */
  protected readonly list = new PagedList<MessageModel>({
    slice: () => this.#state.of(messagesState)[this.tab()],
    dependsOn: () => this.filterId(),
    load: ({ before, text }) =>
      this.#messages.getList(this.tab(), {
        client_id: this.filterId(),
        last_message_id: lastId(before, false),
        last_sms_id: lastId(before, true),
        query: text.trim(),
      }),
    record: MessageModel,
    idOf: ({ message_id }) => message_id,
    // Keep loading until a page is empty.
    pageSize: 1,
    isQuiet: true,
  });
  /**
   * A search or a filter may be the reason for an empty list, so then the text doesn't claim that
   * the folder itself is empty.
   */
  protected readonly emptyText = computed(() => {
    if (this.list.text() || this.filterId()) return 'No messages found';
    return this.tab() === 'inbox' ? 'No messages in your inbox' : 'No messages in your sent folder';
  });
  protected readonly frame = viewChild.required(ListFrameComponent);

  constructor() {
    super();
    this.enterOnReturn();
  }

  /**
   * The inbox has to be marked as outdated before `list.enter()`, so that entering the list
   * already sees the mark.
   */
  async ngOnEnter(): Promise<void> {
    this.isClient.set(this.#storage.isClientApp());
    // Show the messages without waiting for the photos.
    if (!this.isClient()) void this.#clients.load();
    this.#refreshIfOutdated();
    await this.list.enter();
  }

  /** The unread badge may count messages that have arrived since the inbox was loaded. */
  #refreshIfOutdated(): void {
    const { unread, lastestUpdateUnread } = this.#state.of(messagingState);
    const { inbox } = this.#state.of(messagesState);
    // With 2 unread, a count from time 2000 and an inbox from time 1000, the inbox is outdated.
    // After `#countRead` the time of the count is 0 or less, so reading a message here doesn't
    // cause a reload by itself.
    if (unread() && lastestUpdateUnread() > inbox.lastestUpdateTime()) this.#state.markStale(inbox);
  }

  /**
   * `||` also replaces an empty route, not just a missing one.
   */
  protected readonly back = (): unknown => this.#nav.navigateBack(this.#origin || '/tabs/dashboard');

  /**
   * The tab is set before `enter()`, because the list finds its rows and its request through
   * `tab()`. No choice falls back to the inbox.
   */
  protected choose(tab: MessageTab | null): void {
    this.#state.of(messagesState).activeTab.set(tab ?? 'inbox');
    this.frame().scrollToTop();
    void this.list.enter();
  }

  protected async openClientFilter(): Promise<void> {
    const selectedId = this.filterId();
    const clients = await this.#loader.duringVisit(() => this.#clientService.getAll());
    const inputs = { clients, selectedId, isDismissAfterSelect: true, isShowSelectAll: true };
    const result = await this.#modal.openModal(ClientSingleSelectionComponent, inputs);
    // Without a result the current filter stays. A new value reaches the list through `dependsOn`.
    if (result) this.#state.of(messagesState).filterId.set(result.selectedId);
  }

  /**
   * Clients write to their trainer and need no list of recipients, so only the business loads the
   * clients first.
   */
  protected async write(): Promise<void> {
    if (this.isClient()) {
      await this.#modal.openModal(NewMessageToTrainer);
      return;
    }
    const clients = await this.#loader.duringVisit(() => this.#clientService.getAll());
    await this.#modal.openModal(NewMessage, { clients });
  }

  /**
   * Reads the message first and opens the dialog only if that worked. A failed read leaves the row
   * unread and the count as it was.
   */
  protected async open(message: MessageModel): Promise<void> {
    const details = await this.#opening.run(() => this.#read(message));
    if (!details) return;
    // Another trainer may have answered since the list was loaded.
    const { request_status = message.request_status } = details;
    // The default applies only if the record has no status at all; a null in it replaces the
    // status of the row. The model is rebuilt because the spread copies the fields but not the
    // getters, such as `label`.
    this.list.replaceRow(new MessageModel({ ...message, request_status, is_read: true }));
    // Looks at the row as it was before it was replaced. Opening the message again passes the new
    // row, which is read, so it isn't counted twice.
    if (!message.is_read) this.#countRead();
    const photo = this.photos().get(message.client_id);
    const result = await this.#modal.openModal(MessageDetails, { message, details, photo });
    if (!result) return;
    const { sessionApproved } = result;
    // Any result means that something was sent, removed or is to be booked, so the rows may be out
    // of date. When a session follows, the reload isn't awaited and the user moves on at once.
    if (!sessionApproved) return this.list.refreshInBackground();
    void this.list.refreshInBackground();
    // Has to be set before navigating, so that it is there when the event page opens.
    this.#navParams.state = { sessionApproved };
    await this.#nav.navigateForward('/event');
  }

  /**
   * Gives null if the server refused the message, after telling the user. Other errors are passed
   * on to the caller.
   */
  async #read({ message_id, message_type }: MessageModel): Promise<MessageRecord | null> {
    const request = this.#messages.getOneMessage(message_id, message_type);
    try {
      // The `await` matters: returning the promise itself would let a failure bypass the `catch`
      // below.
      return await this.#loader.duringVisit(() => lastValueFrom(request));
    } catch (error) {
      if (!(error instanceof RefusedRead)) throw error;
      this.#toast.danger(GENERIC_ERROR_MESSAGE);
      return null;
    }
  }

  /**
   * Lowers the badge without asking the server. The count stops at 0, and the time goes from 5000
   * to 0, then to -1 and -2 with each further message.
   */
  #countRead(): void {
    const { unread, lastestUpdateUnread } = this.#state.of(messagingState);
    unread.update((count) => Math.max(0, count - 1));
    // Makes the next visit load the count again. The time changes even if it is 0 already: this tells the header that a
    // count which is still loading may include this message.
    lastestUpdateUnread.update((time) => (time > 0 ? 0 : time - 1));
  }
}

/**
 * SMS and other messages have separate ids, so each kind needs its own starting point. For the
 * rows 9 (SMS), 8 (email) and 7 (SMS) the next page begins after SMS 7 and message 8. If a kind
 * has no rows yet the result is undefined, which `getList` leaves out of the request.
 */
const lastId = (rows: readonly MessageModel[], isSms: boolean): string | undefined =>
  rows.findLast((row) => row.is_sms === isSms)?.message_id;
