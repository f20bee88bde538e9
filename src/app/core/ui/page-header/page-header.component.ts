import { Component, type ElementRef, afterRenderEffect, inject, input, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { nameAfter } from '@core/feedback/page-focus';
import { PlainDirective } from '@core/pipes/plain.directive';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { chevronBackOutline } from '../first-icons';

addIcons({ chevronBackOutline });

/**
 * The slim branded bar on top of a page. What stands in `slot="end"` comes at its right, what stands in `slot="below"`
 * (tabs, a search bar) beneath it on the page's own ground.
 */
@Component({
  selector: 'app-page-header',
  imports: [IonIcon, PlainDirective],
  templateUrl: './page-header.component.html',
  styleUrl: './page-header.component.css',
})
export class PageHeaderComponent {
  readonly #navParams = inject(NavParamsService);

  /** Markup, as names are that people have typed on the web site. */
  readonly title = input('');
  readonly subtitle = input('');
  /** Where a tap on the subtitle leads, if anywhere. */
  readonly subtitleOpens = input<() => unknown>();
  /** Tab pages carry a large title at the left and no way back. */
  readonly isTab = input(false);
  readonly hasBack = input(true);
  /** Where the back arrow leads; to the page before when not given. */
  readonly back = input<() => unknown>(() => this.#navParams.backRouter());
  /** Asked before: that of its `Typed`. */
  readonly mayLeave = input<() => Promise<boolean>>();
  protected readonly heading = viewChild.required<ElementRef<HTMLElement>>('heading');

  constructor() {
    afterRenderEffect(() => {
      this.title();
      this.subtitle();
      nameAfter(this.heading().nativeElement);
    });
  }

  /** What a tap on the back arrow does. */
  readonly leave = (): unknown => {
    const mayLeave = this.mayLeave();
    return mayLeave ? mayLeave().then((may) => may && this.back()()) : this.back()();
  };

  /** Their bar stands after the page, whose list may load more rows whenever the focus comes to its end. */
  protected goToTabs(): void {
    const first = this.heading().nativeElement.closest('ion-tabs')?.querySelector('ion-tab-button');
    first?.shadowRoot?.querySelector('a')?.focus();
  }
}
