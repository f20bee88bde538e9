import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';

export interface MenuAction {
  readonly text: string;
  readonly icon: string;
  readonly isShown?: boolean;
  /** Shown last, in red. */
  readonly isDanger?: boolean;
  /** `reopen` opens the menu again, so that the user can try again after a refusal. */
  readonly act: (reopen?: () => Promise<void>) => unknown;
}

/** The card at the bottom of the screen with the actions of a row. Open it with `ActionMenuService`. */
@Component({
  selector: 'app-action-menu',
  imports: [IonIcon, NgTemplateOutlet, PlainDirective],
  template: `
    <div class="head">
      @if (head(); as template) {
        <ng-container [ngTemplateOutlet]="template" />
      } @else {
        <h2 [plain]="title()"></h2>
      }
    </div>
    <div class="actions" role="menu">
      @for (action of shown(); track action.text) {
        <button
          type="button"
          role="menuitem"
          [class.danger]="action.isDanger"
          (click)="handle.dismiss(action)"
        >
          <ion-icon [name]="action.icon" />{{ action.text }}
        </button>
      }
    </div>
  `,
  styleUrl: './action-menu.component.css',
})
export class ActionMenuComponent {
  readonly handle = injectModal<MenuAction>();
  readonly head = input<TemplateRef<unknown> | null>(null);
  readonly title = input('');
  readonly actions = input<readonly MenuAction[]>([]);

  protected readonly shown = computed(() =>
    this.actions()
      .filter((action) => action.isShown !== false)
      .sort((a, b) => Number(a.isDanger ?? false) - Number(b.isDanger ?? false)),
  );

  constructor() {
    closeWithPage(this.handle);
  }
}
