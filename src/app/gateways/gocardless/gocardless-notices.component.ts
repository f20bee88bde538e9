/*
 * Renders the notices for one settings record, and each appears only if the fields it needs are
 * set. The scheme decides further: the guarantee link is for the UK, the statement name is for
 * schemes outside the euro zone, and the creditor line is for those that `isBecs` accepts. It
 * sends no requests and keeps no state, so new settings from the parent are enough to update it.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { PlainDirective } from '@core/pipes/plain.directive';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { environment } from '@environment';
import type { GocardlessSetting } from '../client-gateway-settings';
import { isBecs } from './gocardless-account';

// Registers the icon when the module loads. The template refers to it in kebab case, as
// `information-circle-outline`, and `ion-icon` couldn't find it by that name without this call.
addIcons({ informationCircleOutline });

/** The notices that clients must see wherever a mandate is created or shown. */
@Component({
  selector: 'app-gocardless-notices',
  imports: [HelpTipDirective, IonIcon, PlainDirective],
  template: `
    @let shown = settings();
    @if (shown.status) {
      <p class="form-note">
        <strong>Contact info</strong>
        @if (shown.tooltip_pt_info) {
          <ion-icon name="information-circle-outline" [helpTip]="shown.tooltip_pt_info" />
        }
      </p>
    }
    @if (shown.direct_debit_logo) {
      <p class="form-note"><img alt="Direct Debit" [src]="shown.direct_debit_logo" /></p>
    }
    @if (shown.scheme === schemes.UK && shown.guarantee_url) {
      <p class="form-note">
        <a target="_blank" rel="noopener" [href]="shown.guarantee_url">{{ guarantee() }}</a>
      </p>
    }
    @if (shown.scheme !== schemes.EURO_ZONE && shown.gc_name) {
      <p class="form-note">
        The name on your bank statement will be <strong>"<span [plain]="shown.gc_name"></span>".</strong>
      </p>
    }
    @if (hasCreditor()) {
      <p class="form-note">
        {{ shown.direct_debit_gc_id_label }}: <strong>{{ shown.gc_cr_id }}.</strong>
      </p>
    }
    @if (shown.show_privacy_notice) {
      <p class="form-note">
        Payments by GoCardless. Read the
        <a target="_blank" rel="noopener" [href]="privacyUrl">GoCardless privacy notice.</a>
      </p>
    }
  `,
  styleUrl: './gocardless-notes.css',
})
export class GocardlessNoticesComponent {
  readonly settings = input.required<GocardlessSetting>();
  /** Text of the link to the guarantee. */
  readonly guarantee = input('The direct debit guarantee');
  /**
   * A template can reach only members of its class, so the constant is exposed here.
   */
  protected readonly schemes = PaymentGatewayConstants.GOCARDLESS_SCHEME;
  protected readonly privacyUrl = `${environment.GOCARDLESS_URL}/legal/privacy/`;
  /**
   * The label and the id are printed together, so both must be there. The result is the first
   * falsy operand or the label, not a strict boolean: an empty `gc_cr_id` gives "" and hides the
   * line.
   */
  protected readonly hasCreditor = computed(() => {
    const { direct_debit_gc_id_label, gc_cr_id, scheme } = this.settings();
    return isBecs(scheme) && gc_cr_id && direct_debit_gc_id_label;
  });
}
