/*
 * Fills the shared template list with class templates: it supplies the service and the categories
 * for classes, and adds the number of spaces to the facts of a template.
 */
import { Component, inject } from '@angular/core';
import type { EventCategoryModel } from '@app/events/event-category.model';
import type { ClassTemplateModel } from '../templates/class-template.model';
import { ClassTmpService } from '../templates/class-tmp.service';
import { TEMPLATE_LIST_IMPORTS, TemplateList } from '../templates/template-list';

@Component({
  selector: 'app-services-class-template-list',
  imports: TEMPLATE_LIST_IMPORTS,
  templateUrl: '../templates/template-list.html',
  styleUrl: '../templates/template-list.css',
})
export default class ServicesClassTemplateListPage extends TemplateList<ClassTemplateModel> {
  protected readonly service = inject(ClassTmpService);

  protected loadCategories(): Promise<readonly EventCategoryModel[]> {
    return this.categoryService.getAllClassCategories();
  }

  /**
   * Keeps the first inherited fact in front and puts the spaces second, so facts a, b, c become a,
   * Spaces, b, c. This relies on the duration being first in the base class.
   */
  protected override facts(template: ClassTemplateModel) {
    const [duration, ...others] = super.facts(template);
    return [duration, ['Spaces', template.maxNumberStr] as const, ...others];
  }
}
