import { Component, inject, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '../page-header/page-header.component';
import { SaveFooterComponent } from '../save-footer/save-footer.component';

addIcons({ trashOutline });

/** The page of an editor: title, a bin for what exists already, the form that is its content, and the button that saves. */
@Component({
  selector: 'app-editor-frame',
  imports: [IonContent, IonIcon, PageHeaderComponent, SaveFooterComponent],
  template: `
    <app-page-header [title]="title()" [subtitle]="subtitle()" [back]="back()">
      @if (canRemove()) {
        <button slot="end" type="button" class="bar-button" aria-label="Remove" (click)="remove.emit()">
          <ion-icon name="trash-outline" />
        </button>
      }
    </app-page-header>
    <ion-content class="form"><ng-content /></ion-content>
    <app-save-footer
      [text]="button()"
      [disabled]="!canSave()"
      [isBusy]="state.globalState.isLoadingScreen()"
      (save)="save.emit()"
    />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class EditorFrameComponent {
  protected readonly state = inject(StateService);

  readonly title = input('');
  readonly subtitle = input('');
  readonly button = input('Save');
  readonly back = input.required<() => unknown>();
  readonly canRemove = input(false);
  /** What was never loaded can't be saved. */
  readonly canSave = input(true);
  readonly remove = output<void>();
  readonly save = output<void>();
}
