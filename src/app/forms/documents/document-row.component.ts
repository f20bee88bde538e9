/*
 * Draws one file: its extension, name, date, size and, if shared, an icon. Everything is derived
 * from the file passed in, so replacing that file redraws the row.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { peopleOutline } from 'ionicons/icons';
import { type SharedDocumentModel } from '@core/people/client-document.model';
import { PlainDirective } from '@core/pipes/plain.directive';

addIcons({ peopleOutline });

/** In bytes. Larger photos aren't previewed, to save mobile data. */
const LARGEST_SHOWN = 1_000_000;

/** A file in a list, with a preview if it's a photo. */
@Component({
  selector: 'app-document-row',
  imports: [IonIcon, PlainDirective],
  template: `
    <span class="page" [class.photo]="photo()">
      @if (photo(); as address) {
        <img alt="" loading="lazy" [src]="address" />
      }
      <b>{{ file().extension }}</b>
    </span>
    <span class="row-body">
      <span class="row-title" [plain]="file().public_filename"></span>
      <span class="row-text line">
        <span class="date">
          @if (file().is_shared) {
            <ion-icon name="people-outline" role="img" aria-label="Shared" />
          }
          {{ file().web_date }}
        </span>
        <span>{{ file().filesizeStr }}</span>
      </span>
    </span>
  `,
  styleUrl: './document-row.component.css',
  host: { '[class.shared]': 'file().is_shared' },
})
export class DocumentRowComponent {
  readonly file = input.required<SharedDocumentModel>();

  /**
   * The address of the preview, or undefined for other files and for photos that are too large. A
   * photo of 1,000,000 bytes is still previewed, one of 1,000,001 isn't. The template uses the
   * same value to decide on the image and on the `photo` class, so the two can't disagree.
   */
  protected readonly photo = computed(() => {
    const { isPhoto, filesize, original_file } = this.file();
    return isPhoto && filesize <= LARGEST_SHOWN ? original_file : undefined;
  });
}
