import { Component, inject } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { RequestedEvent, EVENT_NOT_IN_ACCOUNT } from '@app/events/requested-event';
import { EventListComponent } from '@app/events/event-list/event-list.component';
import { dashboardState } from '../dashboard.state';
import { DashboardEventsPage } from './dashboard-events-page';

/** Upcoming events. A tapped notification opens this page and then its event. */
@Component({
  selector: 'app-dashboard-upcoming',
  imports: [EventListComponent, FilterButtonComponent],
  templateUrl: './dashboard-events.html',
})
export default class DashboardUpcomingPage extends DashboardEventsPage {
  protected override get tab() {
    return 'upcoming' as const;
  }

  readonly #toast = inject(ToastService);

  /** The event from a notification. It may not be in the list, so it is loaded separately. */
  readonly #requestedEvent = new RequestedEvent(
    '/event',
    () => this.isOnTop(),
    async (id, isWanted) => {
      // The notification means that something has changed.
      this.state.markStale(this.state.of(dashboardState).upcoming);
      const event = await this.loader.during(() => this.events.find(id, true));
      if (!event && isWanted()) this.#toast.danger(EVENT_NOT_IN_ACCOUNT);
      return event;
    },
  );

  override ngOnEnter(): Promise<void> {
    void this.#requestedEvent.enter();
    return super.ngOnEnter();
  }
}
