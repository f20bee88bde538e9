import { Component, computed, input } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { ImgDefaultDirective } from '@core/pipes/img-default.directive';
import { PlainDirective } from '@core/pipes/plain.directive';

/** A line at the foot of a card: what it is called, and what it says. */
export type CardFact = readonly [label: string, value: string];

/**
 * The card or bank account that a client pays with, drawn as a card. What can be done with it stands inside, as
 * `sign-button`s.
 */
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
  /** Of the card's brand. Where nobody knows that, the provider's letter stands for it. */
  readonly picture = input('');
  readonly provider = input('');
  readonly title = input.required<string>();
  /** With stars for what nobody may see. */
  readonly number = input.required<string>();
  readonly facts = input.required<readonly CardFact[]>();
  protected readonly defaultPicture = Gateway.DEFAULT_CARD_ICON;
  protected readonly parts = computed(() => this.number().match(/\*{1,4}|[^\s*]+/g) ?? []);
}
