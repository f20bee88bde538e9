import { Component, DestroyRef, ElementRef, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { reorderTwoOutline } from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { showTip } from '../help-tip/help-tip.directive';
import { MoveMenuComponent } from './move-menu.component';
import { SortableDirective } from './sortable.directive';

addIcons({ reorderTwoOutline });

const STEPS = new Map<string, 1 | -1>([
  ['ArrowUp', -1],
  ['ArrowDown', 1],
]);

/**
 * The handle to move a row of the surrounding `appSortable` list, by dragging or with the arrow keys. A tap or the
 * Enter key opens a menu with "Up" and "Down".
 */
@Component({
  selector: 'app-sort-handle',
  imports: [IonIcon],
  template: `
    <button type="button" [attr.aria-label]="label()" (keydown)="step($event)">
      <ion-icon name="reorder-two-outline" />
    </button>
  `,
  styles: `
    :host {
      flex: none;
    }

    button {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      color: var(--icon);
      font-size: 24px;
      touch-action: none;
      user-select: none;
      -webkit-touch-callout: none;
    }
  `,
})
export class SortHandleComponent {
  readonly #list = inject(SortableDirective);
  readonly #modal = inject(ModalService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** The title of that menu, and the handle's name for screen readers: "Move Squat". */
  readonly label = input.required<string>();

  constructor() {
    const listening = new AbortController();
    inject(DestroyRef).onDestroy(() => listening.abort());
    const { signal } = listening;
    const hold = (event: PointerEvent) => this.#list.hold(this.#element, event, () => this.open());
    this.#element.addEventListener('pointerdown', hold, { signal });
    // Otherwise the drag would also refresh the page or close the modal.
    for (const name of ['touchstart', 'mousedown', 'click'])
      this.#element.addEventListener(name, (event) => event.stopPropagation(), {
        capture: true,
        passive: true,
        signal,
      });
    // Clicks by keyboard or screen reader have no pointer events.
    const click = ({ detail }: MouseEvent) => !detail && this.open();
    this.#element.addEventListener('click', click, { capture: true, signal });
  }

  protected step(event: KeyboardEvent): void {
    const by = STEPS.get(event.key);
    if (!by) return;
    event.preventDefault();
    const handle = event.currentTarget as HTMLElement;
    this.#list.step(handle, by);
    // The row has moved, which removes the focus.
    handle.focus();
    showTip(handle, this.#list.positionOf(handle));
  }

  protected open(): void {
    const step = (by: 1 | -1) => this.#list.step(this.#element, by);
    const positionNow = () => this.#list.positionOf(this.#element);
    void this.#modal.openModal(
      MoveMenuComponent,
      { title: this.label(), step, positionNow },
      'modal-popover',
    );
  }
}
