import { Component, input, viewChild } from '@angular/core';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { PageHeaderComponent } from '../page-header/page-header.component';
import { SaveFooterComponent } from '../save-footer/save-footer.component';

addIcons({ trashOutline });

/**
 * The page of an editor: title, a bin for what exists already, the form that is its content, and the button that saves.
 * The slots of the page header (`end` for further signs, `below` for tabs) work here too; so do the footer's signs, and
 * quiet buttons with `slot="foot"`.
 */
@Component({
  selector: 'app-editor-frame',
  imports: [IonContent, IonIcon, IonRefresher, IonRefresherContent, PageHeaderComponent, SaveFooterComponent],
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
        <ion-refresher slot="fixed" (ionRefresh)="pull($any($event), load)">
          <ion-refresher-content />
        </ion-refresher>
      }
      <ng-content />
    </ion-content>
    @if (!isDisplayOnly()) {
      <app-save-footer [disabled]="!canSave()" [save]="save()">
        <ng-content select=".foot-sign" ngProjectAs=".foot-sign" />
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
  /** Asked before: that of its `Typed`. */
  readonly mayLeave = input<() => Promise<boolean>>();
  readonly canRemove = input(false);
  /** What was never loaded can't be saved. */
  readonly canSave = input(true);
  /** There is nothing to save, and no button for it. */
  readonly isDisplayOnly = input(false);
  readonly remove = input<() => unknown>();
  /** Give back the promise of all that it does: the button waits for it. */
  readonly save = input.required<() => unknown>();
  /** Loads the record again. Its promise ends the indicator, whatever comes of it. */
  readonly refresh = input<(() => unknown) | null>(null);

  protected readonly content = viewChild.required(IonContent);

  /** For another tab of the form. */
  scrollToTop(): void {
    void this.content().scrollToTop();
  }

  protected async pull(event: RefresherCustomEvent, load: () => unknown): Promise<void> {
    try {
      await load();
    } finally {
      void event.target.complete();
    }
  }
}
