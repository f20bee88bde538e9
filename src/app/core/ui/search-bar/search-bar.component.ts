import { Component, type ElementRef, input, model, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { closeCircle, searchOutline } from 'ionicons/icons';

addIcons({ closeCircle, searchOutline });

/** The search strip under a header. */
@Component({
  selector: 'app-search-bar',
  imports: [FormsModule, IonIcon],
  template: `
    <label class="field">
      <ion-icon name="search-outline" aria-hidden="true" />
      <input
        #field
        type="search"
        enterkeyhint="search"
        autocomplete="off"
        [attr.aria-label]="placeholder()"
        [placeholder]="placeholder()"
        [(ngModel)]="text"
        (keydown.enter)="field.blur()"
      />
      @if (text()) {
        <button type="button" aria-label="Clear" (click)="clear()"><ion-icon name="close-circle" /></button>
      }
    </label>
  `,
  styleUrl: './search-bar.component.css',
})
export class SearchBarComponent {
  readonly text = model('');
  readonly placeholder = input('Search');
  protected readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  protected clear(): void {
    this.text.set('');
    this.field().nativeElement.focus();
  }
}
