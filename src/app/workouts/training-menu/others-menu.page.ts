/*
 * Builds the menu from the business's settings and leaves for the dashboard when these hide every
 * entry. The settings are requested the first time the page is entered and on each pull to
 * refresh, and the check follows both requests. Menu and check read the same computed entries, so
 * they can't disagree.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { addIcons } from 'ionicons';
import { bodyOutline, clipboardOutline, nutritionOutline } from 'ionicons/icons';
import { BasePage } from '@core/page/base-page';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { HeaderComponent } from '@core/ui/header/header.component';
import { type MenuEntry, MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { NavService } from '@core/utilities/nav.service';

addIcons({ bodyOutline, clipboardOutline, nutritionOutline });

/** A client's menu of workout plans, nutrition plans and assessments, except those hidden by the business. */
@Component({
  selector: 'app-others-menu',
  imports: [HeaderComponent, IonContent, MenuListComponent, PullToRefreshComponent],
  template: `
    <app-header-component title="Training" />
    <ion-content>
      <app-pull-to-refresh slot="fixed" [load]="doRefresh" />
      <app-menu-list [entries]="entries()" />
    </ion-content>
  `,
})
export default class OthersMenuPage extends BasePage {
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);
  protected readonly header = viewChild.required(HeaderComponent);
  /**
   * Set before the request, so entering the page again while it is pending doesn't start a second
   * one. It stays set after a failure; pulling to refresh still loads the settings.
   */
  readonly #isOpened = signal(false);

  /**
   * Hidden entries stay in the list with `isShown` false, so the list's length doesn't tell
   * whether the menu is empty. A flag that is missing leaves its entry shown.
   */
  protected readonly entries = computed<readonly MenuEntry[]>(() => {
    const { hide_workout, hide_nutrition, hide_assessments } = this.#state.globalState.clientSettings();
    return [
      {
        label: 'Workout Plans',
        icon: 'clipboard-outline',
        isShown: !hide_workout,
        open: () => this.#nav.navigateForward('/client-workout-planner'),
      },
      {
        label: 'Nutrition Plans',
        icon: 'nutrition-outline',
        isShown: !hide_nutrition,
        open: () => this.#nav.navigateForward('/client-nutrition-planner'),
      },
      {
        label: 'Assessments',
        icon: 'body-outline',
        isShown: !hide_assessments,
        open: () => this.#nav.navigateForward('/my-assessments'),
      },
    ];
  });

  async ngOnEnter(): Promise<void> {
    // Runs on every entry, hence before the early return, and isn't awaited, so it doesn't delay
    // the settings.
    void this.header().checkUnreadExpired();
    if (this.#isOpened()) return;
    this.#isOpened.set(true);
    // Opened by its URL, the page may not have the business's settings yet.
    await this.#users.getClientSettings().catch(() => null);
    // Also reached after a failed request, and then judges by the settings already in the state.
    // The page may have been left during the wait, and navigating then would pull the user away
    // from another page.
    if (this.isOnTop()) this.#checkRouter();
  }

  /**
   * An arrow function, as it is passed to the template as a value and needs `this`. Unlike on
   * entering, a failure is passed on to the caller and skips the check.
   */
  protected readonly doRefresh = async (): Promise<void> => {
    await this.#users.refreshClientSettings();
    if (this.isOnTop()) this.#checkRouter();
  };

  /** Opens the dashboard if the menu is empty. */
  #checkRouter(): void {
    if (this.entries().every(({ isShown }) => !isShown))
      void this.#nav.navigateRoot('/tabs/dashboard', { replaceUrl: true });
  }
}
