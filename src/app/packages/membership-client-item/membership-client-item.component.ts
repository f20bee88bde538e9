/*
 * Presents one membership of a client as a card and connects its menu and buttons to the shared
 * membership actions. The inputs are gathered into one computed card object, and the menu rows,
 * the payment setup check and the schedule and period dialogs all work from that object. When an
 * action reports a change, the card's callback passes the names of the affected lists on through
 * the refresh output. Titles and the menu head depend on whether the item stands in a client's
 * list or in a membership's list of clients.
 */
import {
  Component,
  DestroyRef,
  type TemplateRef,
  computed,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { BusinessService } from '@core/people/business.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import type { ClientModel } from '@core/people/client.model';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { StateService } from '@core/state/state.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { ServiceCardComponent } from '../service-card/service-card.component';
import { ServiceCreditsComponent } from '../service-card/service-credits.component';
import { type ClientGatewayFacts, creditTitle, minimalTerm, pauseState } from '../membership-card';
import type { ClientMembershipItemModel } from '../membership-cards';
import { type HeldMembership, MembershipActions } from './membership-actions.service';

/**
 * A client's membership with its menu. After a change, the lists that show it reload as soon as they are
 * visible. `refresh` tells hosts with their own list which ones: "active", "history" or "all_mode".
 */
@Component({
  selector: 'app-membership-client-item',
  imports: [
    ClientAvatarComponent,
    DateTimePipe,
    HelpTipDirective,
    IonIcon,
    PlainDirective,
    PricePipe,
    SafePipe,
    ServiceCardComponent,
    ServiceCreditsComponent,
  ],
  templateUrl: './membership-client-item.component.html',
  styles: `
    small {
      margin-left: -4px;
      color: var(--text-2);
      font: 400 16px/22px var(--ion-font-family);
    }

    .text-button {
      position: relative;
      z-index: 2;
      display: block;
      font: 700 15px/20px var(--ion-font-family);
    }
  `,
})
export class MembershipClientItem {
  readonly #actions = inject(MembershipActions);
  readonly #destroyed = inject(DestroyRef);
  readonly #menu = inject(ActionMenuService);
  readonly #user = inject(StateService).globalState.user;

  readonly membership = input.required<ClientMembershipItemModel>();
  readonly client = input.required<ClientModel>();
  readonly isActive = input(false);
  /** Whether it is on one of the client's pages. */
  readonly isClientManagement = input(false);
  /** Whether it is in the list of a membership's clients. */
  readonly isViewActiveClient = input(false);
  readonly viewOnly = input(false);
  readonly facts = input<ClientGatewayFacts>({});
  readonly refresh = output<string>();

  protected readonly creditsOf = creditTitle;
  /**
   * A required view query throws when read before the template has rendered, so it is read in
   * open(), which runs on a user action, and not during construction.
   */
  protected readonly head = viewChild.required<TemplateRef<unknown>>('head');
  protected readonly title = computed(() => {
    const { client_name, membership_name } = this.membership();
    return (this.isViewActiveClient() ? client_name : membership_name) ?? '';
  });
  /**
   * Gives a name when the membership's name differs from its original one. With original_name
   * "Gold" and membership_name "Gold Plus" the result is "Gold"; equal names, or a list of a
   * membership's clients, give an empty string.
   */
  protected readonly originalName = computed(() => {
    const { original_name, membership_name } = this.membership();
    return !this.isViewActiveClient() && original_name !== membership_name ? (original_name ?? '') : '';
  });
  protected readonly state = computed(() => pauseState(this.membership()));
  /**
   * All three must hold: the membership is active, it is shown on a client's page, and it has a
   * recurring payment to look at.
   */
  protected readonly canSeePayments = computed(
    () =>
      this.isActive() &&
      this.isClientManagement() &&
      Boolean(this.membership().clientpay_recurring_payment_id),
  );
  protected readonly term = computed(() =>
    minimalTerm(this.membership(), this.#user().payment_gateway ?? ''),
  );

  /**
   * Rebuilt whenever one of these inputs changes, and the menu rows are recomputed with it, so
   * actions started from the menu get current values.
   */
  readonly #card = computed<HeldMembership>(() => ({
    holding: this.membership(),
    client: this.client(),
    isActive: this.isActive(),
    facts: this.facts(),
    // An action can finish after this item has left the page, for example because a list reloaded.
    // Emitting from a destroyed component's output throws in Angular, hence the test first.
    changed: (lists) => !this.#destroyed.destroyed && this.refresh.emit(lists),
  }));

  readonly #rows = computed(() => this.#actions.menu(this.#card(), this.isViewActiveClient()));
  /**
   * A row without isShown counts as shown. Rows of [{ isShown: false }, {}] therefore give a menu,
   * while a lone { isShown: false } gives none. With viewOnly set, the rows aren't consulted.
   */
  protected readonly hasMenu = computed(
    () => !this.viewOnly() && this.#rows().some(({ isShown = true }) => isShown),
  );
  protected readonly canSetUpPayments = computed(() =>
    this.#actions.canSetUpPayments(this.#card(), this.isViewActiveClient()),
  );
  /** Some staff can see clients' memberships in the catalogue, but not change them. */
  protected readonly canChangePackagesAndMemberships =
    inject(BusinessService).canChangePackagesAndMemberships();

  protected async open(): Promise<void> {
    const { tip } = this.state();
    // In a membership's list of clients the head is a template; elsewhere it is text. A title
    // "Gold" with the tip "Paused" becomes "Gold (Paused)", and an empty tip adds nothing.
    const head = this.isViewActiveClient() ? this.head() : this.title() + (tip && ` (${tip})`);
    await this.#menu.open(head, this.#rows());
  }

  protected openSchedule(isClass: boolean): Promise<void> {
    return this.#actions.openSchedule(this.#card(), isClass);
  }

  protected openPeriods(): Promise<void> {
    return this.#actions.openPeriods(this.#card(), true);
  }
}
