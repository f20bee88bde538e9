/*
 * Lists family members and carries out the actions on them: adding and editing in a popup,
 * removing through `ClientService`. The parent supplies the list and the function that reloads it,
 * so this component never changes the rows itself. Each action waits for its outcome and calls
 * `reload` only if something has really changed.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, inject, input, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline, ellipsisVertical, trashOutline } from 'ionicons/icons';
import type { PagedList } from '@core/data/paged-list';
import { ModalService } from '@core/feedback/modal.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import { ClientService } from '@core/people/client.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { mayChangeStatus } from '../client-rights';
import { ClientRecordService } from '../client-record.service';
import { ClientFamilyMemberPopupComponent } from './client-family-member-popup.component';
import { FamilyMember } from './family-member.model';

addIcons({ createOutline, ellipsisVertical, trashOutline });

/** Lists the members of a family, for the business and for the client, who can add, edit and remove them. */
@Component({
  selector: 'app-family-members',
  imports: [ClientAvatarComponent, IonIcon, ListFrameComponent, NgTemplateOutlet, PlainDirective],
  templateUrl: './family-members.component.html',
  styles: `
    :host {
      display: flex;
      flex: 1;
      min-height: 0;
    }
  `,
})
export class FamilyMembersComponent {
  readonly #clients = inject(ClientService);
  readonly #records = inject(ClientRecordService);
  /**
   * `mayChangeStatus` injects a service, so it has to run while the component is being created and
   * not when a menu opens. Members are clients too, which is why removing one depends on the same
   * permission as deleting a client.
   */
  readonly #mayChangeStatus = mayChangeStatus();
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);

  readonly list = input.required<PagedList<FamilyMember>>();
  /** The client with the master account. */
  readonly masterId = input.required<string>();
  readonly canChange = input(true);
  /** Reloads after a member was added, edited or removed, even if the user has left the page. */
  readonly reload = input.required<() => Promise<void>>();
  /** Handles pull-to-refresh if more than the list has to be reloaded. */
  readonly refresh = input<(() => Promise<unknown>) | null>(null);

  /**
   * Reading this before the view exists throws. `open` reads it only in response to the user, when
   * the template is there.
   */
  protected readonly head = viewChild.required<TemplateRef<unknown>>('head');
  /** The member whose menu is open. */
  protected readonly chosen = signal(new FamilyMember());

  /**
   * Adds a member if called without one. The new or changed account belongs to `masterId`,
   * whichever row was used.
   */
  protected async edit(member?: FamilyMember): Promise<void> {
    const inputs = { member, parentClientId: this.masterId() };
    const result = await this.#modal.openModal(ClientFamilyMemberPopupComponent, inputs, 'modal-popup');
    // A popup that was cancelled gives no `isChanges`, so the list is left alone. The first pair
    // of brackets reads the input and the second calls the function it holds.
    if (result?.isChanges) await this.reload()();
  }

  protected open(member: FamilyMember): void {
    // Set before the menu opens, so that the `head` template doesn't start out with the member
    // from the previous menu.
    this.chosen.set(member);
    void this.#menu.open(this.head(), [
      { text: 'Edit', icon: 'create-outline', act: () => this.edit(member) },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isDanger: true,
        isShown: this.#mayChangeStatus,
        act: () => this.#remove(member),
      },
    ]);
  }

  /**
   * Asking the user, sending the request and reporting the outcome are all left to `remove`, which
   * is given the texts and the call to make.
   */
  async #remove({ id, shownName }: FamilyMember): Promise<void> {
    const isRemoved = await this.#clients.remove({
      ask: {
        header: 'Remove family account',
        message: markup`Are you sure you want to remove the <b>${shownName}</b> account?<br/>Their plans and history will be permanently deleted, and their upcoming bookings will be cancelled. Anyone who knows the family's password can still sign in.`,
      },
      // `owed` is supplied by `remove` and passed on with the member's id.
      send: (owed) => this.#records.deleteFamilyAccount(id, owed),
      rule: 'payload',
      ok: 'Family Account successfully removed',
      refused: 'Unable to remove account',
    });
    // A falsy result means that no account was removed, so there is nothing to reload.
    if (isRemoved) await this.reload()();
  }
}
