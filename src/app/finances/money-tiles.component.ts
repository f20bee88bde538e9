import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addCircleOutline, cardOutline, receiptOutline, walletOutline } from 'ionicons/icons';
import type { MoneyTile } from './money-tiles';

addIcons({ addCircleOutline, cardOutline, receiptOutline, walletOutline });

/** From this length on a price needs smaller figures. */
const LONG = 11;

/** A client's money in a few sums: `reportTiles` has what was charged, what they have paid, and what that leaves. */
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
