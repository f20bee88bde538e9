import {
  Component,
  DestroyRef,
  type TemplateRef,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { parseTypedNumber } from '@core/records/numbers';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ServiceCardComponent } from '../service-card/service-card.component';
import { ServiceCreditsComponent } from '../service-card/service-credits.component';
import type { ClientPackageModel } from '../client-package.model';
import { cardCredits, cardExpiry } from '../package-cards';
import { type HeldPackage, PackageActions } from './package-actions.service';
import { PackageCreditAllocationComponent } from './package-credit-allocation.component';

/**
 * The tap that leaves the credits field opens a question. It must not open a menu too, even on another card.
 */
const isAsking = signal(false);

/**
 * A client's package with its menu, whose credits can be changed on the card. After a change, the lists that
 * show it reload as soon as they are visible. `refresh` tells hosts with their own list which ones:
 * "active", "history" or "all_mode".
 */
@Component({
  selector: 'app-package-client-item',
  imports: [
    ClientAvatarComponent,
    PlainDirective,
    PricePipe,
    SafePipe,
    ServiceCardComponent,
    ServiceCreditsComponent,
  ],
  templateUrl: './package-client-item.component.html',
  styleUrl: './package-client-item.component.css',
})
export class PackageClientItem {
  readonly #actions = inject(PackageActions);
  readonly #destroyed = inject(DestroyRef);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);

  readonly package = input.required<ClientPackageModel>();
  readonly client = input.required<ClientModel>();
  readonly isActive = input(false);
  /** Whether it is in the list of a package's clients. */
  readonly isViewActiveClient = input(false);
  /** Whether it is in the client's own purchases. */
  readonly isViewOnDashboard = input(false);
  readonly viewOnly = input(false);
  readonly refresh = output<string>();

  /** Some staff can see clients' packages in the catalogue, but not change them. */
  protected readonly canChangePackagesAndMemberships =
    inject(BusinessService).canChangePackagesAndMemberships();
  readonly #canChange = computed(() => !this.viewOnly() && this.canChangePackagesAndMemberships);
  readonly #canEdit = computed(() => this.#canChange() && this.#actions.isAllowed('edit', this.package()));
  protected readonly head = viewChild.required<TemplateRef<unknown>>('head');
  protected readonly title = computed(() => {
    const { client_name, package_name } = this.package();
    return this.isViewActiveClient() ? client_name : package_name;
  });
  protected readonly originalName = computed(() => {
    const { original_name, package_name } = this.package();
    const isOwn = !this.isViewActiveClient() && !this.isViewOnDashboard();
    return isOwn && original_name !== package_name ? (original_name ?? '') : '';
  });
  protected readonly expiry = computed(() => cardExpiry(this.package(), this.isViewOnDashboard()));
  protected readonly renewalNote = computed(() => {
    const { renew_make_payment, text_for_collect_pay_for_auto_renew } = this.package();
    return this.isViewActiveClient() ? renew_make_payment : text_for_collect_pay_for_auto_renew;
  });
  protected readonly credits = computed(() =>
    [false, true].map((isClass) => ({
      isClass,
      label: isClass ? 'Classes' : 'Sessions',
      ...cardCredits(this.package(), isClass, this.isActive(), !this.#canEdit()),
    })),
  );

  readonly #card = computed<HeldPackage>(() => ({
    holding: this.package(),
    client: this.client(),
    changed: (lists) => !this.#destroyed.destroyed && this.refresh.emit(lists),
  }));
  readonly #rows = computed(() =>
    this.#actions.menu(this.#card(), this.isActive(), this.isViewActiveClient()),
  );
  protected readonly hasMenu = computed(
    () => this.#canChange() && this.#rows().some(({ isShown = true }) => isShown),
  );

  protected async open(): Promise<void> {
    if (isAsking()) return;
    await this.#menu.open(this.isViewActiveClient() ? this.head() : (this.title() ?? ''), this.#rows());
  }

  protected openAllocation(isClass: boolean): void {
    void this.#modal.openModal(PackageCreditAllocationComponent, { package: this.package(), isClass });
  }

  /** If the number isn't changed, the field shows the previous one again. */
  protected async changeCredits(field: HTMLInputElement, isClass: boolean, total: number): Promise<void> {
    const count = Math.trunc(parseTypedNumber(field.value) ?? -1);
    const restore = () => (field.value = String(total));
    if (count < 0 || count === total) {
      restore();
      return;
    }
    isAsking.set(true);
    const isChanged = await this.#actions.changeCredits(this.#card(), isClass, count);
    isAsking.set(false);
    if (!isChanged) restore();
  }
}
