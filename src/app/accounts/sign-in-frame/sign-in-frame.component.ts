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
 * The frame of pages for signed-out users: the logo or a back button, the title, the content and the main button. The page
 * and all blocks in it use the brand's sign-in colours.
 */
@Component({
  selector: 'app-sign-in-frame',
  imports: [IonIcon, SaveFooterComponent],
  templateUrl: './sign-in-frame.component.html',
  styleUrl: './sign-in-frame.component.css',
  host: { '[class]': 'theme()', '[class.flat]': 'brand().isMainSameLogin' },
})
export class SignInFrameComponent implements OnInit {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #screen = inject(PhoneScreenService);
  readonly #destroyed = inject(DestroyRef);
  readonly #isShown = signal(true);
  protected readonly brand = inject(StateService).brand;

  readonly title = input('');
  /** The action of the back button. Without it, the page shows the logo. */
  readonly back = input<(() => unknown) | null>(null);
  /** Text of the main button. Without it, there is no button. */
  readonly button = input('');
  /** The action of the main button, which is busy until the promise resolves. */
  readonly submit = input<() => unknown>(() => undefined);

  protected readonly logo = computed(() => (this.brand().id && this.brand().logo) || 'assets/img/logo.png');
  /** Brands with their own colours look the same in light and dark mode. Otherwise the phone's setting applies. */
  protected readonly theme = computed(() => {
    const { isDark, loginColor } = this.brand();
    return isDark ? 'dark' : loginColor ? 'light' : '';
  });

  constructor() {
    effect(() => {
      const isDark = (this.theme() || phoneTheme()) === 'dark';
      if (this.#isShown() && !isDark) void this.#screen.useDarkStatusBar();
      else void this.#screen.useLightStatusBar();
    });
  }

  /** The page stays in memory below the pages it opens, so track whether it is visible. */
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

function phoneTheme(): string {
  return matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
}
