/*
 * Supplies packages and the matching noun to the inherited selection, which uses the same template
 * as the memberships.
 */
import { Component, input } from '@angular/core';
import type { RequiredService } from '@app/events/booking-restrictions';
import { SELECTION_IMPORTS, ServiceMultiSelection } from './service-multi-selection';

@Component({
  selector: 'app-package-multi-selection-component',
  imports: SELECTION_IMPORTS,
  templateUrl: './service-multi-selection.html',
})
export class PackageMultiSelectionComponent extends ServiceMultiSelection {
  readonly packages = input<readonly RequiredService[] | null>();
  protected readonly noun = 'package';
  /**
   * Must stay below `packages`, because class fields are initialized from top to bottom.
   */
  protected readonly services = this.packages;
}
