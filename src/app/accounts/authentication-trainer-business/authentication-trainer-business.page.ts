import { Component, computed, inject, linkedSignal, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { EMPTY, type Observable, Subject, catchError, debounceTime, finalize, of, switchMap } from 'rxjs';
import { type FoundBusiness, UserService } from '@core/session/user.service';
import { BasePage } from '@core/page/base-page';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NavParamsService } from '@core/utilities/nav-params.service';

addIcons({ chevronForward });

const TYPING_PAUSE = 500;

/** What the search page hands over. */
interface Found {
  readonly trainers: readonly FoundBusiness[];
  readonly searchStr: string;
  readonly isClientArea: boolean;
}

/** The businesses that a search has found. The one that is tapped gets a new client. */
@Component({
  selector: 'app-authentication-trainer-business',
  imports: [AvatarRandomComponent, IonIcon, ListFrameComponent, PageHeaderComponent, SearchBarComponent],
  templateUrl: './authentication-trainer-business.page.html',
  styleUrl: './authentication-trainer-business.page.css',
})
export default class AuthenticationTrainerBusinessPage extends BasePage {
  readonly #users = inject(UserService);
  readonly #nav = inject(NavController);
  readonly #navParams = inject(NavParamsService);

  readonly #found = signal<Found | null>(null);
  protected readonly isClientArea = computed(() => this.#found()?.isClientArea ?? false);
  protected readonly trainers = linkedSignal(() => this.#found()?.trainers ?? []);
  protected readonly searchStr = linkedSignal(() => this.#found()?.searchStr ?? '');
  protected readonly isSearching = signal(false);
  protected readonly typed = new Subject<string>();
  protected readonly list = viewChild.required(ListFrameComponent);

  constructor() {
    super();
    this.typed
      .pipe(
        debounceTime(TYPING_PAUSE),
        switchMap((text) => this.#search(text.trim())),
        takeUntilDestroyed(),
      )
      .subscribe((trainers) => this.trainers.set(trainers));
  }

  /** Coming back from the sign-up finds the page as it was left. */
  ngOnEnter(): void {
    const { state } = this.#navParams;
    if (state && 'trainers' in state) this.#found.set(state as unknown as Found);
    else if (!this.#found()) this.#navParams.backRouter();
  }

  readonly onBack = async (): Promise<void> => {
    await this.#nav.navigateBack('/trainer-info-confirm');
  };

  async select({ id }: FoundBusiness): Promise<void> {
    await this.#nav.navigateForward('/client-signup', {
      queryParams: { ptid: id, clientArea: this.searchStr() },
    });
  }

  #search(text: string): Observable<readonly FoundBusiness[]> {
    this.list().scrollToTop();
    if (!text) return of([]);
    this.isSearching.set(true);
    return this.#users.getSignupClientDetails(text, this.isClientArea()).pipe(
      // The data road has told the user; what was found before still holds.
      catchError(() => EMPTY),
      finalize(() => this.isSearching.set(false)),
    );
  }
}
