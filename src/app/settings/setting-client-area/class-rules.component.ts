/*
 * Edits the settings for booking classes online, all in the record shared with the other sections.
 * Independent switches are bound directly to their fields. The switch for the custom text goes
 * through `setSwitch`, because switching it off must also empty the text; otherwise the old text
 * would still be saved. The switch about credits is shown only while the waiting list is enabled,
 * and hiding it leaves its value in the record. The limits on booking times are left to the nested
 * component, which is told to use the class fields.
 */
import { Component, computed } from '@angular/core';
import { FORM } from '@core/ui/form';
import { AreaSection } from './area-section';
import { BookingLimitsComponent } from './booking-limits.component';
import { choicesIn } from './client-area-form';
import { MapFieldComponent } from './map-field.component';

/** The rules for class bookings. */
@Component({
  selector: 'app-class-rules',
  imports: [BookingLimitsComponent, FORM, MapFieldComponent],
  template: `
    <section>
      <h2 class="heading staying">Classes</h2>
      <app-map-field
        label="When clients try to sign up to a class online:"
        [choices]="payOptions()"
        [(chosen)]="data.signup_class_pay_options"
      />
      <app-switch-field [(isOn)]="data.display_class_left_spaces">
        <span slot="label"
          >Display how many <b>booking spaces</b> are left when clients view the Class Schedule</span
        >
      </app-switch-field>
      <app-switch-field [(isOn)]="data.disable_waiting_list">
        <span slot="label"
          >Disable the <b>Waiting</b> list feature, so clients cannot join a waiting list if a class is
          full</span
        >
      </app-switch-field>
      @if (!data.disable_waiting_list()) {
        <app-switch-field [(isOn)]="data.disallow_clients_join_to_waiting_list_without_credits">
          <span slot="label"
            >Do not allow customers to join the waiting list unless they have the <b>credits</b> that are
            required to book class.</span
          >
        </app-switch-field>
      }
      <app-switch-field [(isOn)]="data.book_multiple_classes">
        <span slot="label">Allow Clients to book <b>multiple classes</b> on the same time slots</span>
      </app-switch-field>
      <app-switch-field [isOn]="data.hasBookClassText()" (isOnChange)="setSwitch('hasBookClassText', $event)">
        <span slot="label"
          >Show the following custom text on the <b>Book Class Online</b> footer when clients book</span
        >
      </app-switch-field>
      @if (data.hasBookClassText()) {
        <app-field class="hanging">
          <textarea
            aria-label="Custom text for class bookings"
            placeholder="Enter custom book class text"
            [(ngModel)]="data.custom_book_class_text"
          ></textarea>
        </app-field>
      }
      <app-switch-field [(isOn)]="data.hide_schedule_rate">
        <span slot="label">Hide the <b>rate/cost</b> from the Class Schedule</span>
      </app-switch-field>
      <app-booking-limits kind="class" />
    </section>
  `,
  styleUrl: './area-section.css',
})
export class ClassRulesComponent extends AreaSection {
  /**
   * The options come with the settings, so they follow the source and not the edited fields. They
   * are sorted by id: a map with the keys "b" and "a" gives "a" first. Without a map the list is
   * empty.
   */
  protected readonly payOptions = computed(() => choicesIn(this.source()['signup_class_pay_options_array']));
}
