import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { cameraOutline, closeOutline, imagesOutline, trashOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { UserConstants } from '@core/constants/user.constants';
import { BaseDataService } from '@core/data/base-data.service';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { toPhotoUrl } from '@core/records/base-model-helpers';
import { now } from '@core/records/clock';
import { format } from '@core/records/days';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { type PhotoOrigin, PhotoSource, UnreadablePicture } from './photo-source';

addIcons({ cameraOutline, closeOutline, imagesOutline, trashOutline });

export type ImageUploadAction = (typeof ImageUploadActions)[Exclude<
  keyof typeof ImageUploadActions,
  'prototype'
>];

/** Receives the photo to show, or undefined if it was removed, and whether the service has saved the change. */
export type AvatarChange = (photo: string | undefined, isSaved: boolean) => unknown;

export interface ImageUpload {
  /** The picture that `openAvatarActionSheet` passed to `triggerAvatarChange`. */
  readonly fileUri: string;
  readonly action: ImageUploadAction;
  /** The id of the client, trainer or product. Omit it for the user's own photo. */
  readonly clientId?: string;
  readonly triggerAvatarChange?: AvatarChange;
  /** Called when the upload has ended. If it failed, the user has already been told why. */
  readonly callBack?: (isStored: boolean) => unknown;
}

interface PhotoOwner extends Pick<ImageUpload, 'action' | 'clientId' | 'triggerAvatarChange'> {
  readonly photo?: string | null;
  readonly isUnsaved: boolean;
}

const { SET_CLIENT_AVATAR_REQUEST, SET_TRAINER_AVATAR_REQUEST } = UserConstants;
const {
  SET_CLIENT_PROFILE_AVATAR,
  SET_TRAINER_PROFILE_AVATAR,
  SET_CLIENT_MANAGEMENT_AVATAR,
  SET_PRODUCT_PHOTO,
} = ImageUploadActions;

/** The request for each type of photo, and its field for the owner's id. */
const REQUESTS: Readonly<Record<ImageUploadAction, { readonly code: string; readonly owner?: string }>> = {
  [SET_CLIENT_PROFILE_AVATAR]: { code: SET_CLIENT_AVATAR_REQUEST },
  [SET_TRAINER_PROFILE_AVATAR]: { code: SET_TRAINER_AVATAR_REQUEST, owner: 'trainer_id' },
  [SET_CLIENT_MANAGEMENT_AVATAR]: { code: SET_CLIENT_AVATAR_REQUEST, owner: 'client_id' },
  [SET_PRODUCT_PHOTO]: { code: SET_PRODUCT_PHOTO, owner: 'product_id' },
};

/** Lets the user take, choose and remove photos: their own, and those of clients, trainers and products. */
@Injectable({ providedIn: 'root' })
export class FileService extends BaseDataService {
  readonly #loader = inject(LoaderService);
  readonly #photos = inject(PhotoSource);
  readonly #menu = inject(ActionMenuService);
  readonly #alert = inject(AlertService);
  readonly #write = inject(WriteService);

  /**
   * Opens the menu to change a photo. A new photo is shown immediately, and the previous one again if the upload fails.
   * With `isUnsaved`, for owners that aren't saved yet, it is only shown: call `uploadImage` after the save.
   */
  async openAvatarActionSheet(
    photo: string | null | undefined,
    action: ImageUploadAction,
    triggerAvatarChange: AvatarChange,
    clientId?: string,
    isUnsaved = false,
  ): Promise<void> {
    const owner: PhotoOwner = { photo, action, triggerAvatarChange, clientId, isUnsaved };
    await this.#menu.open('Photo', [
      { text: 'Photo Library', icon: 'images-outline', act: () => this.#change(owner, 'library') },
      { text: 'Take Photo', icon: 'camera-outline', act: () => this.#change(owner, 'camera') },
      {
        text: 'Remove',
        icon: 'trash-outline',
        isShown: Boolean(photo),
        act: () => this.#askAndRemove(owner),
      },
      { text: 'Cancel', icon: 'close-outline', act: () => undefined },
    ]);
  }

  async uploadImage({ callBack, ...upload }: ImageUpload): Promise<void> {
    const isStored = await this.#upload(upload);
    callBack?.(isStored);
  }

  async #change(owner: PhotoOwner, origin: PhotoOrigin): Promise<void> {
    const fileUri = await this.#take(origin);
    if (!fileUri) return;
    owner.triggerAvatarChange?.(fileUri, false);
    if (!owner.isUnsaved && !(await this.#upload({ ...owner, fileUri })))
      owner.triggerAvatarChange?.(owner.photo ?? undefined, false);
  }

  async #take(origin: PhotoOrigin): Promise<string | null> {
    try {
      return await this.#loader.during(() => this.#photos.take(origin));
    } catch (error) {
      if (error instanceof UnreadablePicture) this.toast.danger('Unable to process image');
      console.warn(error);
      return null;
    }
  }

  async #upload({ fileUri, action, clientId, triggerAvatarChange }: ImageUpload): Promise<boolean> {
    if (isOwnerMissing(action, clientId)) return false;
    const { code, owner } = REQUESTS[action];
    const isTrainer = action === SET_TRAINER_PROFILE_AVATAR;
    const ownerId = clientId || (isTrainer && this.state.globalState.user().account_owner_trainer_id);
    const form = new FormData();
    form.append('photo', toFile(fileUri));
    if (owner && ownerId) form.append(owner, ownerId);

    try {
      const reply = await this.#loader.during(() =>
        lastValueFrom(this.hapiUpload(code, form), { defaultValue: null }),
      );
      // The session has ended, and the user is being signed out.
      if (!reply || !Object.keys(reply).length) return false;
      const { photo, error } = this.stripData<{ photo?: string; error?: string }>(reply, code, {});
      if (!photo) {
        this.toast.danger(error || 'Unable to process image');
        return false;
      }
      this.toast.info('Photo uploaded successfully');
      triggerAvatarChange?.(toPhotoUrl(photo), true);
      return true;
    } catch (error) {
      if (!(error instanceof HttpErrorResponse && error.status === 401))
        this.toast.danger('Photo upload failed');
      return false;
    }
  }

  async #askAndRemove({ action, clientId, triggerAvatarChange, isUnsaved }: PhotoOwner): Promise<void> {
    const message = 'Are you sure you want to remove this photo?';
    if ((await this.#alert.ask({ message, header: 'Confirmation' })) !== 'yes') return;
    if (isUnsaved) return void triggerAvatarChange?.(undefined, false);
    if (isOwnerMissing(action, clientId)) return;
    const removed = await this.#write.runWrite({
      send: () => this.hapiDelete(REQUESTS[action].code, clientId || this.#ownId(action)),
      rule: 'result',
      ok: 'Photo has been removed',
      refused: 'Photo cannot be removed',
      ignoresServiceText: true,
    });
    if (removed) triggerAvatarChange?.(undefined, true);
  }

  #ownId(action: ImageUploadAction): string | undefined {
    const { id, account_owner_trainer_id, trainer_id } = this.storage.getUser();
    return action === SET_TRAINER_PROFILE_AVATAR ? account_owner_trainer_id || trainer_id : id;
  }
}

/** Without an id, the photo is the user's own. That is never the case for clients and products. */
function isOwnerMissing(action: ImageUploadAction, id?: string): boolean {
  return !id && (action === SET_CLIENT_MANAGEMENT_AVATAR || action === SET_PRODUCT_PHOTO);
}

function toFile(fileUri: string): File {
  const bytes = Uint8Array.from(atob(fileUri.split(',')[1]), (character) => character.charCodeAt(0));
  const name = `${format('yyyyMMddHHmm', now())}\u001d${format('ss', now())}.png`;
  return new File([bytes], name, { type: 'image/png' });
}
