/*
 * Gathers what the template shared by both record lists needs, so that the two components can't
 * drift apart in their imports, and registers its chevron icon.
 */
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { LoadMoreComponent } from '@core/ui/load-more/load-more.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';

addIcons({ chevronForward });

/** The imports of `recorded-history.html`. */
export const PARTS = [
  EmptyStateComponent,
  IonIcon,
  LoadMoreComponent,
  PlainDirective,
  SkeletonComponent,
] as const;
