/*
 * A form for an invoice line that none of the lists offers: a description and a price, turned into
 * a line by `customLine` and emitted through `add`. The component doesn't keep the lines; the
 * parent collects them and passes them back in `added` for display. The parent also calls
 * `isStarted`, `isComplete` and `save` directly, to deal with half-typed input before it closes.
 * `save` checks the typed amount first, then the signals, and empties the form only after
 * emitting.
 */
import { Component, ElementRef, inject, input, linkedSignal, output, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { ToastService } from '@core/feedback/toast.service';
import { PricePipe } from '@core/pipes/price.pipe';
import { HIGHEST_AMOUNT } from '@core/records/money';
import { isEmpty } from '@core/records/texts';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FORM } from '@core/ui/form';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { type InvoiceLine, customLine } from '../invoice-line';

/** Adds custom items to an invoice. */
@Component({
  selector: 'app-custom-tab',
  imports: [FORM, IonContent, PricePipe, SaveFooterComponent],
  template: `
    <ion-content class="form">
      <app-field label="Description">
        <input
          type="text"
          autocomplete="off"
          maxlength="500"
          placeholder="Product/Item description"
          [(ngModel)]="description"
        />
      </app-field>
      <app-field label="Price" [isShort]="true" help="For a discount, enter a negative amount, such as -10.">
        <app-number-control
          class="sum"
          decimal="true"
          [canBeEmpty]="true"
          [min]="-highest"
          [prefix]="state.globalState.currencySign()"
          [(model)]="price"
          (input)="onType($event)"
        />
        @if (!isDiscount()) {
          <p slot="under" class="form-note">This will be added to the amount the client owes.</p>
        }
      </app-field>
      @if (added().length) {
        <h2 class="heading">Added</h2>
        <ul>
          @for (line of added(); track line.key) {
            <li class="row plain">
              <span class="row-body" [plain]="line.description"></span>
              <span class="amount">{{ line.original_cost | price }}</span>
            </li>
          }
        </ul>
      }
    </ion-content>
    <app-save-footer [save]="save" />
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-width: 0;
      min-height: 0;
    }

    ul {
      padding: 0;
      margin: 0;
    }
  `,
})
export class CustomTab {
  readonly #amounts = inject(TypedAmounts);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #toast = inject(ToastService);
  protected readonly state = inject(StateService);

  /** Items added so far, shown for confirmation. */
  readonly added = input<readonly InvoiceLine[]>([]);
  readonly add = output<InvoiceLine>();

  protected readonly highest = HIGHEST_AMOUNT;
  protected readonly description = signal('');
  /**
   * Null while empty and after saving. It can also hold text, so it is converted with `Number`
   * before it is compared or emitted.
   */
  protected readonly price = signal<number | string | null | undefined>(null);
  /** `price` only changes when the user leaves the field, so `onType` sets this earlier. */
  protected readonly isDiscount = linkedSignal(() => Number(this.price()) < 0);

  /**
   * Also true for an invalid amount while both signals are still empty. The number 0 is falsy, so
   * on its own it doesn't count as started.
   */
  readonly isStarted = (): boolean => Boolean(this.description() || this.price() || this.#hasInvalidPrice());
  /**
   * The number 0 counts as missing, while a negative price such as -10 is accepted as a discount.
   */
  readonly isComplete = (): boolean =>
    !isEmpty(this.description()) && Boolean(this.price()) && !this.#hasInvalidPrice();

  /**
   * Checks the element instead of `price`, which isn't updated until the user leaves the field.
   */
  #hasInvalidPrice(): boolean {
    return this.#amounts.hasInvalid(this.#element);
  }

  protected onType({ target }: Event): void {
    // Looks for a hyphen or minus sign before the first digit, so a currency sign may come first:
    // "$-10" is a discount, "10-5" isn't. The result holds until `price` changes, when the linked
    // signal is computed again.
    this.isDiscount.set(/^\D*[-−]/.test((target as HTMLInputElement).value));
  }

  /** Adds the item. If something is missing or invalid, shows an error and returns false. */
  readonly save = (): boolean => {
    // Comes before `isComplete`, which is also false for an invalid amount but would lead to a
    // message about a missing description or price.
    if (!this.#amounts.areValid(this.#element)) return false;
    if (!this.isComplete()) {
      // If both are missing, the price is asked for first.
      this.#toast.danger(this.price() ? 'Enter a description' : 'Enter a price');
      return false;
    }
    this.add.emit(customLine(this.description(), Number(this.price())));
    // Without the reset, `isStarted` would stay true, and the parent would save the same item
    // again when it closes.
    this.description.set('');
    this.price.set(null);
    this.#toast.info('Custom item created');
    return true;
  };
}
