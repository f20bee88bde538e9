import { Component, type ElementRef, afterRenderEffect, inject, input, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { nameAfter } from '@core/feedback/page-focus';
import { PlainDirective } from '@core/pipes/plain.directive';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { chevronBackOutline } from '../first-icons';

addIcons({ chevronBackOutline });

/**
 * The header of a page: its title and a back arrow. `slot="end"` is for buttons on the right, `slot="below"` for tabs
 * or a search bar below the coloured bar.
 */
@Component({
  selector: 'app-page-header',
  imports: [IonIcon, PlainDirective],
  templateUrl: './page-header.component.html',
  styleUrl: './page-header.component.css',
})
export class PageHeaderComponent {
  readonly #navParams = inject(NavParamsService);

  /** May contain HTML entities, as names entered on the website do. */
  readonly title = input('');
  readonly subtitle = input('');
  /** Opens something when the user taps the subtitle. */
  readonly subtitleOpens = input<() => unknown>();
  /** For pages in the tab bar: a large title on the left, and no back arrow. */
  readonly isTab = input(false);
  readonly hasBack = input(true);
  /** Called by the back arrow. By default it leads to the previous page. */
  readonly back = input<() => unknown>(() => this.#navParams.backRouter());
  /** Asks before the user leaves. Pass `mayLeave` of the page's `EditedForm`. */
  readonly mayLeave = input<() => Promise<boolean>>();
  protected readonly heading = viewChild.required<ElementRef<HTMLElement>>('heading');

  constructor() {
    afterRenderEffect(() => {
      this.title();
      this.subtitle();
      nameAfter(this.heading().nativeElement);
    });
  }

  /** Does the same as a tap on the back arrow. */
  readonly leave = (): unknown => {
    const mayLeave = this.mayLeave();
    return mayLeave ? mayLeave().then((may) => may && this.back()()) : this.back()();
  };

  /**
   * For keyboard users: the tab bar comes after the page, whose list may load more rows each time the focus reaches its
   * end.
   */
  protected goToTabs(): void {
    const first = this.heading().nativeElement.closest('ion-tabs')?.querySelector('ion-tab-button');
    first?.shadowRoot?.querySelector('a')?.focus();
  }
}
