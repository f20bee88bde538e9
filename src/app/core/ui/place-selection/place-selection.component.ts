/*
 * Shows places with their flags and reports one id, or null, on `done`. The list supplies the rows
 * to show, while `selected` decides which of them is highlighted. A tap goes through `choose`,
 * which moves the highlight and then leaves; the back arrow calls `leave` directly. Both ways end
 * in the same delayed emission, so the parent needs one handler.
 */
import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { PlainDirective } from '@core/pipes/plain.directive';
import { FlagComponent } from '../flag/flag.component';
import { SelectionFrameComponent } from '../selection-frame/selection-frame.component';

addIcons({ checkmarkOutline });

/** One entry of a long reference list with flags. */
export interface Place {
  /**
   * Identifies the row and is what `done` emits, so it must be unique in the list.
   */
  readonly id: string;
  readonly name: string;
  readonly iso_code?: string;
  /** Stands before the name. */
  readonly sign?: string;
}

/** The tapped row shows as chosen for a moment before the modal goes. */
const SHOWN_FOR = 200;

/** Picks a country or a currency. It reports the chosen id, also when it is left without a new choice. */
@Component({
  selector: 'app-place-selection',
  imports: [FlagComponent, IonIcon, PlainDirective, SelectionFrameComponent],
  template: `
    <app-selection-frame
      [title]="title()"
      [notice]="notice()"
      [moreText]="moreText()"
      [list]="list"
      [back]="leave"
    >
      @for (place of list.shown(); track place.id) {
        <button
          type="button"
          class="row"
          [class.active]="place.id === selected()"
          (click)="place.id !== selected() && choose(place.id)"
        >
          <app-flag [country]="place.iso_code" [currency]="place.id" />
          <span class="row-body name">
            @if (place.sign) {
              <span class="figure sign">{{ place.sign }}</span>
            }
            <span class="row-title" [plain]="place.name"></span>
          </span>
          @if (place.id === selected()) {
            <ion-icon class="row-chosen" name="checkmark-outline" aria-label="Selected" />
          }
        </button>
      }
    </app-selection-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    app-flag {
      margin: 0 4px;
    }

    .name {
      flex-direction: row;
      align-items: baseline;
      gap: 8px;
    }

    .sign {
      min-width: 48px;
      font-size: 17px;
    }
  `,
})
export class PlaceSelectionComponent {
  readonly title = input('');
  readonly notice = input('');
  readonly moreText = input('');
  readonly places = input<readonly Place[]>([]);
  readonly selectedId = input<string | null>();
  readonly done = output<string | null>();

  /**
   * Starts from the input and can be changed by a tap without the parent. If the parent passes
   * another `selectedId`, that replaces the tapped one.
   */
  protected readonly selected = linkedSignal(() => this.selectedId() ?? null);
  protected readonly list = new SelectionList({
    all: this.places,
    idOf: ({ id }) => id,
    // The list gets the name alone as the text of a place, without its `sign`.
    textOf: ({ name }) => name,
    chosen: computed(() => [this.selectedId() ?? '']),
  });

  /**
   * The template doesn't call this for the row that is already selected, so tapping that row
   * leaves the modal open.
   */
  protected choose(id: string): void {
    this.selected.set(id);
    this.leave();
  }

  /**
   * An arrow function, because the template hands it to the frame as a value and `this` must still
   * be the component. The selection is read when the timer ends, not when it starts.
   */
  protected readonly leave = (): void => {
    setTimeout(() => this.done.emit(this.selected()), SHOWN_FOR);
  };
}
