import { Injectable, inject } from '@angular/core';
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
import type { ClientModel } from '@core/people/client.model';
import { markup } from '@core/records/markup';
import { StateService } from '@core/state/state.service';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { servicesState } from '@app/catalogue/catalogue.state';
import { PackageModel } from '@app/catalogue/package.model';
import { PaymentActions } from '@app/finances/payment-actions.service';
import type { ClientPackageModel } from '../client-package.model';
import { PackageService } from '../package.service';
import { clientPackages } from '../packages.state';
import { isComing } from '../package-terms';
import { unpaid } from '../kept-bookings';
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

/** Whose package it is: a client, or the signed-in one. */
export type Holder = Partial<
  Pick<ClientModel, 'first' | 'last' | 'color' | 'photo_filename_webpath' | 'force_clientpay_type'>
>;

/** A package that a client holds, as its card has it. */
export interface HeldPackage {
  readonly held: ClientPackageModel;
  readonly client: Holder;
  /** Told after a change, with the lists that show something else now: "active", "history" or "all_mode". */
  readonly changed: (lists: string) => unknown;
}

/**
 * What the business can do with a client's package, wherever its card shows. After a change the lists that show it load again
 * as soon as they are in sight.
 */
@Injectable({ providedIn: 'root' })
export class PackageActions {
  readonly #alert = inject(AlertService);
  readonly #modal = inject(ModalService);
  readonly #packages = inject(PackageService);
  readonly #payments = inject(PaymentActions);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);

  /** What is renewed from a client's card is changed by who may take payments. */
  mayChange({ text_for_collect_pay_for_auto_renew: paidByCard }: ClientPackageModel): boolean {
    return !paidByCard || this.#payments.isAllowed;
  }

