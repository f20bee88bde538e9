import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { injectModal } from '@core/feedback/modal.service';
import { UserModel } from '@core/session/user.model';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { PickerComponent } from '@core/ui/picker/picker.component';
import { TrainerModel } from './trainer.model';

addIcons({ checkmarkOutline });

export interface TrainerSelection {
  readonly dismissed: true;
  /** Undefined if the user cancelled. */
  readonly selectedIds?: readonly string[];
  readonly isChanges?: boolean;
}

/** Selects any number of trainers. If none are selected at first, that means all. */
@Component({
  selector: 'app-trainer-selection-component',
  imports: [AvatarRandomComponent, IonIcon, PickerComponent],
  templateUrl: './trainer-selection.component.html',
  styleUrl: './selection.css',
})
export class TrainerSelectionComponent {
  readonly handle = injectModal<TrainerSelection>();

  readonly trainers = input<readonly TrainerModel[]>([]);
  readonly selectedIds = input<readonly string[] | null>([]);
  readonly isShowSelectAll = input(false);
  /**
   * For filters: the back arrow cancels, the check mark applies the selection, and "Clear filter" removes it.
   */
  readonly isManage = input(false);

  protected readonly allPicture = UserModel.DEFAULT_ALL_USERS_AVATAR;
  protected readonly items = computed(() =>
    this.trainers().map((trainer) => ({
      id: trainer.id,
      name: trainer.fullName,
      note: trainer.is_deactivated ? `(${TrainerModel.DEACTIVE_TITLE})` : undefined,
      trainer,
    })),
  );
  protected readonly giveUp = (): unknown => this.handle.dismiss({ dismissed: true });
}
