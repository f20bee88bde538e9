import {
  Component,
  type ElementRef,
  computed,
  effect,
  inject,
  input,
  model,
  output,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  cardOutline,
  chevronExpand,
  chevronForward,
  cubeOutline,
  informationCircleOutline,
  logoPaypal,
  ribbonOutline,
  storefrontOutline,
  walletOutline,
} from 'ionicons/icons';
import { PricePipe } from '@core/pipes/price.pipe';
import { fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import { BookingPermissionModel, type PayMode } from '@app/events/booking/booking-permission.model';
import { bookingParams } from '@app/events/booking/booking-rules';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { BookingFlow } from '../flow/booking-flow.service';
import { payOptions } from './pay-options';

addIcons({
  cardOutline,
  chevronExpand,
  chevronForward,
  cubeOutline,
  informationCircleOutline,
  logoPaypal,
  ribbonOutline,
  storefrontOutline,
  walletOutline,
});

/** Lets a client choose how to pay for an event, and stores that in the permission: `[(bookingInfo)]`. */
@Component({
  selector: 'app-event-booking-pay-options-component',
  imports: [FORM, IonIcon],
  templateUrl: './event-booking-pay-options.component.html',
  styleUrl: './event-booking-pay-options.component.css',
})
export class EventBookingPayOptionsComponent {
  readonly #flow = inject(BookingFlow);
  readonly #gateway = inject(PaymentGatewayService);
  readonly #price = inject(PricePipe);

  readonly bookingInfo = model.required<BookingPermissionModel>();
  readonly cost = input.required<number>();
  /** Whether the permission has loaded. */
  readonly isInit = input(true);
  readonly isClass = input(false);
  /** The id of the event, as a page can have these options for several events. */
  readonly subId = input('');
  /** How other dates of the same purchase are paid. */
  readonly purchasePaymode = input<PayMode | null>(null);
  readonly isShowStore = input(false);
  /** The client has tried to book: if a payment option is still missing, the options are marked. */
  readonly wasSubmitted = input(false);
  /** Opens the store. */
  readonly triggerStore = output<void>();
  /** The client has added a payment method, so the permission has to be reloaded. */
  readonly triggerReload = output<void>();

  protected readonly form = fields(this.bookingInfo);
  protected readonly options = computed(() =>
    payOptions(this.bookingInfo(), {
      cost: this.cost(),
      price: this.#price.transform(this.cost()),
      isClass: this.isClass(),
      purchasePaymode: this.purchasePaymode(),
      isShowStore: this.isShowStore(),
      isSubClient: this.#flow.isSubClient(),
    }),
  );
  protected readonly isMissing = computed(
    () =>
      this.wasSubmitted() &&
      !this.bookingInfo().paymode &&
      Boolean(bookingParams(this.bookingInfo()).problem),
  );
  protected readonly ways = viewChild<ElementRef<HTMLElement>>('ways');
  /** The client's packages and memberships, by payment option. */
  protected readonly services = computed(() => {
    const { packages, memberships } = this.bookingInfo();
    return {
      [BookingPermissionModel.PAY_WITH_PACKAGE as string]: {
        field: this.form.packageId,
        none: 'No package',
        rows: (packages ?? []).map(({ id, package_name_f }) => ({ id, name: package_name_f })),
      },
      [BookingPermissionModel.PAY_WITH_MEMBERSHIP as string]: {
        field: this.form.membershipId,
        none: 'No membership',
        rows: (memberships.list_of_client_memberships ?? []).map(({ id, membership_name_f }) => ({
          id,
          name: membership_name_f,
        })),
      },
    };
  });

  constructor() {
    // On a small phone, the payment options may be below the visible part of the page.
    effect(() => {
      if (this.isMissing())
        this.ways()?.nativeElement.scrollIntoView({ behavior: 'smooth', block: 'center' });
    });
  }

  /** Switches between paying now and later, and clears the payment option. */
  protected payNow(need_to_pay: boolean): void {
    this.bookingInfo.update((info) => new BookingPermissionModel({ ...info, need_to_pay, paymode: null }));
  }

  protected async addMethod(): Promise<void> {
    if (await this.#gateway.openClientPay()) this.triggerReload.emit();
  }
}
