import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, input, model } from '@angular/core';
import { markControls } from '../field/mark-controls';

/**
 * A row of a client's form, built from templates for the question and its actions. A tap on the row shows or hides the
 * actions. For all other forms, use `app-field`.
 */
@Component({
  selector: 'app-item-component',
  imports: [NgTemplateOutlet],
  template: `
    <div class="app-item" (click)="showActions.set(!showActions())">
      <ng-container [ngTemplateOutlet]="contentTemplate()" />
      <ng-content />
    </div>
    @if (showActions() && !isDisableActions() && actionsTemplate(); as actions) {
      <div class="actions" (click)="$event.stopPropagation()">
        <ng-container [ngTemplateOutlet]="actions" />
      </div>
    }
  `,
  styleUrl: './form-line.css',
  styles: `
    :host(:focus-within)::after {
      height: 2px;
      background: var(--brand-ink);
    }

    .app-item {
      padding: 12px var(--side) 12px 0;
    }

    .actions {
      display: flex;
      justify-content: flex-end;
      gap: 16px;
      padding: 0 var(--side) 8px 0;
    }
  `,
  host: { '[class.wrong]': 'isError()' },
})
export class ItemComponent {
  readonly contentTemplate = input<TemplateRef<unknown> | null>(null);
  readonly actionsTemplate = input<TemplateRef<unknown> | null>(null);
  readonly showActions = model(false);
  readonly isDisableActions = input(false);
  readonly isError = input(false);

  constructor() {
    markControls(this.isError, '.app-item');
  }
}
