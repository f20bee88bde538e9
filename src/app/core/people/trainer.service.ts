/*
 * Provides the trainers from the list that `CachedList` keeps, and sends changes to them as
 * separate requests. The readers build on `getAll`, which can add a mark to deactivated trainers,
 * while the filters work on a list that the caller already has. The methods that send a change
 * don't touch the cached list themselves; only `updateTrainerLoginedInStorage` writes to it.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { CachedList } from '@core/data/cached-list';
import type { Reply } from '@core/data/reply';
import type { UserModel } from '@core/session/user.model';
import { TrainerModel } from './trainer.model';

interface TrainerOptions {
  /** Set `deactiveStr` for deactivated trainers. */
  readonly isShowAllDeactive?: boolean;
}

/** The business's trainers. Lists include deactivated ones; use `getAllActiveTrainer` to leave them out. */
@Injectable({ providedIn: 'root' })
export class TrainerService extends CachedList<TrainerModel> {
  protected readonly code = TrainerModel.CODE;
  protected readonly record = TrainerModel;
  protected override readonly defaultEntry = TrainerModel.NO_ASSIGNED_TRAINER;

  override async getAll(options: TrainerOptions = {}): Promise<readonly TrainerModel[]> {
    const trainers = await super.getAll();
    if (!options.isShowAllDeactive) return trainers;
    const deactiveStr = `(${TrainerModel.DEACTIVE_TITLE})`;
    // Marks copies, so the trainers from the base class stay unmarked for callers that don't ask
    // for it. Active trainers are passed on as they are.
    return trainers.map((trainer) =>
      trainer.is_deactivated ? new TrainerModel({ ...trainer, deactiveStr }) : trainer,
    );
  }

  override async getAllWithDefault(options: TrainerOptions = {}): Promise<readonly TrainerModel[]> {
    // Goes through this class's `getAll`, so the option works here too.
    return this.withDefault(await this.getAll(options));
  }

  /** Returns the latest version of a trainer, or undefined if there is none. */
  async getTrainerById(id: string): Promise<TrainerModel | undefined> {
    // Has to finish before the list is read, or the trainer could come from the older list.
    await this.refreshStorage();
    return this.getById(await this.getAll(), id);
  }

  getAllActiveTrainer(trainers: readonly TrainerModel[]): readonly TrainerModel[] {
    return trainers.filter((trainer) => !trainer.is_deactivated);
  }

  /**
   * Returns the first owner in the list, or undefined if it has none.
   */
  getOwnerTrainerId(trainers: readonly TrainerModel[]): string | undefined {
    return trainers.find((trainer) => trainer.is_owner)?.id;
  }

  /** Updates the name and photo of the signed-in user in the cached list. */
  async updateTrainerLoginedInStorage(user: UserModel): Promise<void> {
    // The account owner's id comes first: with '1' there and '2' as `trainer_id`, entry 1 is
    // changed.
    const id = user.account_owner_trainer_id || user.trainer_id;
    const trainers = await this.getAll();
    // Without an id or a matching entry, storage isn't written at all.
    if (!id || !this.getById(trainers, id)) return;
    const changes = { first_name: user.first, last_name: user.last, photo: user.photo };
    // The changes are spread last so that they replace the old values. The changed entry is a
    // plain object without the model's getters, which is enough for storage.
    const list = trainers.map((trainer) => (trainer.id === id ? { ...trainer, ...changes } : trainer));
    await this.storage.set(this.code, list);
  }

  /** For a new trainer, the id is null. */
  updateTrainer(trainer: object): Observable<Reply> {
    return this.hapiSet(TrainerModel.TRAINER, trainer);
  }

  deleteTrainer(id: string): Observable<Reply> {
    return this.hapiDelete(TrainerModel.TRAINER, id);
  }

  /**
   * The flag is sent as given, so false asks for the trainer to be active again.
   */
  deactivateTrainer(id: string, is_deactivated: boolean): Observable<Reply> {
    return this.hapiSet(TrainerModel.DEACTIVATE_TRAINER, { id, is_deactivated });
  }

  sendInvitationEmail(trainer_id: string): Observable<Reply> {
    return this.hapiSet(TrainerModel.SEND_INVITATION_EMAIL, { trainer_id });
  }
}
