import { Component } from '@angular/core';

/** Grey bars in the layout of an event, shown while it loads. */
@Component({
  selector: 'app-event-skeleton-item-component',
  template: `
    <div class="row">
      <div class="time"><i></i><i class="second"></i></div>
      <i class="picture"></i>
      <div class="texts"><i></i><i class="second"></i></div>
    </div>
  `,
  styleUrls: ['../skeleton/skeleton.component.css', './event-skeleton.css'],
  host: { 'aria-hidden': 'true' },
})
export class EventSkeletonItemComponent {}
