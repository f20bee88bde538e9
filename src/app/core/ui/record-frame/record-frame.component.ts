import { Component, type Signal, input, viewChild } from '@angular/core';
import { EditorFrameComponent } from '../editor-frame/editor-frame.component';
import { RetryComponent } from '../retry/retry.component';

/** What the frame needs of a `RecordPage`. */
interface Page {
  readonly name: string;
  readonly isLoaded: Signal<boolean>;
  readonly hasFailed: Signal<boolean>;
  readonly refusal: Signal<string>;
  readonly load: () => unknown;
  readonly save: () => unknown;
  readonly leave: () => unknown;
}

/**
 * The frame of a `RecordPage`: `<app-record-frame title="Invoicing" [page]="this">`. Until the record is there the form shows
 * its labels alone and takes no tap. Pulling down loads it again. Tabs stand in `slot="below"`.
 */
@Component({
  selector: 'app-record-frame',
  imports: [EditorFrameComponent, RetryComponent],
  template: `
    <app-editor-frame
      [title]="title()"
      [back]="page().leave"
      [refresh]="page().load"
      [canSave]="canSave() && page().isLoaded()"
      [isDisplayOnly]="isDisplayOnly()"
      [canRemove]="remove() !== undefined"
      [remove]="remove()"
      [save]="page().save"
    >
      <ng-content select="[slot=below]" ngProjectAs="[slot=below]" />
      <app-retry [lists]="[page()]" />
      <div [class.unknown]="!page().isLoaded()" [inert]="!page().isLoaded()">
        <ng-content />
      </div>
    </app-editor-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class RecordFrameComponent {
  readonly title = input.required<string>();
  readonly page = input.required<Page>();
  readonly isDisplayOnly = input(false);
  /** What else a save needs, beside the record. */
  readonly canSave = input(true);
  /** With it there is a bin. */
  readonly remove = input<() => unknown>();
  protected readonly frame = viewChild.required(EditorFrameComponent);

  /** For another tab of the form. */
  scrollToTop(): void {
    this.frame().scrollToTop();
  }
}
