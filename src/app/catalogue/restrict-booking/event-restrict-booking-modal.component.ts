/*
 * Lets the user pick one of four ways to restrict online bookings and, for one of them, the
 * packages and memberships that count. The inputs fill an edited form, the switches and the two
 * pickers change that form, and saving closes the modal with its whole content as the result. The
 * switches work like radio buttons: the chosen one is disabled, and choosing another replaces the
 * value. The id lists aren't touched by that, so they stay in the result even if another option is
 * chosen.
 */
import { Component, inject, input } from '@angular/core';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { selectedCount } from '@core/records/selection-summary';
import { FieldComponent } from '@core/ui/field/field.component';
import { LinkFieldComponent } from '@core/ui/field/link-field.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { RequiredService } from '@app/events/booking-restrictions';
import { MembershipMultiSelectionComponent } from './membership-multi-selection.component';
import { PackageMultiSelectionComponent } from './package-multi-selection.component';

/** The booking restrictions, with the field names of events. */
export interface ChosenRestrictions {
  /**
   * Holds a value from OPTIONS once the user has picked one. A different value passed in by the
   * opener would leave all the switches off.
   */
  readonly restrict_booking_opts: string;
  readonly restrict_booking_package_ids: readonly string[];
  readonly restrict_booking_membership_ids: readonly string[];
}

/**
 * The template compares with 'payment_only' and 'package_membership' by their text, so a changed
 * value has to be changed there too.
 */
const OPTIONS = [
  { value: 'none', title: 'None (default rules apply)', help: '' },
  {
    value: 'payment_only',
    title: 'Payment only',
    help: 'Bookings can only be made using a payment method',
  },
  {
    value: 'package_membership',
    title: 'Only allow specific package/membership',
    help: 'Bookings can only be made using the specified <br/>Package or Membership',
  },
  {
    value: 'no_payment_free',
    title: 'No payment/package/membership required (free)',
    help: 'Free bookings can be made without any Payment, Package or Membership',
  },
] as const;

/** Selects how clients can book online. The page that opened it saves the choice. */
@Component({
  selector: 'app-event-restrict-booking-modal-component',
  imports: [FieldComponent, LinkFieldComponent, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Online booking restrictions" [mayLeave]="edited.mayLeave">
      @for (option of options; track option.value) {
        @let isOn = chosen.restrict_booking_opts() === option.value;
        <app-field [label]="option.title" [help]="option.help" [isShort]="true">
          <input
            type="checkbox"
            class="switch"
            role="switch"
            [checked]="isOn"
            [disabled]="isOn || (option.value === 'payment_only' && isFree())"
            (change)="chosen.restrict_booking_opts.set(option.value)"
          />
        </app-field>
        @if (isOn && option.value === 'package_membership') {
          @if (!packages()?.length && !memberships()?.length) {
            <p class="form-note">No package or membership found to select</p>
          }
          @if (packages()?.length) {
            <app-link-field
              label="Packages"
              [value]="countText(packages(), chosen.restrict_booking_package_ids(), 'Package')"
              (follow)="choosePackages()"
            />
          }
          @if (memberships()?.length) {
            <app-link-field
              label="Memberships"
              [value]="countText(memberships(), chosen.restrict_booking_membership_ids(), 'Membership')"
              (follow)="chooseMemberships()"
            />
          }
        }
      }
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
  styles: `
    /* The selected option can't be switched off, only replaced, so it shouldn't look disabled. */
    input:checked:disabled {
      opacity: 1;
    }
  `,
})
export class EventRestrictBookingModalComponent {
  readonly #modal = inject(ModalService);

  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly bookingRestrictions: ChosenRestrictions;
  }>();
  /** The price of a spot. Null or 0 is free; undefined if the price doesn't matter. */
  readonly rate = input<number | string | null>();
  readonly bookingOpt = input<string | null>('');
  /**
   * Null, undefined and an empty list are treated alike: the link to the picker is hidden. If
   * there are no memberships either, a note says that there's nothing to select.
   */
  readonly packages = input<readonly RequiredService[] | null>();
  readonly packageIds = input<readonly string[] | null>([]);
  readonly memberships = input<readonly RequiredService[] | null>();
  readonly membershipIds = input<readonly string[] | null>([]);

  protected readonly options = OPTIONS;
  /**
   * The start values are read through a function, as the inputs aren't set yet during
   * construction. An empty or missing option becomes 'none', and null lists become empty ones, so
   * the pickers and counts get real arrays.
   */
  protected readonly edited = new EditedForm<ChosenRestrictions>('booking restriction', {
    opened: () => ({
      restrict_booking_opts: this.bookingOpt() || 'none',
      restrict_booking_package_ids: this.packageIds() ?? [],
      restrict_booking_membership_ids: this.membershipIds() ?? [],
    }),
    save: () => this.save(),
  });
  protected readonly chosen = fields(this.edited.form);

  /** Leaves out what has been removed from the catalogue since, as nobody can book with it. */
  protected countText(
    offered: readonly RequiredService[] | null | undefined,
    ids: readonly string[],
    noun: string,
  ): string {
    // If a and b are offered and b and c are chosen, the count is 1. The ids in the form aren't
    // changed, so c is still part of the result. Without an offered list, the count is 0.
    return selectedCount(offered?.filter(({ id }) => ids.includes(id)).length ?? 0, noun, 'Selected');
  }

  protected isFree(): boolean {
    // Undefined gives false, so 'Payment only' can be chosen. Null, 0 and '0.00' give true, and so
    // does text that isn't a number, because NaN isn't greater than 0. This just blocks the
    // switch: if the option is already chosen, it stays chosen.
    return this.rate() !== undefined && !(Number(this.rate()) > 0);
  }

  protected async choosePackages(): Promise<void> {
    const inputs = { packages: this.packages(), selectedIds: this.chosen.restrict_booking_package_ids() };
    const result = await this.#modal.openModal(PackageMultiSelectionComponent, inputs);
    // Without a result the earlier ids stay. Otherwise the returned ids replace the list as a
    // whole, and they remain in the form until the modal is saved.
    if (result) this.chosen.restrict_booking_package_ids.set(result.selectedIds);
  }

  protected async chooseMemberships(): Promise<void> {
    const inputs = {
      memberships: this.memberships(),
      selectedIds: this.chosen.restrict_booking_membership_ids(),
    };
    const result = await this.#modal.openModal(MembershipMultiSelectionComponent, inputs);
    if (result) this.chosen.restrict_booking_membership_ids.set(result.selectedIds);
  }

  /**
   * An arrow function in a field, because the footer receives it as a value and this must still
   * refer to the component. The form's own save callback calls it as well, so both ways of saving
   * return the same result. Nothing here waits for the modal to close, hence void.
   */
  protected readonly save = (): void => {
    void this.handle.dismiss({ dismissed: true, bookingRestrictions: this.edited.form() });
  };
}
