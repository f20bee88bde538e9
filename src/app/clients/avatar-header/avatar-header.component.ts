/*
 * Shows the head of a client's page and saves a new status or photo without a separate form. Both
 * values are local signals that start from the `currentClient` input and can run ahead of it.
 * After a save, `#change` copies the new value into the open client of the shared state, and the
 * client storage is brought up to date. Each save holds on to the id it started with, since
 * another client may be open when it ends.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { callOutline } from 'ionicons/icons';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { WriteService } from '@core/data/write.service';
import { clientsState } from '@core/people/client-list.state';
import { LoaderService } from '@core/feedback/loader.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { FileService } from '@core/photos/file.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { StateService } from '@core/state/state.service';
import { PersonHeadComponent } from '@core/ui/person-head/person-head.component';
import { PersonStatusComponent } from '@core/ui/person-head/person-status.component';
import { PhotoControlComponent } from '@core/ui/photo-control/photo-control.component';
import { mayChangeStatus } from '../client-rights';
import { inactiveQuestion } from '../inactive-question';

addIcons({ callOutline });

/**
 * A client's photo, name, status and phone numbers. Photo and status are saved immediately. With `hideInfo`,
 * only the photo shows.
 */
@Component({
  selector: 'app-avatar-header',
  imports: [
    IonIcon,
    NgTemplateOutlet,
    PersonHeadComponent,
    PersonStatusComponent,
    PhotoControlComponent,
    PlainDirective,
  ],
  templateUrl: './avatar-header.component.html',
  styleUrl: './avatar-header.component.css',
})
export class AvatarHeader {
  readonly #clients = inject(ClientService);
  readonly #files = inject(FileService);
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);
  readonly #inactiveQuestion = inactiveQuestion();

  readonly currentClient = input.required<ClientModel>();
  /** Replaces the plain name. */
  readonly nameRef = input<TemplateRef<unknown>>();
  readonly hideInfo = input(false);

  /**
   * Can be set here to show a new photo at once, and goes back to the client's own value when
   * `currentClient` changes. `status` works the same way.
   */
  protected readonly photo = linkedSignal(() => this.currentClient().photo_filename_webpath);
  protected readonly status = linkedSignal(() => this.currentClient().status);
  protected readonly statuses = [
    { key: ClientModel.ACTIVE_STATUS, title: 'Active', color: 'var(--green)' },
    { key: ClientModel.LEAD_STATUS, title: 'Active lead', color: 'var(--orange)' },
    { key: ClientModel.INACTIVE_STATUS, title: 'Inactive', color: 'var(--icon)' },
  ];
  /**
   * Drops numbers that are null, empty or blank. With '' and '0400', only '0400' is listed.
   */
  protected readonly phones = computed(() => {
    const { phone1, phone2 } = this.currentClient();
    return [phone1, phone2].filter((phone) => phone?.trim());
  });
  /**
   * Worked out once, when the component is created.
   */
  protected readonly isDisableChangeStatus = !mayChangeStatus();

  protected call(phone: string | null | undefined): void {
    void this.#clients.onCall(phone);
  }

  protected async saveStatus(status = ''): Promise<void> {
    const client = this.currentClient();
    const { id: cid } = client;
    // Shows the choice while the question and the request are pending. It is taken back below if
    // the save fails.
    this.status.set(status);
    const isEnding = status === ClientModel.INACTIVE_STATUS;
    // Only a change to inactive asks first, and that question is prepared, with the loader
    // showing, before `runWrite` is called. For the other statuses, `ask` is undefined.
    const saved = await this.#writes.runWrite({
      ask: isEnding ? await this.#loader.during(() => this.#inactiveQuestion(client)) : undefined,
      send: () => this.#clients.save({ cid, status }),
      // The reply must contain a truthy `new_client` for the save to count.
      rule: ({ new_client }) => Boolean(new_client),
      ok: 'Client has been changed',
      refused: 'Unable to edit client',
    });
    if (!saved) {
      // Reads the input again instead of using `client`, because another client may be shown by
      // now and needs its own status back.
      this.status.set(this.currentClient().status);
      return;
    }
    this.#change(cid, { status });
    await this.#clients.refreshStorage();
  }

  protected changePhoto(): void {
    // Kept for the callback, which can run after the input has moved on to another client.
    const { id } = this.currentClient();
    void this.#files.openAvatarActionSheet(
      this.photo(),
      ImageUploadActions.SET_CLIENT_MANAGEMENT_AVATAR,
      (photo, isSaved) => this.#showPhoto(id, photo ?? '', isSaved),
      id,
    );
  }

  /** A large photo can finish uploading after the user has opened another client. */
  #showPhoto(id: string, photo: string, isSaved: boolean): void {
    if (this.currentClient().id === id) this.photo.set(photo);
    // A photo that isn't saved is only shown; the shared state and the storage don't change.
    if (!isSaved) return;
    const changed = this.#change(id, { photo_filename_webpath: photo });
    // If the client is still open, its complete new record can be stored directly. Otherwise there
    // is no such record here, and the storage is refreshed instead.
    void (changed ? this.#clients.updateInStorage(changed) : this.#clients.refreshStorage());
  }

  /** Updates the open client. Null if another client has been opened since. */
  #change(id: string, changes: Partial<ClientModel>): ClientModel | null {
    const { currentItem } = this.#state.of(clientsState);
    const open = currentItem();
    // Also returns null if no client is open, since undefined differs from the id.
    if (open?.id !== id) return null;
    // A new object is needed: setting the signal to the same, mutated object wouldn't notify its
    // readers.
    const changed = new ClientModel({ ...open, ...changes });
    currentItem.set(changed);
    return changed;
  }
}
