/*
 * Shows a client's bookings in two tabs, each with its own paged list. The loaded bookings and the
 * active tab live in the shared `clientEvents` state, and `list` follows the active tab. Entering
 * the page and switching tabs therefore both come down to entering whichever list is current.
 */
import { Component, computed, inject } from '@angular/core';
import { PagedList } from '@core/data/paged-list';
import { ClientPage } from '@core/page/client-page';
import { compare } from '@core/records/objects';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavService } from '@core/utilities/nav.service';
import { EventListComponent } from '@app/events/event-list/event-list.component';
import { EventRowLists } from '@app/events/event-row/event-row-lists';
import { EventModel } from '@app/events/event.model';
import { ClientRecordService } from '../client-record.service';
import { clientEvents } from '../clients.state';

const TABS = [
  { key: 'upcoming', title: 'Upcoming' },
  { key: 'past', title: 'Past' },
] as const;
type Tab = (typeof TABS)[number]['key'];

/** A client's bookings. */
@Component({
  selector: 'app-clients-events',
  imports: [EventListComponent, PageHeaderComponent, SegmentComponent],
  template: `
    <app-page-header title="Bookings" [subtitle]="clientName()" [back]="back">
      <app-segment slot="below" [options]="tabs" [chosen]="tab()" (chosenChange)="choose($event)" />
    </app-page-header>
    <app-event-list
      [list]="list()"
      [lists]="lists"
      [tab]="tab()"
      [text]="'No ' + tab() + ' bookings found'"
      [action]="tab() === 'past' ? '' : 'New booking'"
      (add)="gotoCalendar()"
    />
  `,
})
export default class ClientsEventsPage extends ClientPage {
  readonly #records = inject(ClientRecordService);
  readonly #nav = inject(NavService);

  protected readonly tabs = TABS;
  protected readonly lists = new EventRowLists();
  /**
   * Built from `#records` while the fields are initialized, so `#records` has to be declared
   * above. The two load methods are handed over as bare references and later called without their
   * service, so they must not depend on `this`.
   */
  readonly #bookings = {
    upcoming: this.#listOf('upcoming', this.#records.getUpcomingEvents),
    past: this.#listOf('past', this.#records.getPastEvents),
  };
  protected readonly tab = computed(() => this.state.of(clientEvents).activeTab());
  protected readonly list = computed(() => this.#bookings[this.tab()]);

  protected readonly back = (): unknown => this.#nav.navigateBack('/clients-setting');

  protected onClientEnter(): Promise<void> {
    this.lists.enter();
    return this.list().enter();
  }

  /**
   * The tab is set first because `list()` is computed from it: the other way round, the list being
   * left would be entered. A null choice falls back to the upcoming bookings.
   */
  protected choose(tab: Tab | null): void {
    this.state.of(clientEvents).activeTab.set(tab ?? 'upcoming');
    void this.list().enter();
  }

  protected gotoCalendar(): void {
    // Has to be in place before navigating, as it tells the calendar which client to book for.
    this.navParams.state = { clientId: this.client().id, isOpenBooking: true };
    void this.#nav.navigateForward('/tabs/calendar');
  }

  #listOf(tab: Tab, load: ClientRecordService['getPastEvents']): PagedList<EventModel> {
    return new PagedList<EventModel>({
      slice: () => this.state.of(clientEvents)[tab],
      // The client's id is read at each load, not when the list is built, so the same list serves
      // whichever client is open.
      load: ({ page }) => load(this.client().id, page),
      record: EventModel,
      // Keeps loading until a page is empty.
      pageSize: 1,
      // `toSorted` returns a new array, so the bookings passed in keep their order.
      arrange: (events) => events.toSorted((a, b) => compare(a.date, b.date)),
    });
  }
}
