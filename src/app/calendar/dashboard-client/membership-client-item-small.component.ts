/*
 * Draws one membership as a card with its status, price, duration and credits. Everything shown
 * comes from the membership input, partly through computed signals, so the card follows when the
 * parent passes another one. The two buttons with the credits open the same modal, once for
 * sessions and once for classes.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { calendarOutline, informationCircleOutline, linkOutline, ribbonOutline } from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { format } from '@core/records/days';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { creditTitle, pauseState } from '@app/packages/membership-card';
import type { ClientMembershipItemModel } from '@app/packages/membership-cards';
import { MembershipScheduleComponent } from '@app/packages/membership-schedule/membership-schedule.component';

// Icons are looked up by name: `ribbonOutline` is what the template calls 'ribbon-outline'. An
// icon used there but not added here wouldn't be found.
addIcons({ calendarOutline, informationCircleOutline, linkOutline, ribbonOutline });

/**
 * Colour classes for two of the status styles. A map finds only its own entries, while a plain
 * object would also find inherited names such as 'constructor'.
 */
const BADGES = new Map<string, string>(Object.entries({ success: 'green', energized: 'yellow' }));

/** A membership of the signed-in client. Tapping its credits shows what they were used for. */
@Component({
  selector: 'app-membership-client-item-small',
  imports: [HelpTipDirective, IonIcon, PlainDirective, PricePipe, SafePipe],
  template: `
    @let held = membership();
    <span class="tile green"><ion-icon name="ribbon-outline" /></span>
    <div class="card-body">
      <div class="kind">
        MEMBERSHIP
        <span class="badge" [class]="badge()" [plain]="pause().status"></span>
        @if (pause().tip) {
          <ion-icon
            class="sign"
            name="information-circle-outline"
            aria-label="About this status"
            [helpTip]="pause().tip"
          />
        }
        <ion-icon class="sign" name="calendar-outline" aria-label="Date assigned" [helpTip]="assigned()" />
      </div>
      <div class="head">
        <h2 class="card-title">
          <span [plain]="held.membership_name"></span>
          @if (held.membership_description) {
            <ion-icon
              class="sign"
              name="information-circle-outline"
              aria-label="Description"
              [helpTip]="held.membership_description"
            />
          }
          @if (membership().hasLinkedPayments) {
            <ion-icon
              class="sign"
              name="link-outline"
              aria-label="About payments"
              helpTip="Membership has related payment options"
            />
          }
        </h2>
        <span class="cost">
          {{ held.owing | price }}
          @if (held.termPeriodStr) {
            <small>/{{ held.termPeriodStr.toLowerCase() }}</small>
          }
        </span>
      </div>
      <div class="row-text" [innerHTML]="held.durationStr | safe"></div>
      <div class="counts">
        <button type="button" (click)="openSchedule(false)">
          Sessions: <u>{{ creditsOf(held, false) }}</u>
        </button>
        <button type="button" (click)="openSchedule(true)">
          Classes: <u>{{ creditsOf(held, true) }}</u>
        </button>
      </div>
    </div>
  `,
  styleUrl: './small-card.css',
  host: { class: 'card-row' },
})
export class MembershipClientItemSmall {
  readonly #modal = inject(ModalService);

  /**
   * Reading a required input before the parent has bound it throws. The fields below therefore
   * read it inside computed signals and not while the class is being constructed.
   */
  readonly membership = input.required<ClientMembershipItemModel>();
  /**
   * A template can only call members of its class, so the imported function needs a field. Its
   * second argument is true for classes and false for sessions.
   */
  protected readonly creditsOf = creditTitle;
  /**
   * The badge's text and the tip beside it come from the same result, so they belong together.
   */
  protected readonly pause = computed(() => pauseState(this.membership()));
  protected readonly badge = computed(() => {
    const { typeStyle } = this.membership();
    // 'success' becomes 'green' and 'energized' becomes 'yellow'. A style without an entry is
    // itself used as the class.
    return BADGES.get(typeStyle) ?? typeStyle;
  });
  /**
   * A start date of 5 March 2026 reads 'Assigned on 05 Mar 2026'.
   */
  protected readonly assigned = computed(
    () => `Assigned on ${format('dd MMM yyyy', this.membership().start_date)}`,
  );

  /**
   * The modal's result isn't awaited, as nothing on the card depends on it.
   */
  protected openSchedule(isClass: boolean): void {
    void this.#modal.openModal(MembershipScheduleComponent, { membership: this.membership(), isClass });
  }
}
