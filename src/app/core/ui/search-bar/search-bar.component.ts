import { Component, type ElementRef, input, linkedSignal, model, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { closeCircle, searchOutline } from 'ionicons/icons';
import { Subject, debounce, timer } from 'rxjs';

addIcons({ closeCircle, searchOutline });

/** A search field below the header of a page. It goes into the header's `slot="below"`. */
@Component({
  selector: 'app-search-bar',
  imports: [FormsModule, IonIcon],
  template: `
    <label class="field">
      <ion-icon name="search-outline" />
      <input
        #field
        type="search"
        enterkeyhint="search"
        autocomplete="off"
        [attr.aria-label]="placeholder()"
        [placeholder]="placeholder()"
        [(ngModel)]="typed"
        (ngModelChange)="pause() ? keys.next() : find()"
        (keydown.enter)="find(); field.blur()"
      />
      @if (typed()) {
        <button type="button" aria-label="Clear" (click)="clear()"><ion-icon name="close-circle" /></button>
      }
    </label>
  `,
  styleUrl: './search-bar.component.css',
})
export class SearchBarComponent {
  readonly text = model('');
  readonly placeholder = input('Search');
  /** How long to wait after the last key before searching, in milliseconds. Use 500 if the service does the search. */
  readonly pause = input(0);
  protected readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  protected readonly typed = linkedSignal(() => this.text());
  protected readonly keys = new Subject<void>();

  constructor() {
    this.keys
      .pipe(
        debounce(() => timer(this.pause())),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.find());
  }

  protected find(): void {
    this.text.set(this.typed());
  }

  protected clear(): void {
    this.typed.set('');
    this.find();
    this.focus();
  }

  /** Call this if the user opened the page or modal in order to search. */
  focus(): void {
    this.field().nativeElement.focus();
  }
}
