import { Component, type OnInit, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { EMPTY, type Observable, catchError, debounceTime, finalize, of, skip, switchMap } from 'rxjs';
import { type FoundBusiness, UserService } from '@core/session/user.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SearchBarComponent } from '@core/ui/search-bar/search-bar.component';
import { NavParamsService } from '@core/utilities/nav-params.service';

addIcons({ chevronForward });

const TYPING_PAUSE = 500;

/** The businesses that a search has found. The one that is tapped gets a new client. */
@Component({
  selector: 'app-authentication-trainer-business',
  imports: [AvatarRandomComponent, IonIcon, ListFrameComponent, PageHeaderComponent, SearchBarComponent],
  templateUrl: './authentication-trainer-business.page.html',
  styleUrl: './authentication-trainer-business.page.css',
})
export default class AuthenticationTrainerBusinessPage implements OnInit {
  readonly #users = inject(UserService);
  readonly #nav = inject(NavController);
  readonly #navParams = inject(NavParamsService);
  /** What the search page has handed over; nothing when the page was opened by its address. */
  readonly #found = this.#navParams.state?.['trainers'] as readonly FoundBusiness[] | undefined;

  protected readonly isClientArea = this.#navParams.state?.['isClientArea'] === true;
  protected readonly trainers = signal(this.#found ?? []);
  protected readonly searchStr = signal(String(this.#navParams.state?.['searchStr'] ?? ''));
  protected readonly isSearching = signal(false);
  protected readonly list = viewChild.required(ListFrameComponent);

  constructor() {
    toObservable(this.searchStr)
      .pipe(
        skip(1),
        debounceTime(TYPING_PAUSE),
        switchMap((text) => this.#search(text.trim())),
        takeUntilDestroyed(),
      )
      .subscribe((trainers) => this.trainers.set(trainers));
  }

  ngOnInit(): void {
    if (!this.#found) this.#navParams.backRouter();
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
    return this.#users.getSignupClientDetails(text, this.isClientArea).pipe(
      // The data road has told the user; what was found before still holds.
      catchError(() => EMPTY),
      finalize(() => this.isSearching.set(false)),
    );
  }
}
