/*
 * Offers the rules for session bookings, on top of the form data inherited from `AreaSection`.
 * Locations and session categories come from services and are requested on construction, while the
 * payment options are derived from the settings source. The approval choice is a view of one
 * boolean signal: a computed value turns it into a key, and the change handler turns the key back
 * into the boolean.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Choices } from '@core/data/choices';
import { ClientAreaSettingsModel } from '@core/people/client-area-settings.model';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { EventCategoryService } from '@app/events/event-category.service';
import { EventLocationService } from '@app/events/event-location.service';
import { AreaSection } from './area-section';
import { BookingLimitsComponent } from './booking-limits.component';
import { choicesIn } from './client-area-form';
import { MapFieldComponent } from './map-field.component';

const WITHOUT_APPROVAL = 'without_approval';
const WITH_APPROVAL = 'with_approval';

/** The rules for session bookings and requests. */
@Component({
  selector: 'app-session-rules',
  imports: [BookingLimitsComponent, FORM, IonIcon, MapFieldComponent, RetryComponent],
  templateUrl: './session-rules.component.html',
  styleUrl: './area-section.css',
  styles: `
    h3 {
      margin: 10px var(--side) 0;
      font: 700 16px/21px var(--ion-font-family);
    }

    .step {
      color: var(--text-2);
    }

    .step select {
      flex: none;
      color: var(--text);
    }

    .step ion-icon {
      flex: none;
      margin-left: -4px;
      color: var(--icon);
      font-size: 18px;
    }
  `,
})
export class SessionRulesComponent extends AreaSection {
  /**
   * The arrow function reads `#locations` only when the list loads, so it may stand above the
   * field that injects the service. Fields are initialised in order, so a direct call here would
   * fail.
   */
  protected readonly locations = new Choices('locations', () => this.#locations.getAll());
  protected readonly categories = new Choices('session categories', () => this.#categories.getAll(false));
  readonly #locations = inject(EventLocationService);
  readonly #categories = inject(EventCategoryService);

  protected readonly approvals = [
    { key: WITHOUT_APPROVAL, title: 'without my approval' },
    { key: WITH_APPROVAL, title: 'with my approval only (session request)' },
  ];
  protected readonly approval = computed(() =>
    this.data.allow_clients_book_without_approval() ? WITHOUT_APPROVAL : WITH_APPROVAL,
  );
  protected readonly payOptions = computed(() =>
    choicesIn(this.source()['signup_session_pay_options_array']),
  );
  protected readonly steps = ClientAreaSettingsModel.TIMESLOTS_INCREMENT;

  constructor() {
    super();
    // Neither load is awaited, so the two requests run side by side.
    void this.locations.load();
    void this.categories.load();
  }

  /**
   * A key other than `without_approval`, including null and undefined, stores false, which means
   * that approval is needed.
   */
  protected onApprovalChange(approval: string | null | undefined): void {
    this.data.allow_clients_book_without_approval.set(approval === WITHOUT_APPROVAL);
  }
}
