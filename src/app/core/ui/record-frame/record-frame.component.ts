import { Component, type Signal, input, viewChild } from '@angular/core';
import { EditorFrameComponent } from '../editor-frame/editor-frame.component';
import { RetryComponent } from '../retry/retry.component';

/** The parts of a `RecordPage` that the frame uses. */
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
 * The frame of a `RecordPage`, such as a page of settings: `<app-record-frame title="Invoicing" [page]="this">`. Until
 * the record has loaded, the form shows only its labels and can't be used. Pulling down loads it again. Tabs go into
 * `slot="below"`.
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
  /** Pass false if the form can't be saved although the record has loaded. */
  readonly canSave = input(true);
  /** Adds a bin to the header. */
  readonly remove = input<() => unknown>();
  protected readonly frame = viewChild.required(EditorFrameComponent);

  /** Call this when another tab of the form opens. */
  scrollToTop(): void {
    this.frame().scrollToTop();
  }
}
