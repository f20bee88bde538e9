import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { ellipsisVertical, informationCircleOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';

addIcons({ ellipsisVertical, informationCircleOutline });

const BADGES = new Map<string, string>(Object.entries({ success: 'green', energized: 'yellow' }));

/**
 * A client's package, membership or other service: its status, name, price, dates and remaining credits. Tapping the
 * card opens its menu. The icons in `slot="icons"` and the credit columns handle their own taps.
 *
 *   <app-service-card kind="Package" [status]="holding.type" [look]="holding.typeStyle" [name]="holding.name" (menu)="open()">
 *     <span slot="price">$590.00</span>
 *     <span slot="when">Exp. on 30 June, 2026</span>
 *     …a line about it…
 *     <app-service-credits label="Sessions" text="7 left from 10" (follow)="…" />
 *     <app-service-credits label="Classes" text="No credits" (follow)="…" />
 *     <span slot="foot">Minimal term 12 weeks</span>
 *   </app-service-card>
 */
@Component({
  selector: 'app-service-card',
  imports: [HelpTipDirective, IonIcon, PlainDirective],
  template: `
    <div class="state">
      @if (status()) {
        <span class="badge" [class]="badge()" [plain]="status()"></span>
      }
      @if (statusTip()) {
        <ion-icon name="information-circle-outline" aria-label="About this status" [helpTip]="statusTip()" />
      }
      {{ kind() }}
      @if (hasMenu()) {
        <button
          type="button"
          class="icon-button row-opener"
          [attr.aria-label]="'Actions for ' + name()"
          (click)="menu.emit()"
        >
          <ion-icon name="ellipsis-vertical" />
        </button>
      }
    </div>
    <h2 class="name">
      <span [plain]="name()"></span>
      @if (originalName()) {
        <ion-icon name="information-circle-outline" aria-label="Original name" [helpTip]="originalName()" />
      }
      <ng-content select="[slot=icons]" />
    </h2>
    <div class="terms">
      <div class="price"><ng-content select="[slot=price]" /></div>
      <div class="when"><ng-content select="[slot=when]" /></div>
    </div>
    <div class="about"><ng-content /></div>
    <div class="credits"><ng-content select="app-service-credits" /></div>
    <div class="about foot"><ng-content select="[slot=foot]" /></div>
  `,
  styleUrl: './service-card.component.css',
  host: { class: 'card-row' },
})
export class ServiceCardComponent {
  /** "Package", or "Client" in the list of its clients. */
  readonly kind = input('');
  readonly name = input<string | null | undefined>('');
  /** The name in the catalogue, if it differs. */
  readonly originalName = input('');
  readonly status = input<string | null | undefined>('');
  /** The colour of the status: "success", "danger" or "energized". */
  readonly look = input('');
  readonly statusTip = input('');
  readonly hasMenu = input(true);
  readonly menu = output<void>();
  protected readonly badge = computed(() => BADGES.get(this.look()) ?? this.look());
}
