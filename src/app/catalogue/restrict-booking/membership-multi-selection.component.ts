/*
 * Supplies memberships and the matching noun to the inherited selection, which uses the same
 * template as the packages.
 */
import { Component, input } from '@angular/core';
import type { RequiredService } from '@app/events/booking-restrictions';
import { SELECTION_IMPORTS, ServiceMultiSelection } from './service-multi-selection';

@Component({
  selector: 'app-membership-multi-selection-component',
  imports: SELECTION_IMPORTS,
  templateUrl: './service-multi-selection.html',
})
export class MembershipMultiSelectionComponent extends ServiceMultiSelection {
  readonly memberships = input<readonly RequiredService[] | null>();
  protected readonly noun = 'membership';
  /**
   * Must stay below `memberships`, because class fields are initialized from top to bottom.
   */
  protected readonly services = this.memberships;
}
