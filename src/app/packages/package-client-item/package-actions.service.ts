/*
 * Builds the menu of a client's package and carries out the chosen entry. An entry calls a private
 * method, which opens a modal, asks the package service to cancel, or sends a request through
 * `#write`. Once something has changed, they all end in `#changed`, which marks the shared lists
 * as outdated and then calls the card's own callback. The mode passed along decides whether the
 * active list, the history or both are marked. No package is stored here: each call brings the
 * package, its client and the callback in a `HeldPackage`.
 */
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
import { canExpireOn } from '../package-terms';
import { deletionNote, unpaidQuestion } from '../kept-bookings';
import { PackageEditComponent } from './package-edit.component';
import { PackageExpiryDateComponent } from './package-expiry-date.component';

// The menu entries below refer to these icons by their dashed names, such as 'create-outline' for
// `createOutline`. An entry with another icon needs that icon added here too.
addIcons({
  arrowUndoOutline,
  calendarOutline,
  createOutline,
  refreshOutline,
  removeCircleOutline,
  trashOutline,
});

/** A client's package, and the client. */
export interface HeldPackage {
  readonly holding: ClientPackageModel;
  readonly client: ClientModel;
  /** Called after a change with the lists that need to reload: "active", "history" or "all_mode". */
  readonly changed: (lists: string) => unknown;
}

/** What the business can do with a client's package. Lists that show it reload after a change. */
@Injectable({ providedIn: 'root' })
export class PackageActions {
  readonly #alert = inject(AlertService);
  readonly #modal = inject(ModalService);
  readonly #packages = inject(PackageService);
  /**
   * Consulted in two places: for changes that affect automatic payments, and before offering to
   * collect a payment on renewal.
   */
  readonly #payments = inject(PaymentActions);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);

  /** Changes that affect automatic payments require the right to take payments. */
  isAllowed(change: string, { payment_changes = [] }: ClientPackageModel): boolean {
    // A package without `payment_changes` gets an empty list, so nothing is restricted. With
    // ["cancel"], a user without the payment right may still edit the package, but not cancel it.
    return !payment_changes.includes(change) || this.#payments.isAllowed;
  }

  /** The menu of a card. The name can only be edited on the client's pages, not in the catalogue. */
  menu(card: HeldPackage, isActive: boolean, isAmongHolders: boolean): readonly MenuAction[] {
    const { renew, expiry_date, packageSessionUnlimited, packageClassUnlimited } = card.holding;
    // Covers the first three entries. Cancel, Delete and Restore each check a change of their own,
    // so a user may be able to cancel a package that they can't edit. Active packages never show
    // Delete or Restore, and those in the history show nothing else.
    const canEdit = isActive && this.isAllowed('edit', card.holding);
    return [
      {
        text: 'Edit',
        icon: 'create-outline',
        isShown: canEdit && !isAmongHolders,
        act: () => this.#edit(card),
      },
      {
        text: expiry_date ? 'Edit expiry date' : 'Set expiry date',
        icon: 'calendar-outline',
        isShown: canEdit && !renew,
        act: () => this.#setExpiry(card),
      },
      {
        text: renew ? 'Stop auto-renew' : 'Auto-renew',
        icon: 'refresh-outline',
        isShown: canEdit && !packageSessionUnlimited && !packageClassUnlimited,
        // One unlimited kind of credit is enough to hide this entry, because renewal happens when
        // a package runs out.
        act: () => this.#changeRenewal(card),
      },
      {
        text: 'Cancel',
        icon: 'remove-circle-outline',
        isDanger: true,
        isShown: isActive && this.isAllowed('cancel', card.holding),
        act: () => this.#cancel(card),
      },
      {
        text: 'Delete',
        icon: 'trash-outline',
        isDanger: true,
        isShown: !isActive && this.isAllowed('delete', card.holding),
        act: () => this.#delete(card),
      },
      {
        text: 'Restore',
        icon: 'arrow-undo-outline',
        isShown: !isActive && this.isAllowed('restore', card.holding),
        act: () => this.#restore(card),
      },
    ];
  }

