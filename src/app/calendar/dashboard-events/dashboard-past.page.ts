/*
 * Binds the shared events page to the past tab. The getter's value makes the base class use the
 * slice, request, trainer filter and descending order of past events.
 */
import { Component } from '@angular/core';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { EventListComponent } from '@app/events/event-list/event-list.component';
import { DashboardEventsPage } from './dashboard-events-page';

/** Past events to reconcile, latest first. */
@Component({
  selector: 'app-dashboard-past',
  imports: [EventListComponent, FilterButtonComponent],
  templateUrl: './dashboard-events.html',
})
export default class DashboardPastPage extends DashboardEventsPage {
  protected override get tab() {
    return 'past' as const;
  }
}
