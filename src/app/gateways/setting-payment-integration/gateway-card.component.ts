/*
 * Draws the frame around a provider's options: title, text, status line, links, and a "Disconnect"
 * button with a confirmation. The parent passes a key of GATEWAY_CARDS, and card() looks up the
 * texts, the address and the question for it. Connection state comes in through inputs, while the
 * open state goes both ways through isOpen. No settings are changed here: disconnected tells the
 * parent that the user has agreed, and the parent does the rest.
 */
import { Component, computed, effect, inject, input, model, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkCircle, chevronDown, chevronUp, warning } from 'ionicons/icons';
import { openExternal } from '@core/device/open-external';
import { AlertService } from '@core/feedback/alert.service';
import { GATEWAY_CARDS, type GatewayCard } from './gateway-cards';

addIcons({ checkmarkCircle, chevronDown, chevronUp, warning });

/** The card of a provider with its name and status. The content is its options. Use `slot="links"` for further links. */
@Component({
  selector: 'app-gateway-card',
  imports: [IonIcon],
  template: `
    <div class="head">
      <button type="button" class="tile" tabindex="-1" aria-hidden="true" (click)="learnMore()">
        {{ card().title[0] }}
      </button>
      <div class="row-body">
        <div class="row-title">
          <h2>{{ card().title }}</h2>
          <button type="button" class="pill" (click)="learnMore()">Learn more</button>
        </div>
        <span class="row-text">{{ card().text }}</span>
      </div>
    </div>
    <div class="body">
      @if (status()) {
        <p class="status" [class.wrong]="isWrong()">
          <ion-icon [name]="isWrong() ? 'warning' : 'checkmark-circle'" />{{ status() }}
        </p>
      }
      <ng-content select="[slot=links]" />
      @if (isConnected()) {
        <div class="links">
          <button
            type="button"
            class="text-button"
            [attr.aria-expanded]="isOpen()"
            (click)="isOpen.set(!isOpen())"
          >
            Options <ion-icon [name]="isOpen() ? 'chevron-up' : 'chevron-down'" />
          </button>
          <button type="button" class="text-button danger" (click)="disconnect()">Disconnect</button>
        </div>
      }
      @if (isOpen()) {
        <ng-content />
      }
    </div>
  `,
  styleUrl: './gateway-card.component.css',
  host: { '[class.off]': 'disabled()', '[inert]': 'disabled()' },
})
export class GatewayCardComponent {
  readonly #alert = inject(AlertService);

  readonly gateway = input.required<keyof typeof GATEWAY_CARDS>();
  readonly disabled = input(false);
  readonly status = input('');
  readonly isWrong = input(false);
  /** Shows the options and the "Disconnect" button. */
  readonly isConnected = input(false);
  /**
   * Two-way, so that a parent can open the options itself. The PayPal card does so before there is
   * a connection, when the "Options" button isn't shown.
   */
  readonly isOpen = model(false);
  /** Emits after the user has confirmed. */
  readonly disconnected = output();

  protected readonly card = computed<GatewayCard>(() => GATEWAY_CARDS[this.gateway()]);
  protected readonly learnMore = (): void => openExternal(this.card().address);

  constructor() {
    // Close the options of a disconnected provider.
    effect(() => {
      // Reads only isConnected, so it runs at the start and when that input changes, not when
      // isOpen does. Options that a parent opens while isConnected stays false therefore stay
      // open.
      if (!this.isConnected()) this.isOpen.set(false);
    });
  }

  protected async disconnect(): Promise<void> {
    const { ask } = this.card();
    // A card without a question, as Stripe's, emits nothing here. An answer other than 'yes' also
    // leaves the provider connected.
    if (ask && (await this.#alert.ask(ask)) === 'yes') this.disconnected.emit();
  }
}
