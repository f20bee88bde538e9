/*
 * Mounts the provider's card fields in this component's own elements and turns what is entered
 * into a stored card. After the first render, the script is loaded and one field is mounted for
 * each part, and the result is kept in `#mounted` for saving, restyling and cleaning up. A save
 * first gets a token from the provider, then sends the token's id to the server with the client's
 * id. A request that got no reply is remembered, so that the next save can check whether the card
 * was stored before sending it again.
 */
import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  signal,
  viewChildren,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircle } from 'ionicons/icons';
import { lastValueFrom, tap } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { escapeText } from '@core/records/markup';
import { Unanswered } from '@core/session/unanswered';
import { trackDarkMode } from '@core/ui/dark';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { GatewayRequests } from '../gateway-requests';
import { hasCard } from './stored-cards';
import {
  type CardElement,
  type CardPart,
  type CardToken,
  type Stripe,
  StripeService,
} from './stripe.service';

addIcons({ alertCircle });

const ADDED = 'Card has been added successfully';

/**
 * Phones enlarge the text in the provider's frame by themselves, so set its size before scaling. A card number must fit
 * even at double size.
 */
const fontSize = () => `${Math.min(17, 0.045 * innerWidth)}px`;
/**
 * The order matters. The template makes one place for each part in this order, `#mount` pairs them
 * by index, and `#store` uses the first field. If several parts have errors, the first one in this
 * order is shown.
 */
const PARTS: readonly CardPart[] = ['cardNumber', 'cardExpiry', 'cardCvc'];

interface Mounted {
  readonly stripe: Stripe;
  readonly card: readonly CardElement[];
}

/** The provider's card fields. `onSave` stores the card for the client. */
@Component({
  selector: 'app-payment-gateway-stripe-controls-component',
  imports: [IonIcon, PlainDirective, RetryComponent],
  template: `
    <p class="brands">
      <img src="assets/img/card/Visa.png" alt="Visa" />
      <img src="assets/img/card/MasterCard.png" alt="MasterCard" />
      <img src="assets/img/card/AmericanExpress.png" alt="American Express" />
    </p>
    <app-retry [lists]="[field]" />
    <div class="card" [hidden]="field.hasFailed()">
      @for (part of PARTS; track part) {
        <div #place [class]="part" [class.card-error]="errors()[part]"></div>
      }
    </div>
    @if (error()) {
      <p class="field-error" role="alert"><ion-icon name="alert-circle" /><span [plain]="error()"></span></p>
    }
  `,
  styleUrl: './stripe-controls.component.css',
})
export class PaymentGatewayStripeControlsComponent {
  readonly #gateway = inject(GatewayRequests);
  readonly #loader = inject(LoaderService);
  readonly #stripes = inject(StripeService);
  readonly #toast = inject(ToastService);
  readonly #unanswered = inject(Unanswered);
  readonly #writes = inject(WriteService);

  readonly clientId = input.required<string>();
  readonly publicKey = input.required<string>();

