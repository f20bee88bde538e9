import {
  Component,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  inject,
  input,
  signal,
  viewChild,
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
import { StateService } from '@core/state/state.service';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { GatewayRequests } from '../gateway-requests';
import { hasCard } from './stored-cards';
import { type CardElement, type CardToken, type Stripe, StripeService } from './stripe.service';

addIcons({ alertCircle });

const ADDED = 'Card has been added successfully';

interface Mounted {
  readonly stripe: Stripe;
  readonly card: CardElement;
}

/** The provider's card field, and the way from there to a card that is stored with the client. */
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
    <div class="card" #place [class.card-error]="error()" [hidden]="field.hasFailed()"></div>
    @if (error()) {
      <p class="fault" role="alert"><ion-icon name="alert-circle" /><span [plain]="error()"></span></p>
    }
  `,
  styleUrl: './stripe-controls.component.css',
})
export class PaymentGatewayStripeControlsComponent {
  readonly #gateway = inject(GatewayRequests);
  readonly #loader = inject(LoaderService);
  readonly #stripes = inject(StripeService);
  readonly #toast = inject(ToastService);
  readonly #unanswered = inject(StateService).globalState.unanswered;
  readonly #writes = inject(WriteService);

  readonly clientId = input.required<string>();
  readonly publicKey = input.required<string>();

  protected readonly error = signal('');
  protected readonly place = viewChild.required<ElementRef<HTMLElement>>('place');
  protected readonly field = new Choices('card field', () => this.#mount());
  readonly #mounted = signal<Mounted | null>(null);
  readonly #destroyed = inject(DestroyRef);

  constructor() {
    afterNextRender(() => this.field.load());
    this.#destroyed.onDestroy(() => this.#mounted()?.card.destroy());
  }

  /** Resolves to whether the card is stored. */
  async onSave(): Promise<boolean> {
    const mounted = this.#mounted();
    return mounted !== null && this.#loader.during(() => this.#store(mounted));
  }

  async #store({ stripe, card }: Mounted): Promise<boolean> {
    const { token, error } = await stripe
      .createToken(card)
      .catch((error: Error) => ({ error, token: undefined }));
    if (!token) {
      this.#toast.danger(escapeText(error?.message) || MessageConstants.CLIENT_ERROR_MESSAGE);
      return false;
    }
    // A card that was sent without an answer may be there, and would be stored twice. That holds for the next form too.
    const sent = `card of client ${this.clientId()}`;
    if (this.#unanswered.has(sent) && (await this.#isStored(token))) {
      this.#unanswered.delete(sent);
      this.#toast.info(ADDED);
      return true;
    }
    const saved = await this.#writes.runWrite({
      send: () =>
        this.#gateway
          .saveStripeCard(this.clientId(), token.id)
          .pipe(tap({ error: () => this.#unanswered.add(sent) })),
      rule: 'result',
      ok: ADDED,
    });
    if (saved) this.#unanswered.delete(sent);
    return saved !== null;
  }

  /** Whether the client has the card by now. It rejects when that can't be told: then nothing is sent. */
  async #isStored({ card }: CardToken): Promise<boolean> {
    const reply = await lastValueFrom(this.#gateway.getClientStripe(this.clientId()));
    return card !== undefined && hasCard(payloadOf<ServerRecord>(reply), card);
  }

  async #mount(): Promise<readonly never[]> {
    const stripe = await this.#stripes.setPublishableKey(this.publicKey());
    if (this.#destroyed.destroyed) return [];
    const place = this.place().nativeElement;
    const card = stripe.elements().create('card', { hidePostalCode: true, style: { base: typeOf(place) } });
    card.on('change', ({ error }) => this.error.set(error?.message ?? ''));
    card.mount(place);
    this.#mounted.set({ stripe, card });
    return [];
  }
}

/** The field belongs to the provider's page, where none of the app's styles reach: it is told how texts look here. */
function typeOf(place: HTMLElement): object {
  const style = getComputedStyle(place);
  const { color, fontFamily, fontSize } = style;
  return { color, fontFamily, fontSize, '::placeholder': { color: style.getPropertyValue('--text-2') } };
}
