import { Component, DestroyRef, ElementRef, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { reorderTwoOutline } from 'ionicons/icons';
import { SortableDirective } from './sortable.directive';

addIcons({ reorderTwoOutline });

const STEPS = new Map<string, 1 | -1>([
  ['ArrowUp', -1],
  ['ArrowDown', 1],
]);

/** By this a row of the nearest `appSortable` list is moved: held by a finger, or with the arrow keys. */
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
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** What it does, for those who can't see it: "Move Squat". */
  readonly label = input.required<string>();

  constructor() {
    const listening = new AbortController();
    inject(DestroyRef).onDestroy(() => listening.abort());
    const { signal } = listening;
    this.#element.addEventListener('pointerdown', (event) => this.#list.hold(this.#element, event), {
      signal,
    });
    // Else the page is pulled down to load anew, or the modal is pulled away.
    for (const name of ['touchstart', 'mousedown', 'click'])
      this.#element.addEventListener(name, (event) => event.stopPropagation(), {
        capture: true,
        passive: true,
        signal,
      });
  }

  protected step(event: KeyboardEvent): void {
    const by = STEPS.get(event.key);
    if (!by) return;
    event.preventDefault();
    this.#list.step(event.currentTarget as HTMLElement, by);
  }
}
