import {
  Component,
  DestroyRef,
  ElementRef,
  type OnInit,
  computed,
  effect,
  inject,
  input,
  signal,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronBackOutline } from '@core/ui/first-icons';
import { PhoneScreenService } from '@core/device/phone-screen.service';
import { StateService } from '@core/state/state.service';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';

addIcons({ chevronBackOutline });

/**
 * A page for people who aren't signed in: the logo or a way back, a large title, the form, and the main button at the
 * foot. It stands on the brand's own sign-in colours, and so does every block inside it.
 */
@Component({
  selector: 'app-sign-in-frame',
  imports: [IonIcon, SaveFooterComponent],
  templateUrl: './sign-in-frame.component.html',
  styleUrl: './sign-in-frame.component.css',
  host: { '[class]': 'ground()', '[class.flat]': 'brand().isMainSameLogin' },
})
export class SignInFrameComponent implements OnInit {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #screen = inject(PhoneScreenService);
  readonly #destroyed = inject(DestroyRef);
  readonly #isShown = signal(true);
  protected readonly brand = inject(StateService).brand;

  readonly title = input('');
  /** Where the arrow leads. Without it the page shows the logo. */
  readonly back = input<(() => unknown) | null>(null);
  /** The main button's text; without one the page has no button. */
  readonly button = input('');
  /** What the main button does. It waits for the promise. */
  readonly submit = input<() => unknown>(() => undefined);

  protected readonly logo = computed(() => (this.brand().id && this.brand().logo) || 'assets/img/logo.png');
  /** A brand with colours of its own looks the same by day and by night; otherwise the phone decides. */
  protected readonly ground = computed(() => {
    const { isDark, loginColor } = this.brand();
    return isDark ? 'dark' : loginColor ? 'light' : '';
  });

  constructor() {
    effect(() => {
      const isDark = (this.ground() || phoneGround()) === 'dark';
      if (this.#isShown() && !isDark) void this.#screen.useDarkStatusBar();
      else void this.#screen.useLightStatusBar();
    });
  }

  /** The page stays alive beneath the pages that it opens. */
  ngOnInit(): void {
    const page = this.#element.parentElement;
    const show = () => this.#isShown.set(true);
    const hide = () => this.#isShown.set(false);
    page?.addEventListener('ionViewDidEnter', show);
    page?.addEventListener('ionViewWillLeave', hide);
    this.#destroyed.onDestroy(() => {
      page?.removeEventListener('ionViewDidEnter', show);
      page?.removeEventListener('ionViewWillLeave', hide);
    });
  }
}

function phoneGround(): string {
  return matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
}
