import { Component, input, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '../page-header/page-header.component';
import { PullToRefreshComponent } from '../pull-to-refresh/pull-to-refresh.component';
import { SaveFooterComponent } from '../save-footer/save-footer.component';

addIcons({ trashOutline });

/**
 * The page of an editor: a header, the form as its content, and the Save button. `canRemove` adds a bin to the header.
 * Slots: `end` for more header buttons, `below` for tabs, and `foot` for buttons beside Save. Those with an icon
 * have the class `foot-action`.
 */
@Component({
  selector: 'app-editor-frame',
  imports: [IonContent, IonIcon, PageHeaderComponent, PullToRefreshComponent, SaveFooterComponent],
  template: `
    <app-page-header [title]="title()" [subtitle]="subtitle()" [back]="back()" [mayLeave]="mayLeave()">
      <ng-content select="[slot=end]" ngProjectAs="[slot=end]" />
      @if (canRemove()) {
        <button slot="end" type="button" class="bar-button" aria-label="Remove" (click)="remove()?.()">
          <ion-icon name="trash-outline" />
        </button>
      }
      <ng-content select="[slot=below]" ngProjectAs="[slot=below]" />
    </app-page-header>
    <ion-content class="form" fixedSlotPlacement="before">
      @if (refresh(); as load) {
        <app-pull-to-refresh slot="fixed" [load]="load" />
      }
      <ng-content />
    </ion-content>
    @if (!isDisplayOnly()) {
      <app-save-footer [disabled]="!canSave()" [save]="save()">
        <ng-content select=".foot-action" ngProjectAs=".foot-action" />
        <ng-content select="[slot=foot]" />
      </app-save-footer>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class EditorFrameComponent {
  readonly title = input('');
  readonly subtitle = input('');
  readonly back = input.required<() => unknown>();
  /** Asks before the user leaves. Pass `mayLeave` of the page's `EditedForm`. */
  readonly mayLeave = input<() => Promise<boolean>>();
  readonly canRemove = input(false);
  /** Pass false until the record has loaded. */
  readonly canSave = input(true);
  /** Hides the Save button. */
  readonly isDisplayOnly = input(false);
  readonly remove = input<() => unknown>();
  /** Return a promise for everything that this does: the button ignores taps until it settles. */
  readonly save = input.required<() => unknown>();
  /** Loads the record again when the user pulls down. */
  readonly refresh = input<(() => unknown) | null>(null);

  protected readonly content = viewChild.required(IonContent);

  /** Call this when another tab of the form opens. */
  scrollToTop(): void {
    void this.content().scrollToTop();
  }
}
