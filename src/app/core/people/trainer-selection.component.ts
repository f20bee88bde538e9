import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { UserModel } from '@core/session/user.model';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';
import type { TrainerModel } from './trainer.model';

addIcons({ checkmarkOutline });

export interface TrainerSelection {
  readonly dismissed: true;
  /** Not set when the choice was given up. */
  readonly selectedIds?: readonly string[];
  readonly isChanges?: boolean;
}

/** Picks any number of trainers. None chosen at first stands for all. */
@Component({
  selector: 'app-trainer-selection-component',
  imports: [PlainDirective, AvatarRandomComponent, IonIcon, SelectionFrameComponent],
  templateUrl: './trainer-selection.component.html',
  styleUrl: './selection.css',
})
export class TrainerSelectionComponent {
  readonly handle = injectModal<TrainerSelection>();

  readonly trainers = input<readonly TrainerModel[]>([]);
  readonly selectedIds = input<readonly string[] | null>([]);
  readonly isShowSelectAll = input(false);
  /** The choice is a filter: the back arrow gives it up, a check sign confirms it, and it can be cleared. */
  readonly isManage = input(false);

  protected readonly allPicture = UserModel.DEFAULT_ALL_USERS_AVATAR;
  protected readonly list = new SelectionList({
    all: this.trainers,
    idOf: ({ id }) => id,
    textOf: ({ first_name, last_name }) => `${first_name ?? ''} ${last_name ?? ''}`,
    chosen: computed(() => {
      const ids = this.selectedIds();
      return ids?.length ? ids : this.trainers().map(({ id }) => id);
    }),
  });
  /** "All trainers" speaks for the rows that can be seen. */
  protected readonly isAll = computed(() => this.list.shown().every(({ id }) => this.list.isChosen(id)));

  protected toggleAll(isChosen: boolean): void {
    const shown = this.list.shown().map(({ id }) => id);
    this.list.toggleAll(shown, isChosen);
  }

  protected readonly leave = (): unknown =>
    this.isManage() ? this.handle.dismiss({ dismissed: true }) : this.confirm();

  protected confirm(): unknown {
    const selectedIds = this.list.chosenIds;
    const before = new Set(this.selectedIds());
    const isChanges = before.size !== selectedIds.length || selectedIds.some((id) => !before.has(id));
    return this.handle.dismiss({ dismissed: true, selectedIds, isChanges });
  }
}