  protected readonly PARTS = PARTS;
  protected readonly errors = signal<Readonly<Partial<Record<CardPart, string>>>>({});
  protected readonly error = computed(() => PARTS.map((part) => this.errors()[part]).find(Boolean) ?? '');
  protected readonly places = viewChildren<ElementRef<HTMLElement>>('place');
  /**
   * Mounting runs as the load of a `Choices`, so that the template can hide the fields and offer a
   * retry when the script fails to load. There is nothing to choose from, which is why `#mount`
   * returns an empty list.
   */
  protected readonly field = new Choices('card field', () => this.#mount());
  /**
   * Null until the fields are mounted. Until then `onSave` resolves to false and the styling
   * effect has nothing to update.
   */
  readonly #mounted = signal<Mounted | null>(null);
  readonly #destroyed = inject(DestroyRef);

  constructor() {
    // The places exist only once the view has been rendered, and the fields need them to be
    // mounted.
    afterNextRender(() => this.field.load());
    this.#destroyed.onDestroy(() => this.#mounted()?.card.forEach((part) => part.destroy()));
    const isDark = trackDarkMode();
    // Restyles the mounted fields when dark mode changes. `isDark` is called only so that the
    // effect depends on it, as the colors themselves are read from the computed styles. It also
    // runs when `#mounted` is set.
    effect(() => {
      isDark();
      const card = this.#mounted()?.card;
      this.places().forEach(({ nativeElement: place }, at) => card?.[at]?.update(styleFor(place)));
    });
  }

  /** Resolves to whether the card was stored. */
  async onSave(): Promise<boolean> {
    const mounted = this.#mounted();
    return mounted !== null && this.#loader.during(() => this.#store(mounted));
  }

  async #store({ stripe, card }: Mounted): Promise<boolean> {
    // One field is enough to create the token, because the provider's script finds the other two.
    const [number] = card;
    if (!number) return false;
    // A rejection is turned into the same shape as an error that the provider reports, so the
    // branch below handles both.
    const { token, error } = await stripe
      .createToken(number)
      .catch((error: Error) => ({ error, token: undefined }));
    if (!token) {
      // The message comes from outside the app, so it is escaped. If there is none, the general
      // message is shown.
      this.#toast.danger(escapeText(error?.message) || MessageConstants.CLIENT_ERROR_MESSAGE);
      return false;
    }
    // If an earlier request got no reply, the card may already be stored. Check first, even if the form was reopened.
    const request = `card of client ${this.clientId()}`;
    // The stored cards are requested only if an earlier request is still marked as unanswered, so
    // a normal save needs no extra request. If that check rejects, the method ends here and the
    // card isn't sent.
    if (this.#unanswered.has(request) && (await this.#isStored(token))) {
      this.#unanswered.delete(request);
      this.#toast.info(ADDED);
      return true;
    }
    const saved = await this.#writes.runWrite({
      send: () => {
        // Marked before the request goes out and cleared only when a reply arrives. If the
        // connection fails, the mark stays and the next save checks the stored cards first.
        this.#unanswered.add(request);
        return this.#gateway
          .saveStripeCard(this.clientId(), token.id)
          .pipe(tap(() => this.#unanswered.delete(request)));
      },
      rule: 'result',
      ok: ADDED,
    });
    return saved !== null;
  }

  /** Whether the client already has the card. Rejects if that can't be checked, so that the card isn't sent again. */
  async #isStored({ card }: CardToken): Promise<boolean> {
    const reply = await lastValueFrom(this.#gateway.getClientStripe(this.clientId()));
    // Each save gets a new token, so the card is compared by its last digits and expiry instead:
    // 4444 with month 3 and year 2031 matches a stored 4444 with 03/2031. A token without card
    // details counts as not stored.
    return card !== undefined && hasCard(payloadOf<ServerRecord>(reply), card);
  }

  async #mount(): Promise<readonly never[]> {
    const stripe = await this.#stripes.setPublishableKey(this.publicKey());
    // The component may have been destroyed while the script was loading. Its cleanup has then
    // already run, so fields created now would never be destroyed.
    if (this.#destroyed.destroyed) return [];
    const elements = stripe.elements();
    const card = this.places().map(({ nativeElement: place }, at) => {
      // There are as many places as parts, so the fallback isn't reached.
      const part = PARTS[at] ?? 'cardNumber';
      const element = elements.create(part, styleFor(place));
      // A change without an error sets this part's message to undefined, which clears it. The
      // messages of the other parts are kept, so correcting the expiry doesn't hide an error in
      // the number.
      element.on('change', ({ error }) =>
        this.errors.update((errors) => ({ ...errors, [part]: error?.message })),
      );
      element.mount(place);
      return element;
    });
    this.#mounted.set({ stripe, card });
    return [];
  }
}

/** The card fields are in the provider's own frame, where the app's styles don't apply. */
function styleFor(place: HTMLElement): object {
  const style = getComputedStyle(place);
  const base = {
    // `color` itself may still be in transition between light and dark mode.
    color: style.getPropertyValue('--text'),
    fontFamily: style.fontFamily,
    fontSize: fontSize(),
    '::placeholder': { color: style.getPropertyValue('--text-2') },
  };
  return { style: { base } };
}