  /** The menu of a card. What the package is called is edited where it is a client's, not in the list of who holds one. */
  menu(card: HeldPackage, isActive: boolean, isAmongHolders: boolean): readonly MenuAction[] {
    const { renew, expiry_date, packageSessionUnlimited, packageClassUnlimited } = card.held;
    return [
      {
        text: 'Edit',
        icon: 'create-outline',
        isShown: isActive && !isAmongHolders,
        act: () => this.#edit(card),
      },
      {
        text: expiry_date ? 'Edit expiry date' : 'Set expiry date',
        icon: 'calendar-outline',
        isShown: isActive && !renew,
        act: () => this.#setExpiry(card),
      },
      {
        text: renew ? 'Stop auto-renew' : 'Auto-renew',
        icon: 'refresh-outline',
        isShown: isActive && !packageSessionUnlimited && !packageClassUnlimited,
        act: () => this.#changeRenewal(card),
      },
      {
        text: 'Cancel',
        icon: 'remove-circle-outline',
        isDanger: true,
        isShown: isActive,
        act: () => this.#cancel(card),
      },
      {
        text: 'Delete',
        icon: 'trash-outline',
        isDanger: true,
        isShown: !isActive,
        act: () => this.#delete(card),
      },
      { text: 'Restore', icon: 'arrow-undo-outline', isShown: !isActive, act: () => this.#restore(card) },
    ];
  }

  /** Asks first. Tells whether the package has so many credits now. */
  changeCredits(card: HeldPackage, isClass: boolean, count: number): Promise<boolean> {
    const [kind, kinds] = isClass ? ['class', 'classes'] : ['session', 'sessions'];
    return this.#write(card, PackageModel.ACTIVE_MODE, {
      ask: {
        header: `Change ${kind} left count`,
        message: `Are you sure you want to change the number of ${kinds} for this package?`,
      },
      send: () => this.#packages.saveCredit(card.held.id, count, isClass),
      ok: `Number of ${kinds} has been successfully changed`,
      refused: `Unable to change number of ${kinds}`,
    });
  }

  async #edit(card: HeldPackage): Promise<void> {
    const result = await this.#modal.openModal(PackageEditComponent, { package: card.held });
    if (result?.isChanges)
      this.#changed(card, result.isCancel ? PackageModel.ALL_MODE : PackageModel.ACTIVE_MODE);
  }

  async #setExpiry(card: HeldPackage): Promise<void> {
    const isEdit = Boolean(card.held.expiry_date);
    const result = await this.#modal.openModal(PackageExpiryDateComponent, { package: card.held, isEdit });
    if (result?.isChanges) this.#changed(card, PackageModel.ACTIVE_MODE);
  }

  async #changeRenewal(card: HeldPackage): Promise<void> {
    if (card.held.renew) await this.#saveRenewal(card, false);
    else if (card.client.force_clientpay_type && this.#payments.isAllowed) {
      await this.#alert.prompt(
        'Also collect the payment due from their card, upon package renewal?',
        'Confirmation',
        (collects) => void this.#saveRenewal(card, true, { collects }),
      );
    } else {
      const message =
        'You have chosen to automatically renew this package when it runs out, but please be aware that when the package ' +
        'is renewed <b>it will NOT automatically collect the payment owed for it</b>';
      await this.#saveRenewal(card, true, { ask: { message, no: 'Go back', yes: 'Okay' } });
    }
  }

  #saveRenewal(
    card: HeldPackage,
    renew: boolean,
    { ask, collects }: { ask?: Write['ask']; collects?: boolean } = {},
  ): Promise<boolean> {
    return this.#write(card, PackageModel.ACTIVE_MODE, {
      ask,
      send: () => this.#packages.saveRenew(card.held.id, renew, collects),
      ok: renew ? 'Package has been set to auto renew' : 'Auto renew has been removed from the package',
      refused: `Unable to ${renew ? 'set' : 'remove'} auto renew`,
    });
  }

  async #cancel(card: HeldPackage): Promise<void> {
    if (await this.#packages.onCancel(card.held)) this.#changed(card, PackageModel.ALL_MODE);
  }

  #delete(card: HeldPackage): Promise<boolean> {
    const { first, last } = card.client;
    const question = markup`Are you sure you want to remove this package for ${first} ${last}?<br/><b>Warning: This will also remove all of the past related charges for this package</b>`;
    return this.#write(card, PackageModel.HISTORY_MODE, {
      ask: { header: 'Remove package', message: question + unpaid(card.held.booked) },
      send: () => this.#packages.deleteClientPackage(card.held.id),
      ok: 'Package successfully removed',
      refused: 'Unable to delete this package',
    });
  }

  async #restore(card: HeldPackage): Promise<unknown> {
    const { first, last } = card.client;
    const { expiry_date } = card.held;
    if (expiry_date && !isComing(expiry_date)) {
      // It would be over again at once.
      const inputs = { package: card.held, isRestored: true };
      const result = await this.#modal.openModal(PackageExpiryDateComponent, inputs);
      return result?.isChanges && this.#changed(card, PackageModel.ALL_MODE);
    }
    const message = markup`Are you sure you want to restore this Package for ${first} ${last} and move to 'Active' tab?`;
    const note = card.held.restore_note;
    return this.#write(card, PackageModel.ALL_MODE, {
      ask: { header: 'Restore package', message: note ? `${message}<br/>${note}` : message },
      send: () => this.#packages.restoreClientPackage(card.held.id),
      ok: 'Package has been successfully restored',
      refused: 'Unable to restore this package',
    });
  }

  /** Tells whether it was done; then `lists` show something else. */
  async #write(card: HeldPackage, lists: string, write: Write): Promise<boolean> {
    const saved = await this.#writes.runWrite({ ...write, ignoresServiceText: true });
    if (saved) this.#changed(card, lists);
    return saved !== null;
  }

  /** The user may have left the page by now, and must not find the old state there later. */
  #changed(card: HeldPackage, lists: string): void {
    const { active, history } = this.#state.of(clientPackages);
    if (lists !== PackageModel.HISTORY_MODE) this.#state.markStale(active);
    if (lists !== PackageModel.ACTIVE_MODE) this.#state.markStale(history);
    this.#state.markMoneyChanged();
    // The catalogue counts who holds a package.
    this.#state.markStale(this.#state.of(servicesState).package);
    card.changed(lists);
  }
}
