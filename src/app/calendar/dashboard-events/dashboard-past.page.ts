import { Component } from '@angular/core';
import { DayListComponent } from '@core/ui/day-list/day-list.component';
import { FilterButtonComponent } from '@core/ui/filter-button/filter-button.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { EventItemComponent } from '@app/events/event-row/event-item.component';
import { DashboardEventsPage } from './dashboard-events-page';

/** What has been held and waits to be reconciled, the latest first. */
@Component({
  selector: 'app-dashboard-past',
  imports: [DayListComponent, EventItemComponent, FilterButtonComponent, ListFrameComponent],
  templateUrl: './dashboard-events.html',
})
export default class DashboardPastPage extends DashboardEventsPage {
  protected override get tab() {
    return 'past' as const;
  }
}
