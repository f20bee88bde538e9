import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { arrowUndoOutline, checkmarkOutline, closeOutline, createOutline } from 'ionicons/icons';
import { Guard } from '@core/feedback/guard';
import { PricePipe } from '@core/pipes/price.pipe';
import { StateService } from '@core/state/state.service';
import { NumberControl } from '../controls/number-control.component';
import { TypedAmounts } from '../controls/typed-amounts.service';

addIcons({ arrowUndoOutline, checkmarkOutline, closeOutline, createOutline });

/** What the user can do with a payment period. Skipped periods can be restored, others can be skipped. */
export interface PeriodActions {
  readonly edit?: boolean;
  readonly skip?: boolean;
  readonly restore?: boolean;
  readonly retry?: boolean;
}

/**
 * A payment period: its amount, state and dates (see `periodText`), and buttons to change it. The user edits the amount
 * in the row, and `save` stores it. `save` returns null if the user cancelled the change, and false if it was refused.
 */
@Component({
  selector: 'app-period-row',
  imports: [IonIcon, NumberControl, PricePipe],
  template: `
    <div class="row-body">
      @if (!isTyping()) {
        <div class="sum">
          <span class="figure">{{ shownAmount() | price }}</span>
          @if (state()) {
            <b [class]="state().toLowerCase()">({{ state() }})</b>
          }
        </div>
      } @else {
        <div class="typing">
          <app-number-control
            decimal="true"
            [controlId]="controlId()"
            [label]="'Amount for ' + text()"
            [prefix]="currencySign()"
            [(model)]="typed"
          />
          <button
            type="button"
            class="icon-button check"
            [attr.aria-label]="'Save ' + text()"
            (click)="store()"
          >
            <ion-icon name="checkmark-outline" />
          </button>
        </div>
      }
      <div class="row-text">{{ text() }}</div>
    </div>
    @if (can().retry) {
      <button type="button" class="retry" [attr.aria-label]="'Retry ' + text()" (click)="retry.emit()">
        Retry
      </button>
    }
    @if (can().edit && !isTyping()) {
      <button type="button" class="icon-button" [attr.aria-label]="'Edit ' + text()" (click)="edit()">
        <ion-icon name="create-outline" />
      </button>
    }
    @if (can().skip) {
      <button type="button" class="icon-button" [attr.aria-label]="'Skip ' + text()" (click)="skip.emit()">
        <ion-icon name="close-outline" />
      </button>
    }
    @if (can().restore) {
      <button
        type="button"
        class="icon-button"
        [attr.aria-label]="'Restore ' + text()"
        (click)="restore.emit()"
      >
        <ion-icon name="arrow-undo-outline" />
      </button>
    }
  `,
  styleUrl: './period-row.component.css',
  host: { class: 'row plain', '[class.skipped]': 'isSkipped()' },
})
export class PeriodRowComponent {
  readonly #amounts = inject(TypedAmounts);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly #saving = new Guard();
  protected readonly currencySign = inject(StateService).globalState.currencySign;

  readonly amount = input(0);
  /** The amount that the period will have once a new price is saved. */
  readonly newAmount = input<number>();
  protected readonly shownAmount = computed(() => this.newAmount() ?? this.amount());
  /** "Paid", "Failed", "Pending" or "Completed". */
  readonly state = input('');
  readonly text = input('');
  readonly isSkipped = input(false);
  readonly actions = input<PeriodActions>({});
  readonly controlId = input('');
  readonly save = input<(amount: number) => Promise<boolean | null>>();
  readonly skip = output<void>();
  readonly restore = output<void>();
  readonly retry = output<void>();

  protected readonly can = computed(() => this.actions());
  /** The amount that the user is typing, or undefined if the row isn't being edited. */
  protected readonly typed = signal<number | string | null | undefined>(undefined);
  /** If the period was skipped in the meantime, its amount can't be saved. */
  protected readonly isTyping = computed(() => this.typed() !== undefined && Boolean(this.can().edit));

  /** Whether there is an unsaved amount. */
  readonly isChanged = computed(() => this.isTyping() && Number(this.typed() ?? 0) !== this.shownAmount());

  protected edit(): void {
    this.typed.set(this.shownAmount());
    afterNextRender(() => this.#element.querySelector('input')?.focus(), { injector: this.#injector });
  }

  /** Saves the typed amount. Resolves to false if it wasn't saved. */
  async store(): Promise<boolean> {
    if (!this.#amounts.areValid(this.#element)) return false;
    const amount = Number(this.typed() ?? 0);
    const isSame = amount === this.amount() && amount === this.shownAmount();
    const isStored = await this.#saving.run(() => isSame || this.save()?.(amount));
    if (isStored || isStored === null) this.typed.set(undefined);
    return Boolean(isStored);
  }
}

/** Saves the typed amounts of these rows. Stops and returns false if one is refused or cancelled. */
export async function saveTypedAmounts(rows: readonly PeriodRowComponent[]): Promise<boolean> {
  for (const row of rows) if (row.isChanged() && !(await row.store())) return false;
  return true;
}
