import { Component, Injector, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import {
  GuardsCheckEnd,
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  ResolveEnd,
  RouteConfigLoadEnd,
  RouteConfigLoadStart,
  Router,
} from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { Platform } from '@ionic/angular/platform';
import { filter, fromEvent, map, switchMap, timer } from 'rxjs';
import { KeyboardService } from '@core/device/keyboard.service';
import { LiveUpdate } from '@core/device/live-update';
import { PhoneScreenService } from '@core/device/phone-screen.service';
import { PushService } from '@core/device/push.service';
import { AlertService } from '@core/feedback/alert.service';
import { absorbTapAfter } from '@core/feedback/late-taps';
import { ChunkLoadErrors, isChunkLoadError } from '@core/feedback/chunk-load-errors.service';
import { ModalService } from '@core/feedback/modal.service';
import { isPageCovered } from '@core/feedback/overlays';
import { manageFocus } from '@core/feedback/page-focus';
import { PageHistory } from '@core/feedback/page-history';
import { AuthenticationService } from '@core/session/authentication.service';
import { BrandLoader } from '@core/session/brand-loader';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { LoaderComponent } from './loader/loader.component';
import { followOtherWindows } from './other-windows';

const SPLASH_TIME = 2500;
/** Until the first page is asked for again. */
const RETRY_TIME = 3000;

/** The shell: every page in one outlet, under the full-screen loader. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet, LoaderComponent],
  template: `
    <ion-app>
      @if (state.globalState.isLoadingScreen() || isFetching()) {
        <app-loader-component [style.pointer-events]="state.globalState.isLoadingScreen() ? null : 'none'" />
      }
      <ion-router-outlet [swipeGesture]="false" />
    </ion-app>
  `,
})
export class AppComponent {
  protected readonly state = inject(StateService);
  readonly #router = inject(Router);
  /** A page opens for the first time, and is still on its way. Who won't wait for it can tap something else. */
  protected readonly isFetching = toSignal(
    this.#router.events.pipe(
      // Of a page that is asked for again while it comes, these tell nothing.
      filter((event) => !(event instanceof RouteConfigLoadStart || event instanceof RouteConfigLoadEnd)),
      map(
        (event) =>
          event instanceof ResolveEnd || (event instanceof NavigationError && !this.#router.navigated),
      ),
    ),
  );
  readonly #users = inject(UserService);
  readonly #keyboard = inject(KeyboardService);
  readonly #screen = inject(PhoneScreenService);
  readonly #overlays = [inject(AlertService), inject(ModalService)] as const;

  constructor() {
    inject(BrandLoader).paintKnownBrand();
    void inject(LiveUpdate).confirmStart();
    const platform = inject(Platform);
    void platform.ready().then(() => this.#onReady());
    // The framework knows nothing to do for a dialog that a tap beside it doesn't close.
    const history = inject(PageHistory);
    platform.backButton.subscribeWithPriority(1, (leavePage) =>
      isPageCovered() ? history.leaveOverlay() : leavePage(),
    );
    this.state.setStartUpDataGlobal();
    const authentication = inject(AuthenticationService);
    // Before anybody signs in, as the phone's id goes with that.
    void inject(PushService).onInit();
    followOtherWindows();
    manageFocus();
    // Who pulls a page down wants to see what others have changed, be it the currency or a right.
    fromEvent(document, 'ionRefresh')
      .pipe(filter(() => authentication.isUserLogined()))
      .subscribe(() => void this.#users.refreshUserLogined());
    const injector = inject(Injector);
    effect(() => {
      if (this.state.globalState.lastestRefusedRead())
        void import('./closed-page').then(({ leaveClosedPage }) => leaveClosedPage(injector));
    });
    const router = this.#router;
    const { events } = router;
    // Where nothing moves, the next page is there before the second of two quick taps, which was meant for the one before.
    events
      .pipe(filter((event) => event instanceof NavigationEnd))
      .subscribe(() => absorbTapAfter(Promise.resolve()));
    // What lay over the page of a session that has ended would bar the way back in.
    events
      .pipe(filter((event) => event instanceof NavigationEnd && event.url === '/authentication-login'))
      .subscribe(() => this.#overlays.forEach((overlay) => void overlay.closeAll()));
    // An address without a page, as of an old link, would show nothing at all, nor would a first page that can't be fetched.
    events
      .pipe(
        filter((event) => event instanceof NavigationError),
        filter(() => !router.navigated),
        switchMap(({ url }) => timer(url === '/' ? RETRY_TIME : 0)),
      )
      .subscribe(() => void router.navigateByUrl('/'));
    const lost = inject(ChunkLoadErrors);
    events
      .pipe(
        filter((event) => event instanceof NavigationError),
        filter(({ error }) => isChunkLoadError(error)),
      )
      .subscribe(({ url }) => void lost.tell(new URL(url, document.baseURI).href));
    // After the page has let go: who is asked and stays hasn't been anywhere else. Nor has who taps something else, or the
    // same again, before the next page is there.
    const { state } = this;
    events
      .pipe(
        filter((event) => event instanceof GuardsCheckEnd),
        filter(({ shouldActivate, urlAfterRedirects }) => shouldActivate && urlAfterRedirects !== router.url),
        filter(() => router.navigated),
        switchMap(({ id }) => {
          const before = state.previousRoute;
          state.previousRoute = router.url;
          const isGivenUp = (event: unknown) =>
            (event instanceof NavigationCancel || event instanceof NavigationError) && event.id === id;
          return events.pipe(
            filter(isGivenUp),
            map(() => before),
          );
        }),
      )
      .subscribe((before) => (state.previousRoute = before));
  }

  #onReady(): void {
    void this.#users.getBrandData();
    this.#screen.useLightStatusBar();
    this.#keyboard.start();
    setTimeout(() => {
      this.#screen.hideSplash();
      this.#keyboard.letScroll();
      this.#overlays.forEach((overlay) => void overlay.prepare());
      void this.#users.onClientForceQuestionsFilling();
    }, SPLASH_TIME);
  }
}
