import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { NO_CREDITS } from '../membership-card';

addIcons({ chevronForward });

/**
 * A column of credits on `app-service-card`. Tapping it shows how they were used. Its content comes after the
 * text, e.g. a field to change the total, which handles its own taps.
 */
@Component({
  selector: 'app-service-credits',
  imports: [IonIcon],
  template: `
    @if (canOpen()) {
      <button type="button" (click)="follow.emit()">{{ label() }}<ion-icon name="chevron-forward" /></button>
    } @else {
      <span class="label">{{ label() }}</span>
    }
    <div class="value">
      @if (parts(); as parts) {
        <strong>{{ parts.figure }}</strong> <span class="quiet">{{ parts.words }}</span>
        @if (parts.total) {
          <b>{{ parts.total }}</b>
        }
      } @else {
        <span [class.quiet]="text() === NO_CREDITS">{{ text() }}</span>
      }
      <ng-content />
    </div>
    @if (share() !== null) {
      <div class="bar"><i [style.width.%]="100 * share()!"></i></div>
    }
  `,
  styleUrl: './service-credits.component.css',
})
export class ServiceCreditsComponent {
  protected readonly NO_CREDITS = NO_CREDITS;
  readonly label = input('');
  /** "7 left from 10", "2 per week", "unlimited" or "No credits". Numbers in it are emphasised. */
  readonly text = input('');
  /** The share that is left, from 0 to 1. */
  readonly share = input<number | null>(null);
  readonly canOpen = input(true);
  readonly follow = output<void>();

  protected readonly parts = computed(() => {
    const [, figure, words, total] = /^(\d+) (.*?)(?: (\d+))?$/.exec(this.text()) ?? [];
    return figure ? { figure, words, total } : null;
  });
}
