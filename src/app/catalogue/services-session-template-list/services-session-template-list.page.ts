/*
 * Fills the shared template list with session templates by supplying the service and the
 * categories that the base class leaves open.
 */
import { Component, inject } from '@angular/core';
import type { EventCategoryModel } from '@app/events/event-category.model';
import type { SessionTemplateModel } from '../templates/session-template.model';
import { SessionTmpService } from '../templates/session-tmp.service';
import { TEMPLATE_LIST_IMPORTS, TemplateList } from '../templates/template-list';

@Component({
  selector: 'app-services-session-template-list',
  imports: TEMPLATE_LIST_IMPORTS,
  templateUrl: '../templates/template-list.html',
  styleUrl: '../templates/template-list.css',
})
export default class ServicesSessionTemplateListPage extends TemplateList<SessionTemplateModel> {
  protected readonly service = inject(SessionTmpService);

  /**
   * The base class calls this on entry, and again before editing if the categories are not loaded
   * by then.
   */
  protected loadCategories(): Promise<readonly EventCategoryModel[]> {
    return this.categoryService.getAllWithDefault(false);
  }
}
