import { Injectable, type TemplateRef, inject } from '@angular/core';
import { ModalService } from '@core/feedback/modal.service';
import { ActionMenuComponent, type MenuAction } from './action-menu.component';

/** The menu of a row: a card at the bottom of the screen with actions such as "Edit" and "Remove". */
@Injectable({ providedIn: 'root' })
export class ActionMenuService {
  readonly #modal = inject(ModalService);

  /** Shows the row's name, or a copy of the row, above its actions. Runs the chosen one after the menu has closed. */
  async open(head: string | TemplateRef<unknown>, actions: readonly MenuAction[]): Promise<void> {
    const inputs = typeof head === 'string' ? { title: head, actions } : { head, actions };
    const chosen = await this.#modal.openModal(ActionMenuComponent, inputs, 'modal-popover');
    await chosen?.act(() => this.open(head, actions));
  }
}
