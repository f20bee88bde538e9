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
import { ignoreSecondTap } from '@core/feedback/late-taps';
import { ChunkLoadErrors, isChunkLoadError } from '@core/feedback/chunk-load-errors.service';
import { ModalService } from '@core/feedback/modal.service';
import { isPageCovered } from '@core/feedback/overlays';
import { manageFocus } from '@core/feedback/page-focus';
import { hideTitleTooltips } from '@core/feedback/tooltips';
import { AuthenticationService } from '@core/session/authentication.service';
import { BrandLoader } from '@core/session/brand-loader';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { canGoBack } from '@core/utilities/nav-params.service';
import { LoaderComponent } from './loader/loader.component';
import { followOtherWindows } from './other-windows';

const SPLASH_TIME = 2500;
/** The delay before the first page is requested again. */
const RETRY_TIME = 3000;
/** Ionic handles the back button with a priority of 100 for dialogs, and 0 for pages. */
const ABOVE_DIALOGS = 101;

/**
 * Android's back button does the same as a browser's. Ionic's own handlers would leave a page without asking about
 * unsaved changes, and do nothing on the first page, where Android users expect to leave the app.
 */
async function goBackOnPhone(): Promise<void> {
  if (isPageCovered() || canGoBack()) return history.back();
  const { App } = await import('@capacitor/app');
  await App.minimizeApp();
}

/** The frame of the app: all pages in one outlet, and the loading indicator above them. */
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
  /** Whether the code of a page is still loading. Until it opens, the user can tap something else. */
  protected readonly isFetching = toSignal(
    this.#router.events.pipe(
      // These events are misleading if a page is requested again while it is loading.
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
    inject(BrandLoader).applyKnownBrand();
    void inject(LiveUpdate).confirmStart();
    const platform = inject(Platform);
    void platform.ready().then(() => this.#onReady());
    platform.backButton.subscribeWithPriority(ABOVE_DIALOGS, () => void goBackOnPhone());
    this.state.setStartUpDataGlobal();
    const authentication = inject(AuthenticationService);
    // Needed before signing in, as the login request contains the id of the phone.
    void inject(PushService).onInit();
    followOtherWindows();
    manageFocus();
    hideTitleTooltips();
    // Pulling a page down also reloads the user's settings and permissions, which others may have changed.
    fromEvent(document, 'ionRefresh')
      .pipe(filter(() => authentication.isUserLogined()))
      .subscribe(() => void this.#users.refreshUserLogined());
    const injector = inject(Injector);
    effect(() => {
      if (this.state.globalState.latestRefusedReadTime())
        void import('./closed-page').then(({ leaveClosedPage }) => leaveClosedPage(injector));
    });
    this.#watchNavigation();
  }

  #watchNavigation(): void {
    const { state } = this;
    const router = this.#router;
    const { events } = router;
    // On a slow phone, the tapped button works again shortly before the next page appears.
    events.pipe(filter((event) => event instanceof NavigationEnd)).subscribe(ignoreSecondTap);
    // Dialogs left from an ended session would cover the login page.
    events
      .pipe(filter((event) => event instanceof NavigationEnd && event.url === '/authentication-login'))
      .subscribe(() => this.#overlays.forEach((overlay) => void overlay.closeAll()));
    // An unknown address, e.g. from an old link, or a first page that can't be loaded would leave the screen empty.
    events
      .pipe(
        filter((event) => event instanceof NavigationError),
        filter(() => !router.navigated),
        switchMap(({ url }) => timer(url === '/' ? RETRY_TIME : 0)),
      )
      .subscribe(() => void router.navigateByUrl('/'));
    const chunkErrors = inject(ChunkLoadErrors);
    events
      .pipe(
        filter((event) => event instanceof NavigationError),
        filter(({ error }) => isChunkLoadError(error)),
      )
      .subscribe(({ url }) => void chunkErrors.tell(new URL(url, document.baseURI).href));
    // Set the previous page only once the current one can be left, as the user may decide to stay. Restore it if
    // another page is opened before this one has loaded.
    events
      .pipe(
        filter((event) => event instanceof GuardsCheckEnd),
        filter(({ shouldActivate, urlAfterRedirects }) => shouldActivate && urlAfterRedirects !== router.url),
        filter(() => router.navigated),
        switchMap(({ id }) => {
          const before = state.previousRoute;
          state.previousRoute = router.url;
          const isAborted = (event: unknown) =>
            (event instanceof NavigationCancel || event instanceof NavigationError) && event.id === id;
          return events.pipe(
            filter(isAborted),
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
