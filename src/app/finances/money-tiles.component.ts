import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addCircleOutline, cardOutline, receiptOutline, walletOutline } from 'ionicons/icons';
import type { MoneyTile } from './money-tiles';

addIcons({ addCircleOutline, cardOutline, receiptOutline, walletOutline });

/** Prices with at least this many characters are shown smaller. */
const LONG = 11;

/** Shows a client's totals. `reportTiles` creates the tiles for charges, payments and balance. */
@Component({
  selector: 'app-money-tiles',
  imports: [IonIcon],
  template: `
    @for (tile of tiles(); track $index) {
      <div [class]="tile.tint">
        <ion-icon [name]="tile.icon" />
        <b [class.long]="(tile.amount?.length ?? 0) >= LONG">{{ tile.amount }}</b>
        {{ tile.label }}
        @if (tile.note) {
          <small>{{ tile.note }}</small>
        }
      </div>
    }
  `,
  styleUrl: './money-tiles.component.css',
})
export class MoneyTilesComponent {
  readonly tiles = input.required<readonly MoneyTile[]>();
  protected readonly LONG = LONG;
}
