import { Component } from '@angular/core';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { AskedEvent } from '@app/events/asked-event';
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

  /** It may be further down than the list has got, or of another trainer. */
  readonly #asked = new AskedEvent(
    '/event',
    () => this.isOnTop(),
    (id) => {
      // The notification tells of a change.
      this.state.markStale(this.state.of(dashboardState).upcoming);
      return this.loader.during(() => this.events.find(id));
    },
  );

  override ngOnEnter(): Promise<void> {
    void this.#asked.enter();
    return super.ngOnEnter();
  }
}
