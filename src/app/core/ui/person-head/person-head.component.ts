import { Component, computed, input, output } from '@angular/core';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PhotoControlComponent } from '../photo-control/photo-control.component';

/**
 * The top of a page about a person: photo, name and, as its content, anything below them, such as a status. Put it
 * first in the page's content, as the photo overlaps the header and scrolls with the page. If the name needs more than
 * text, as for a family, use `slot="name"`.
 */
@Component({
  selector: 'app-person-head',
  imports: [PhotoControlComponent, PlainDirective],
  template: `
    <app-photo-control
      [photo]="photo()"
      [first]="first()"
      [last]="last()"
      [color]="color()"
      [isClient]="isClient()"
      [size]="84"
      [canChange]="canChange()"
      (changePhoto)="changePhoto.emit()"
    />
    <div class="who">
      <ng-content select="[slot=name]"><h2 [plain]="name()"></h2></ng-content>
      <ng-content />
    </div>
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex-wrap: wrap;
      column-gap: 16px;
      padding: 0 var(--side) 12px;
    }

    /* Continues the header behind the photo, across the whole screen even if the content is narrower. */
    :host::before {
      position: absolute;
      top: -1px;
      left: calc(50% - 50vw);
      width: 100vw;
      height: 29px;
      background: linear-gradient(var(--header-veil) 0 0), var(--gradient);
      content: '';
    }

    app-photo-control {
      position: relative;
      flex: none;
      align-self: flex-start;
      margin: 4px 0 0 -3px;
      padding: 3px;
      border-radius: 50%;
      background: var(--page);
    }

    /* With large text, the name moves below the photo before one of its words is broken. */
    .who {
      display: flex;
      flex: 1 1 min-content;
      flex-direction: column;
      align-items: flex-start;
      max-width: 100%;
      padding-top: 36px;
      color: var(--text-2);
    }

    h2 {
      max-width: 100%;
      min-height: 26px;
      color: var(--text);
      font: 900 22px/26px var(--ion-font-family);
      overflow-wrap: break-word;
      text-wrap: pretty;
    }
  `,
})
export class PersonHeadComponent {
  readonly photo = input<string | null>();
  readonly first = input<string | null>();
  readonly last = input<string | null>();
  readonly color = input<string | null>();
  readonly isClient = input<boolean | null>();
  readonly canChange = input(true);
  readonly changePhoto = output<void>();
  protected readonly name = computed(() => [this.first(), this.last()].filter(Boolean).join(' '));
}
