import { Component, ElementRef, computed, inject, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline, createOutline, trashOutline } from 'ionicons/icons';
import { PricePipe } from '@core/pipes/price.pipe';
import { HIGHEST_AMOUNT } from '@core/records/money';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FORM } from '@core/ui/form';
import type { TaxDeductType } from '../invoice.constants';
import { type InvoiceLine, changeLine, sumsOf, withoutLine } from '../invoice-line';
import { priceShownAs } from '../invoice-tax';

addIcons({ checkmarkOutline, createOutline, trashOutline });

/** The lines of an invoice and their total. Descriptions and amounts can be edited. */
@Component({
  selector: 'app-invoice-lines',
  imports: [FORM, IonIcon, PricePipe],
  templateUrl: './invoice-lines.component.html',
  styleUrl: './invoice-lines.component.css',
})
export class InvoiceLinesComponent {
  readonly #amounts = inject(TypedAmounts);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly lines = model.required<readonly InvoiceLine[]>();
  readonly tax = input.required<TaxDeductType>();
  /**
   * In percent. Undefined until loaded. Until then, amounts can't be edited, as their price including tax
   * isn't known.
   */
  readonly rate = input<number>();

  protected readonly highest = HIGHEST_AMOUNT;
  protected readonly sums = computed(() => {
    const rate = this.rate();
    return sumsOf(this.lines(), rate === undefined ? 'none' : this.tax(), rate ?? 0);
  });
  protected readonly open = signal<ReadonlySet<string>>(new Set());

  protected toggle(key: string, index: number): void {
    const isOpen = this.open().has(key);
    // Keep the field open if its amount is invalid. Otherwise, the typed text would be lost.
    if (isOpen && !this.#amounts.areValid(this.#element.children.item(index))) return;
    this.open.update((open) => new Set(isOpen ? [...open].filter((other) => other !== key) : [...open, key]));
  }

  protected describe(key: string, description: string): void {
    this.lines.update((lines) => changeLine(lines, key, { description }));
  }

  protected price(key: string, amount: unknown): void {
    const original_cost = priceShownAs(Number(amount), this.tax(), this.rate() ?? 0);
    this.lines.update((lines) => changeLine(lines, key, { original_cost }));
  }

  protected remove(key: string): void {
    this.lines.update((lines) => withoutLine(lines, key));
  }
}
