import { Component, inject } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { AskedEvent, NOT_HERE } from '@app/events/asked-event';
import { EventListComponent } from '@app/events/event-list/event-list.component';
import { dashboardState } from '../dashboard.state';
import { DashboardEventsPage } from './dashboard-events-page';

/** What the day brings. A tapped notification leads here too, and on to its event. */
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

  /** It may be further down than the list has got, or of another trainer. */
  readonly #asked = new AskedEvent(
    '/event',
    () => this.isOnTop(),
    async (id, isWanted) => {
      // The notification tells of a change.
      this.state.markStale(this.state.of(dashboardState).upcoming);
      const event = await this.loader.during(() => this.events.find(id, true));
      if (!event && isWanted()) this.#toast.danger(NOT_HERE);
      return event;
    },
  );

  override ngOnEnter(): Promise<void> {
    void this.#asked.enter();
    return super.ngOnEnter();
  }
}
