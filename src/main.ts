/*
 * Starts the app: it first runs a few page-wide helpers, then bootstraps the root component with
 * the providers for errors, HTTP, routing, Ionic and the service worker. The app's own classes
 * replace several framework defaults here, such as the error handler, the location strategy and
 * the navigation controller.
 */
import { LocationStrategy } from '@angular/common';
import { provideHttpClient } from '@angular/common/http';
import { ErrorHandler, isDevMode, provideBrowserGlobalErrorListeners } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { RouteReuseStrategy, provideRouter, withPreloading, withRouterConfig } from '@angular/router';
import { provideServiceWorker } from '@angular/service-worker';
import { Capacitor } from '@capacitor/core';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { NavController } from '@ionic/angular/nav-controller';
import { environment } from '@environment';
import '@core/page/common';
import { BackNavigation } from '@core/feedback/back-navigation';
import { AppErrorHandler } from '@core/feedback/error-handler';
import { PageHistory } from '@core/feedback/page-history';
import { NEW_CLIENT_MODAL } from '@core/people/new-client-modal';
import { openChoices } from '@core/ui/field/open-choices';
import { silenceIcons } from '@core/ui/silent-icons';
import { AppComponent } from '@app/shell/app.component';
import { FirstPages } from '@app/shell/first-pages';
import { pageTransition } from '@app/shell/page-transition';
import { provideIonic } from '@app/shell/provide-ionic';
import { routes } from '@app/shell/route-table';

void silenceIcons();
openChoices();
// Browsers that support `field-sizing` can size text fields to their content in CSS, so only the
// others load the script. The start doesn't wait for it.
if (!CSS.supports('field-sizing', 'content'))
  void import('@core/ui/growing-texts').then(({ growTexts }) => growTexts());
// `useExisting` gives the router the same `PageHistory` instance that other code injects;
// `useClass` would create a second one with its own state. The service worker needs all three
// conditions, so the demo settings, where `production` is false, run without it. If the start
// fails, the error is only logged to the console.
bootstrapApplication(AppComponent, {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useClass: AppErrorHandler },
    provideHttpClient(),
    {
      provide: NEW_CLIENT_MODAL,
      // The value is a function, not the component: the dialog's code is imported when someone
      // calls it. The token lets core code open the dialog without importing from the app folder.
      useValue: async () =>
        (await import('@app/clients/client-selection-new-client/client-selection-new-client.component'))
          .ClientSelectionNewClient,
    },
    provideRouter(
      routes,
      // Keeps the browser history intact if the user goes back but then stays on a page.
      withRouterConfig({ canceledNavigationResolution: 'computed' }),
      withPreloading(FirstPages),
    ),
    { provide: LocationStrategy, useExisting: PageHistory },
    { provide: NavController, useClass: BackNavigation },
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideIonic({
      mode: 'ios',
      navAnimation: pageTransition,
      animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
      scrollAssist: true,
      scrollPadding: false,
      innerHTMLTemplatesEnabled: true,
      useSetInputAPI: true,
    }),
    // The phone app has its files on the device. A service worker would only hide newer versions.
    provideServiceWorker('ngsw-worker.js', {
      enabled: environment.production && !isDevMode() && !Capacitor.isNativePlatform(),
    }),
  ],
}).catch((error: unknown) => console.error(error));
