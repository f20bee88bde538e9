/*
 * Shows the businesses found by the search page and lets the user search again from here. On entry
 * the navigation state is copied into the list once, and later searches go through the list's load
 * function to the server. The last result is remembered, so that coming back without new state
 * keeps the list, and opening the page with neither leads back. Selecting a business passes its id
 * and the current search text to the sign-up form.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { of } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { PlainDirective } from '@core/pipes/plain.directive';
import { type FoundBusiness, UserService } from '@core/session/user.service';
import { BasePage } from '@core/page/base-page';
import { ListState } from '@core/state/slice';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NavParamsService } from '@core/utilities/nav-params.service';

addIcons({ chevronForward });

/** Navigation state from the search page. */
interface SearchResult {
  readonly trainers: readonly FoundBusiness[];
  readonly searchStr: string;
  readonly isClientArea: boolean;
}

/** The results of a search for a business. A tap on one opens its sign-up form. */
@Component({
  selector: 'app-authentication-trainer-business',
  imports: [
    PlainDirective,
    AvatarRandomComponent,
    IonIcon,
    ListFrameComponent,
    PageHeaderComponent,
    SearchBarComponent,
  ],
  templateUrl: './authentication-trainer-business.page.html',
  styleUrl: './authentication-trainer-business.page.css',
})
export default class AuthenticationTrainerBusinessPage extends BasePage {
  readonly #users = inject(UserService);
  readonly #nav = inject(NavController);
  readonly #navParams = inject(NavParamsService);

  /**
   * The search result that the list was last filled from. It's compared by identity on entry to
   * tell a new search from a return.
   */
  readonly #result = signal<SearchResult | null>(null);
  protected readonly isClientArea = computed(() => this.#result()?.isClientArea ?? false);
  readonly #slice = new ListState<FoundBusiness>();
  protected readonly list = new PagedList<FoundBusiness>({
    slice: () => this.#slice,
    // Blank text gives an empty list without a request.
    load: ({ text }) =>
      text.trim() ? this.#users.getSignupClientDetails(text.trim(), this.isClientArea()) : of([]),
  });

  /** Keeps the current results when returning from the sign-up form. */
  async ngOnEnter(): Promise<void> {
    const { state } = this.#navParams;
    // State without trainers belongs to some other navigation, so the remembered result is used
    // instead.
    const result = (state && 'trainers' in state ? state : this.#result()) as SearchResult | null;
    if (!result) {
      this.#navParams.backRouter();
      return;
    }
    // Only a new result resets the text and the list. Otherwise a search made on this page would
    // be overwritten by the older one.
    if (result !== this.#result()) {
      // Comes before the list is used, as load reads isClientArea from this result.
      this.#result.set(result);
      this.list.text.set(result.searchStr);
      this.list.show(result.trainers);
    }
    await this.list.enter();
  }

  readonly onBack = async (): Promise<void> => {
    await this.#nav.navigateBack('/trainer-info-confirm');
  };

  async select({ id }: FoundBusiness): Promise<void> {
    // Sends the text now in the list, which may differ from the searchStr that the page was opened
    // with.
    await this.#nav.navigateForward('/client-signup', {
      queryParams: { ptid: id, clientArea: this.list.text() },
    });
  }
}
