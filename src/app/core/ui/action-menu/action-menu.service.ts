import { Injectable, type TemplateRef, inject } from '@angular/core';
import { ModalService } from '@core/feedback/modal.service';
import { ActionMenuComponent, type MenuAction } from './action-menu.component';

/** Opens the menu of a row: a card at the bottom with the row's name, or a copy of the row, above the actions. */
@Injectable({ providedIn: 'root' })
export class ActionMenuService {
  readonly #modal = inject(ModalService);

  /** Shows the actions of a row, and does the one that is chosen once the menu has gone. */
  async open(head: string | TemplateRef<unknown>, actions: readonly MenuAction[]): Promise<void> {
    const inputs = typeof head === 'string' ? { title: head, actions } : { head, actions };
    const chosen = await this.#modal.openModal(ActionMenuComponent, inputs, 'modal-popover');
    await chosen?.act();
  }
}
