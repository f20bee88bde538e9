/*
 * Shows a modal with the bookings that used one kind of a package's credits, either sessions or
 * classes. Entering the list on start requests the rows, which arrive as strings and are inserted
 * as HTML.
 */
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { map } from 'rxjs';
import { PagedList } from '@core/data/paged-list';
import { rowsOf } from '@core/data/read-reply';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import type { ClientPackageModel } from '../client-package.model';
import { PackageService } from '../package.service';

/** The bookings that used credits of a client's package. */
@Component({
  selector: 'app-package-credit-allocation-component',
  imports: [ListFrameComponent, ModalFrameComponent, PlainDirective, SafePipe],
  template: `
    <app-modal-frame [title]="title()" [isBare]="true">
      <app-list-frame [list]="list" skeleton="line" picture="" text="Nothing allocated">
        <h2 slot="above" class="heading" [plain]="heading()"></h2>
        @for (line of list.rows(); track $index) {
          <div class="row plain"><div class="row-body" [innerHTML]="line | safe"></div></div>
        }
      </app-list-frame>
    </app-modal-frame>
  `,
})
export class PackageCreditAllocationComponent implements OnInit {
  readonly #packages = inject(PackageService);

  readonly handle = injectModal();
  readonly package = input.required<ClientPackageModel>();
  readonly isClass = input(false);

  protected readonly title = computed(() => `${this.isClass() ? 'Classes' : 'Sessions'} allocation`);
  /**
   * The package's `name` is preferred, and `package_name` fills in if it is empty. A package
   * called "Ten" gives "Ten Classes allocation" for classes.
   */
  protected readonly heading = computed(
    () => `${this.package().name || (this.package().package_name ?? '')} ${this.title()}`,
  );
  /**
   * The inputs are read inside `load`, when rows are requested. `package` is required and has no
   * value yet while this field is created, so reading it here directly would throw.
   */
  protected readonly list = new PagedList<string>({
    load: () => this.#packages.getScheduleData(this.package().id, this.isClass()).pipe(map(rowsOf<string>)),
  });

  ngOnInit(): void {
    // The inputs are set by now, so the first load can use them.
    void this.list.enter();
  }
}
