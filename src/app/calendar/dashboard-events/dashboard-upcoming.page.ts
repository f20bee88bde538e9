import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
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
  readonly #navParams = inject(NavParamsService);
  /** The event that was asked for last, until it opens. */
  readonly #wanted = signal<string | null>(null);

  protected override get tab() {
    return 'upcoming' as const;
  }

  constructor() {
    super();
    // While the page is open, no navigation leads to it.
    this.state.triggerState.pipe(takeUntilDestroyed()).subscribe((told) => {
      if (told?.eventId && this.isOnTop()) void this.#openEvent(told.eventId);
    });
  }

  override ngOnEnter(): Promise<void> {
    const eventId = this.#navParams.state?.['eventId'];
    if (eventId) void this.#openEvent(String(eventId));
    return super.ngOnEnter();
  }

  /** It may be further down than the list has got, or of another trainer. */
  async #openEvent(id: string): Promise<void> {
    if (this.#wanted() === id) return;
    this.#wanted.set(id);
    // The notification tells of a change.
    this.state.markStale(this.state.of(dashboardState).upcoming);
    try {
      const event = await this.loader.during(() => this.events.find(id));
      if (this.#wanted() !== id || !this.isOnTop()) return;
      this.#navParams.state = event ? { event } : null;
      if (event) await this.nav.navigateForward('/event');
    } finally {
      if (this.#wanted() === id) this.#wanted.set(null);
      // What was handed over is done with, whatever came of it.
      if (this.#navParams.state?.['eventId'] === id) this.#navParams.state = null;
    }
  }
}
