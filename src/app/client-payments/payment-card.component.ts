import { Component, input } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { ImgDefaultDirective } from '@core/pipes/img-default.directive';
import { PlainDirective } from '@core/pipes/plain.directive';

/** What a client pays with, drawn as the card that it is. What can be done with it stands inside. */
@Component({
  selector: 'app-payment-card',
  imports: [ImgDefaultDirective, PlainDirective],
  template: `
    <header>
      <img alt="" [src]="picture()" [default]="defaultPicture" />
      {{ title() }}
      <ng-content />
    </header>
    <p>
      @for (group of [1, 2, 3]; track group) {
        <i>****</i>
      }
      {{ last4() }}
    </p>
    <footer>
      <div><small>Card holder</small><span [plain]="holder()"></span></div>
      <div>
        <small>Exp. Date</small><span>{{ expiry() }}</span>
      </div>
    </footer>
  `,
  styleUrl: './payment-card.component.css',
})
export class PaymentCardComponent {
  readonly picture = input.required<string>();
  readonly title = input.required<string>();
  readonly last4 = input.required<string>();
  readonly holder = input.required<string>();
  readonly expiry = input.required<string>();
  protected readonly defaultPicture = Gateway.DEFAULT_CARD_ICON;
}
