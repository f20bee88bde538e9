/*
 * Renders terms that arrive as markup and keeps `isAccepted` in step with the checkboxes inside
 * them. Those boxes aren't part of the template and can't be bound, so their state is read from
 * the page: after a render with new terms, and on each change event that bubbles up to the
 * container.
 */
import { Component, ElementRef, afterRenderEffect, inject, input, model } from '@angular/core';
import { SafePipe } from '@core/pipes/safe.pipe';
import { markControls } from '@core/ui/field/mark-controls';

/** A provider's terms as markup. All checkboxes in them have to be ticked. Without any, no consent is needed. */
@Component({
  selector: 'app-provider-terms',
  imports: [SafePipe],
  template: `<div class="form-note" [innerHTML]="terms() | safe" (change)="checkBoxes()"></div>`,
  styles: `
    :host {
      display: block;
    }

    :host ::ng-deep p + p {
      margin-top: 12px;
    }

    :host ::ng-deep input[type='checkbox'] {
      margin: 2px 8px 2px 0;
      vertical-align: middle;
    }

    :host(.wrong) ::ng-deep input[type='checkbox']:not(:checked) {
      border: 2px solid var(--danger);
    }
  `,
  host: { '[class.wrong]': 'hasError()' },
})
export class ProviderTermsComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly terms = input<string | null>();
  readonly isAccepted = model(false);
  readonly hasError = input(false);

  constructor() {
    markControls(this.hasError, 'div');
    afterRenderEffect(() => {
      // Read only so that the effect runs again when the terms change. It has to run after
      // rendering, when the new boxes are in the page.
      this.terms();
      this.checkBoxes();
    });
  }

  protected checkBoxes(): void {
    const boxes = [...this.#element.querySelectorAll<HTMLInputElement>('input[type=checkbox]')];
    // `every` is true for an empty list, which is how terms without checkboxes count as accepted.
    this.isAccepted.set(boxes.every((box) => box.checked));
  }
}
