import { Component, computed, input } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { ImgDefaultDirective } from '@core/pipes/img-default.directive';
import { PlainDirective } from '@core/pipes/plain.directive';

/** A label and value at the bottom of the card. */
export type CardFact = readonly [label: string, value: string];

/** A client's payment method, drawn as a card. Buttons for it go inside, as `icon-button`s. */
@Component({
  selector: 'app-payment-card',
  imports: [ImgDefaultDirective, PlainDirective],
  template: `
    <header>
      @if (picture()) {
        <img alt="" [src]="picture()" [default]="defaultPicture" />
      } @else if (provider()) {
        <span class="letter" role="img" [attr.aria-label]="provider()">{{ provider()[0] }}</span>
      }
      <span class="title">{{ title() }}</span>
      <ng-content />
    </header>
    <p>
      @for (part of parts(); track $index) {
        @if (part.startsWith('*')) {
          <i>{{ part }}</i>
        } @else {
          {{ part }}
        }
      }
    </p>
    <footer>
      @for (fact of facts(); track fact[0]) {
        <div>
          <small>{{ fact[0] }}</small><span [plain]="fact[1]"></span>
        </div>
      }
    </footer>
  `,
  styleUrl: './payment-card.component.css',
})
export class PaymentCardComponent {
  /** The logo of the card's brand. If it is unknown, the provider's first letter is shown. */
  readonly picture = input('');
  readonly provider = input('');
  readonly title = input.required<string>();
  /** Hidden digits are asterisks. */
  readonly number = input.required<string>();
  readonly facts = input.required<readonly CardFact[]>();
  protected readonly defaultPicture = Gateway.DEFAULT_CARD_ICON;
  protected readonly parts = computed(() => this.number().match(/\*{1,4}|[^\s*]+/g) ?? []);
}
