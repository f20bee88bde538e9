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
import { addIcons } from 'ionicons';
import {
  arrowUndoOutline,
  calendarOutline,
  createOutline,
  refreshOutline,
  removeCircleOutline,
  trashOutline,
} from 'ionicons/icons';
import { WriteService, type Write } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { markup } from '@core/records/markup';
import { typedNumber } from '@core/records/numbers';
import { StateService } from '@core/state/state.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ServiceCardComponent } from '@core/ui/service-card/service-card.component';
import { ServiceCreditsComponent } from '@core/ui/service-card/service-credits.component';
import { PackageModel } from '@app/catalogue/package.model';
import type { ClientPackageModel } from '../client-package.model';
import { cardCredits, cardExpiry } from '../package-cards';
import { PackageService } from '../package.service';
import { PackageCreditAllocationComponent } from './package-credit-allocation.component';
import { PackageEditComponent } from './package-edit.component';
import { PackageExpiryDateComponent } from './package-expiry-date.component';

addIcons({
  arrowUndoOutline,
  calendarOutline,
  createOutline,
  refreshOutline,
  removeCircleOutline,
  trashOutline,
});

/** The tap that leaves a field asks about its number. It opens no menu too, not even another card's. */
const isAsking = signal(false);

/** Whose package it is: a client, or the signed-in one. */
type Holder = Partial<
  Pick<ClientModel, 'first' | 'last' | 'color' | 'photo_filename_webpath' | 'force_clientpay_type'>
>;

