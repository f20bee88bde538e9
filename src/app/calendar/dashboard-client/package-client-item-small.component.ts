/*
 * Draws one package as a card with its price, its expiry or renewal, and its credits. All of it
 * comes from the package input, and the credits and the expiry are worked out by helpers shared
 * with other code. Tapping a count opens the allocation modal for sessions or classes.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { calendarOutline, cubeOutline } from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { format, toDay } from '@core/records/days';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { PackageModel } from '@app/catalogue/package.model';
import type { ClientPackageModel } from '@app/packages/client-package.model';
import { cardCredits, cardExpiry } from '@app/packages/package-cards';
import { PackageCreditAllocationComponent } from '@app/packages/package-client-item/package-credit-allocation.component';

// Both icons must be added before the template can refer to them by name.
addIcons({ calendarOutline, cubeOutline });

/** A package of the signed-in client. Tapping its credits shows what they were used for. */
@Component({
  selector: 'app-package-client-item-small',
  imports: [HelpTipDirective, IonIcon, PlainDirective, PricePipe],
  template: `
    @let held = package();
    <span class="tile blue"><ion-icon name="cube-outline" /></span>
    <div class="card-body">
      <div class="kind">
        PACKAGE
        <ion-icon class="sign" name="calendar-outline" aria-label="Date assigned" [helpTip]="assigned()" />
      </div>
      <div class="head">
        <h2 class="card-title" [plain]="held.package_name"></h2>
        <span class="cost">{{ held.owing | price }}</span>
      </div>
      <div class="row-text">
        @if (held.renew) {
          Auto-renews with payment
        } @else if (expiry(); as line) {
          <span [class.danger]="line.isOver">{{ line.text }}</span>
        }
      </div>
      <div class="counts">
        <button type="button" (click)="openAllocation(false)">
          Sessions: <u>{{ creditsOf(false) }}</u>
        </button>
        @if (held.count_classes_leave) {
          <button type="button" (click)="openAllocation(true)">
            Classes: <u>{{ creditsOf(true) }}</u>
          </button>
        }
      </div>
    </div>
  `,
  styleUrl: './small-card.css',
  host: { class: 'card-row' },
})
export class PackageClientItemSmall {
  readonly #modal = inject(ModalService);

  /**
   * `package` is a reserved word in strict mode, so it works as a property but not as the name of
   * a variable. The template calls it `held`.
   */
  readonly package = input.required<ClientPackageModel>();
  /**
   * May be empty, in which case the card has no expiry line. The template doesn't ask for it when
   * the package renews, as the renewal takes its place.
   */
  protected readonly expiry = computed(() => cardExpiry(this.package(), true));
  /**
   * `created` is reduced to its day before it is formatted. For 5 March 2026 the tip reads
   * 'Assigned on 05 Mar 2026'.
   */
  protected readonly assigned = computed(
    () => `Assigned on ${format('dd MMM yyyy', toDay(this.package().created))}`,
  );

  /** Credits left and in total. */
  protected creditsOf(isClass: boolean): string {
    const { text } = cardCredits(this.package(), isClass, false, true);
    // `UNKNOW_CREDIT` is compared as a whole text. Only an exact match becomes 'No credits'; other
    // texts are shown as they come.
    return text === PackageModel.UNKNOW_CREDIT ? 'No credits' : text;
  }

  /**
   * The template calls this with true only if `count_classes_leave` is set, because the button for
   * classes is missing otherwise. The button for sessions is there for each package, even without
   * credits.
   */
  protected openAllocation(isClass: boolean): void {
    void this.#modal.openModal(PackageCreditAllocationComponent, { package: this.package(), isClass });
  }
}