  /** Asks first. Returns whether the number of credits was changed. */
  changeCredits(card: HeldPackage, isClass: boolean, count: number): Promise<boolean> {
    const [kind, kinds] = isClass ? ['class', 'classes'] : ['session', 'sessions'];
    const question = `Are you sure you want to change the number of ${kinds} for this package?`;
    // `isUsedUp` is asked about the new count, not the present one, so the warning about
    // tomorrow's renewal appears before the change is made. Packages that don't renew get the
    // plain question.
    const isEnd = card.holding.renew && card.holding.isUsedUp(isClass, count);
    return this.#write(card, PackageModel.ACTIVE_MODE, {
      ask: {
        header: `Change ${kind} left count`,
        message: isEnd ? `${question} It then has no credits left, and <b>renews tomorrow</b>.` : question,
      },
      send: (answers) => this.#packages.saveCredit(card.holding.id, count, isClass, answers),
      questionIn: unpaidQuestion(`Change ${kind} left count`, 'Change'),
      ok: `Number of ${kinds} has been successfully changed`,
      refused: `Unable to change number of ${kinds}`,
    });
  }

  async #edit(card: HeldPackage): Promise<void> {
    const result = await this.#modal.openModal(PackageEditComponent, { package: card.holding });
    // The modal has already saved or cancelled by now, and only reports what happened. A cancelled
    // package moves from the active list to the history, so both reload; an edited one stays where
    // it is. Without a result, nothing reloads.
    if (result?.isChanges)
      this.#changed(card, result.isCancel ? PackageModel.ALL_MODE : PackageModel.ACTIVE_MODE);
  }

  async #setExpiry(card: HeldPackage): Promise<void> {
    const isEdit = Boolean(card.holding.expiry_date);
    const result = await this.#modal.openModal(PackageExpiryDateComponent, { package: card.holding, isEdit });
    if (result?.isChanges) this.#changed(card, PackageModel.ACTIVE_MODE);
  }

  async #changeRenewal(card: HeldPackage): Promise<void> {
    // Turning renewal off passes no question of its own. Turning it on either asks about
    // collecting the payment or warns that it won't be collected.
    if (card.holding.renew) await this.#saveRenewal(card, false);
    else if (card.client.force_clientpay_type && this.#payments.isAllowed) {
      // The answer reaches the request as `collects`. The save runs inside the callback and isn't
      // awaited here.
      await this.#alert.prompt(
        'Also collect the payment due from their card, upon package renewal?',
        'Confirmation',
        (collects) => void this.#saveRenewal(card, true, { collects }),
      );
    } else {
      // Reached if the client has no `force_clientpay_type` or the user may not take payments.
      // `collects` then stays undefined, as nobody was asked about it.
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
    const title = renew ? 'Auto-renew' : 'Stop auto-renew';
    return this.#write(card, PackageModel.ACTIVE_MODE, {
      ask,
      send: (answers) => this.#packages.saveRenew(card.holding.id, renew, collects, answers),
      questionIn: unpaidQuestion(title, title),
      ok: renew ? 'Package has been set to auto renew' : 'Auto renew has been removed from the package',
      refused: `Unable to ${renew ? 'set' : 'remove'} auto renew`,
    });
  }

  async #cancel(card: HeldPackage): Promise<void> {
    // The edit modal cancels through the same `onCancel`, so a change there affects both places.
    if (await this.#packages.onCancel(card.holding)) this.#changed(card, PackageModel.ALL_MODE);
  }

  #delete(card: HeldPackage): Promise<boolean> {
    const question = markup`Are you sure you want to remove this package for ${card.client.shownName}?<br/><b>Warning: This will also remove all of the past related charges for this package</b>`;
    // Delete is only offered for packages in the history, so the active list can stay as it is.
    return this.#write(card, PackageModel.HISTORY_MODE, {
      ask: { header: 'Remove package', message: question + deletionNote(card.holding.booked) },
      send: () => this.#packages.deleteClientPackage(card.holding.id),
      ok: 'Package successfully removed',
      refused: 'Unable to delete this package',
    });
  }

  async #restore(card: HeldPackage): Promise<unknown> {
    const { expiry_date } = card.holding;
    // A package without an expiry date, or with one that is still possible, skips the modal and is
    // restored after the question below.
    if (expiry_date && !canExpireOn(expiry_date)) {
      // An expired package needs a new expiry date, or it would end again at once.
      const inputs = { package: card.holding, isRestored: true };
      const result = await this.#modal.openModal(PackageExpiryDateComponent, inputs);
      // The modal takes over the whole restoration in this case: `restoreClientPackage` isn't
      // called from here.
      return result?.isChanges && this.#changed(card, PackageModel.ALL_MODE);
    }
    const message = markup`Are you sure you want to restore this Package for ${card.client.shownName} and move to 'Active' tab?`;
    const note = card.holding.restore_note;
    return this.#write(card, PackageModel.ALL_MODE, {
      ask: { header: 'Restore package', message: note ? `${message}<br/>${note}` : message },
      send: () => this.#packages.restoreClientPackage(card.holding.id),
      ok: 'Package has been successfully restored',
      refused: 'Unable to restore this package',
    });
  }

  /** Returns whether the change was made. If so, `lists` reload. */
  async #write(card: HeldPackage, lists: string, write: Write): Promise<boolean> {
    // The flag comes after the spread, so it applies to each write of this service, whatever the
    // caller passes.
    const saved = await this.#writes.runWrite({ ...write, ignoresServiceText: true });
    if (saved) this.#changed(card, lists);
    return saved !== null;
  }

  /** Marks the lists as outdated, even if the user has left the page, so that they reload later. */
  #changed(card: HeldPackage, lists: string): void {
    const { active, history } = this.#state.of(clientPackages);
    // Each test leaves out the one mode that doesn't concern the list. ACTIVE_MODE therefore marks
    // only the active list, HISTORY_MODE only the history, and ALL_MODE passes both tests.
    if (lists !== PackageModel.HISTORY_MODE) this.#state.markStale(active);
    if (lists !== PackageModel.ACTIVE_MODE) this.#state.markStale(history);
    this.#state.markMoneyChanged();
    // The catalogue counts the clients of each package.
    this.#state.markStale(this.#state.of(servicesState).package);
    // Comes last, so that a host that reloads in the callback finds the lists already marked. A
    // card that has been destroyed ignores this call, which is why the marks above don't depend on
    // it.
    card.changed(lists);
  }
}