/**
 * A package that a client holds. Its menu changes, renews, ends and restores it, and its credits can be changed in place.
 * After each change the lists that show it load again as soon as they are in sight. `refresh` names them for a host that
 * keeps its own: "active", "history" or "all_mode".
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
  readonly #alert = inject(AlertService);
  readonly #destroyed = inject(DestroyRef);
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #packages = inject(PackageService);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);

  readonly package = input.required<ClientPackageModel>();
  readonly client = input.required<Holder>();
  readonly isActive = input(false);
  /** In the list of who holds a package, where each card stands for a client. */
  readonly isViewActiveClient = input(false);
  /** In the client's own purchases. */
  readonly isViewOnDashboard = input(false);
  readonly viewOnly = input(false);
  readonly refresh = output<string>();

  protected readonly head = viewChild.required<TemplateRef<unknown>>('head');
  protected readonly person = computed(() => ({ photo_filename_webpath: '', ...this.client() }));
  protected readonly title = computed(() => {
    const { client_name, package_name } = this.package();
    return this.isViewActiveClient() ? client_name : package_name;
  });
  protected readonly otherName = computed(() => {
    const { name, package_name } = this.package();
    const isOwn = !this.isViewActiveClient() && !this.isViewOnDashboard();
    return isOwn && name !== package_name ? (name ?? '') : '';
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
      ...cardCredits(this.package(), isClass, this.isActive(), this.isViewOnDashboard()),
    })),
  );

  protected async open(): Promise<void> {
    if (isAsking()) return;
    const { renew, expiry_date, packageSessionUnlimited, packageClassUnlimited } = this.package();
    const isActive = this.isActive();
    const head = this.isViewActiveClient() ? this.head() : (this.title() ?? '');
    await this.#menu.open(head, [
      {
        text: 'Edit',
        icon: 'create-outline',
        isShown: isActive && !this.isViewActiveClient(),
        act: () => this.#edit(),
      },
      {
        text: expiry_date ? 'Edit expiry date' : 'Set expiry date',
        icon: 'calendar-outline',
        isShown: isActive && !renew,
        act: () => this.#setExpiry(),
      },
      {
        text: renew ? 'Stop auto-renew' : 'Auto-renew',
        icon: 'refresh-outline',
        isShown: isActive && !packageSessionUnlimited && !packageClassUnlimited,
        act: () => this.#changeRenewal(),
      },
      {
        text: 'Cancel',
        icon: 'remove-circle-outline',
        isDanger: true,
        isShown: isActive,
        act: () => this.#cancel(),
      },
      {
        text: 'Delete',
        icon: 'trash-outline',
        isDanger: true,
        isShown: !isActive,
        act: () => this.#delete(),
      },
      { text: 'Restore', icon: 'arrow-undo-outline', isShown: !isActive, act: () => this.#restore() },
    ]);
  }

  protected openAllocation(isClass: boolean): void {
    void this.#modal.openModal(PackageCreditAllocationComponent, { package: this.package(), isClass });
  }

  /** Whatever becomes of the new number, the field shows what holds. */
  protected async changeCredits(field: HTMLInputElement, isClass: boolean, total: number): Promise<void> {
    const count = Math.trunc(typedNumber(field.value) ?? -1);
    const restore = () => (field.value = String(total));
    if (count < 0 || count === total) {
      restore();
      return;
    }
    const [kind, kinds] = isClass ? ['class', 'classes'] : ['session', 'sessions'];
    isAsking.set(true);
    const isChanged = await this.#write(PackageModel.ACTIVE_MODE, {
      ask: {
        header: `Change ${kind} left count`,
        message: `Are you sure you want to change the number of ${kinds} for this package?`,
      },
      send: () => this.#packages.saveCredit(this.package().id, count, isClass),
      ok: `Number of ${kinds} has been successfully changed`,
      refused: `Unable to change number of ${kinds}`,
    });
    isAsking.set(false);
    if (!isChanged) restore();
  }

  async #edit(): Promise<void> {
    const result = await this.#modal.openModal(PackageEditComponent, { package: this.package() });
    if (result?.isChanges) {
      this.#changed(result.isCancel ? PackageModel.ALL_MODE : PackageModel.ACTIVE_MODE);
    }
  }

  async #setExpiry(): Promise<void> {
    const held = this.package();
    const isEdit = Boolean(held.expiry_date);
    const result = await this.#modal.openModal(PackageExpiryDateComponent, { package: held, isEdit });
    if (result?.isChanges) this.#changed(PackageModel.ACTIVE_MODE);
  }

  async #changeRenewal(): Promise<void> {
    if (this.package().renew) await this.#saveRenewal(false);
    else if (this.client().force_clientpay_type) {
      await this.#alert.prompt(
        'Also collect the payment due from their card, upon package renewal?',
        'Confirmation',
        (collects) => void this.#saveRenewal(true, { collects }),
      );
    } else {
      const message =
        'You have chosen to automatically renew this package when it runs out, but please be aware that when the package ' +
        'is renewed <b>it will NOT automatically collect the payment owed for it</b>';
      await this.#saveRenewal(true, { ask: { message, no: 'Go back', yes: 'Okay' } });
    }
  }

  #saveRenewal(renew: boolean, { ask, collects }: { ask?: Write['ask']; collects?: boolean } = {}) {
    return this.#write(PackageModel.ACTIVE_MODE, {
      ask,
      send: () => this.#packages.saveRenew(this.package().id, renew, collects),
      ok: renew ? 'Package has been set to auto renew' : 'Auto renew has been removed from the package',
      refused: `Unable to ${renew ? 'set' : 'remove'} auto renew`,
    });
  }

  async #cancel(): Promise<void> {
    if (await this.#packages.onCancel(this.package())) this.#changed(PackageModel.ALL_MODE);
  }

  #delete() {
    const { first, last } = this.client();
    const message = markup`Are you sure you want to remove this package for ${first} ${last}?<br/><b>Warning: This will also remove all of the past related charges for this package</b>`;
    return this.#write(PackageModel.HISTORY_MODE, {
      ask: { header: 'Remove package', message },
      send: () => this.#packages.deleteClientPackage(this.package().id),
      ok: 'Package successfully removed',
      refused: 'Unable to delete this package',
    });
  }

  #restore() {
    const { first, last } = this.client();
    const message = markup`Are you sure you want to restore this Package for ${first} ${last} and move to 'Active' tab?`;
    return this.#write(PackageModel.ALL_MODE, {
      ask: { header: 'Restore package', message },
      send: () => this.#packages.restoreClientPackage(this.package().id),
      ok: 'Package has been successfully restored',
      refused: 'Unable to restore this package',
    });
  }

  /** Tells whether it was done; then these lists show something else. */
  async #write(lists: string, write: Write): Promise<boolean> {
    const saved = await this.#writes.runWrite({ ...write, isOwnText: true });
    if (saved) this.#changed(lists);
    return saved !== null;
  }

  /** The user may have left the page by now, and must not find the old state there later. */
  #changed(lists: string): void {
    const { active, history } = this.#state.clientsState.management.packages;
    if (lists !== PackageModel.HISTORY_MODE) this.#state.markStale(active);
    if (lists !== PackageModel.ACTIVE_MODE) this.#state.markStale(history);
    this.#state.markMoneyChanged();
    // The catalogue counts who holds a package.
    this.#state.markStale(this.#state.servicesState.package);
    if (!this.#destroyed.destroyed) this.refresh.emit(lists);
  }
}
