/*
 * Shows the signed-in client two groups of files: those shared with them alone and those shared
 * with everyone. Both arrive in one reply and are joined into a single paged list, each row marked
 * with its group. The sections are then derived from the rows loaded so far, so the order in which
 * the groups are joined decides which section fills first. Entering the page starts the loading.
 */
import { Component, computed, inject } from '@angular/core';
import { map } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import type { ShownList } from '@core/data/shown-list';
import { BasePage } from '@core/page/base-page';
import type { SharedDocumentModel } from '@core/people/client-document.model';
import { StateService } from '@core/state/state.service';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { isAuthenticateRoute } from '@core/utilities/routes';
import { ClientFilesService } from '../client-files.service';
import { DocumentListComponent } from './document-list.component';
import { DocumentViewer } from './document-viewer.service';

/**
 * A row of the joined list. The file's id is repeated at the top level, next to the flag that says
 * which section the row belongs to.
 */
interface Shared {
  readonly id?: string;
  readonly file: SharedDocumentModel;
  readonly isMine: boolean;
}

/** The files shared with the signed-in client, and those shared with all clients. */
@Component({
  selector: 'app-client-document-photos',
  imports: [DocumentListComponent, EmptyStateComponent, ListFrameComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Shared items" [back]="back" />
    <app-list-frame [list]="shown">
      @for (section of sections(); track section.title) {
        <h2 class="heading">{{ section.title }}</h2>
        @if (section.files.length) {
          <app-document-list [files]="section.files" [actions]="actions" />
        } @else {
          <app-empty-state
            picture="assets/img/client_invoices_empty.svg"
            text="Your trainer hasn't shared any items yet"
          />
        }
      }
    </app-list-frame>
  `,
  styles: `
    app-empty-state {
      height: auto;
      min-height: 0;
      padding-block: 16px;
    }
  `,
})
export default class ClientDocumentPhotosPage extends BasePage {
  readonly #files = inject(ClientFilesService);
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);
  readonly #viewer = inject(DocumentViewer);

  /**
   * The client's own files must come first: `sections` relies on that order to know when the first
   * section is complete. Each group is reversed separately, so "latest first" holds within a
   * section but not across the joined list.
   */
  readonly #list = new PagedList<Shared>({
    load: () =>
      this.#files
        .getMyFiles()
        .pipe(
          map(({ shared_globally, shared_individually }) => [
            ...toRows(shared_individually, true),
            ...toRows(shared_globally, false),
          ]),
        ),
  });
  /** The list never counts as empty, as each section has its own text for that. */
  protected readonly shown: ShownList = {
    isLoaded: this.#list.isLoaded,
    hasFailed: this.#list.hasFailed,
    refusal: this.#list.refusal,
    hasMore: this.#list.hasMore,
    more: this.#list.more,
    refresh: this.#list.refresh,
    text: this.#list.text,
    isEmpty: computed(() => false),
  };
  /**
   * Splits the loaded rows back into their two groups. The first section is present even without
   * files, so its empty text can show. Suppose the loaded rows are all the client's own and
   * `hasMore()` is true: one section is returned. Once a shared row arrives, or nothing is left to
   * load, the second is added, possibly with no files.
   */
  protected readonly sections = computed(() => {
    const rows = this.#list.rows();
    // Filtering keeps the order of the rows, so no sorting is needed here.
    const filesOf = (isMine: boolean) => rows.filter((row) => row.isMine === isMine).map(({ file }) => file);
    const [mine, all] = [filesOf(true), filesOf(false)];
    const sections = [{ title: 'Shared items (only for me)', files: mine }];
    // Only show this section once the one before it has loaded completely.
    if (all.length || !this.#list.hasMore()) sections.push({ title: 'Shared items (everyone)', files: all });
    return sections;
  });

  /**
   * Passing true asks for the file to be opened after a download as well.
   */
  protected readonly actions = (file: SharedDocumentModel) => this.#viewer.actions(file, true);
  /**
   * Returns to the previous route if there is one, but not to a sign-in route, since the user is
   * already signed in. In both other cases, no route or a sign-in route, it goes to the dashboard.
   */
  protected readonly back = (): unknown => {
    const { previousRoute } = this.#state;
    const isKnown = previousRoute && !isAuthenticateRoute(previousRoute);
    return this.#nav.navigateBack(isKnown ? previousRoute : '/tabs/dashboard');
  };

  ngOnEnter(): Promise<void> {
    return this.#list.enter();
  }
}

/** Latest first; the service returns the oldest first. */
const toRows = (files: readonly SharedDocumentModel[], isMine: boolean): readonly Shared[] =>
  files.map((file) => ({ id: file.id, file, isMine })).reverse();
