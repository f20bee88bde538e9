/*
 * Derives both the title and the kind of header from the route's configured path, so one component
 * can serve many routes.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { HeaderComponent } from '@core/ui/header/header.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';

/** Tabs whose path isn't their name. */
const TAB_TITLES = new Map<string, string>(
  Object.entries({
    more: 'Training',
    payments: 'Finances',
    stores: 'Store',
  }),
);

/** Stands in for a page that the app doesn't have yet: its title and a way back. */
@Component({
  selector: 'app-coming-page',
  imports: [HeaderComponent, IonContent, PageHeaderComponent],
  template: `
    @if (isTab) {
      <app-header-component [title]="title" />
    } @else {
      <app-page-header [title]="title" />
    }
    <ion-content />
  `,
})
export default class ComingPage {
  /**
   * Collects paths from the root down, without empty ones and the wildcard, which would give no
   * title.
   */
  readonly #path = inject(ActivatedRoute)
    .snapshot.pathFromRoot.map((route) => route.routeConfig?.path ?? '')
    .filter((path) => path && path !== '**');

  protected readonly isTab = this.#path[0] === 'tabs';
  protected readonly title = toTitle(this.#path.at(-1) ?? '');
}

/**
 * Names from TAB_TITLES come first. Otherwise each run of characters other than a to z becomes one
 * space: "gift-cards" turns into "Gift cards".
 */
function toTitle(path: string): string {
  const tab = TAB_TITLES.get(path);
  if (tab) return tab;
  const words = path.replace(/[^a-z]+/g, ' ').trim();
  return words.charAt(0).toUpperCase() + words.slice(1);
}
