import { Pipe, type PipeTransform } from '@angular/core';
import { figureText } from './foods/nutrients';

/** Formats the numbers of foods and plans. Angular's own pipe would make the first load larger. */
@Pipe({ name: 'figure' })
export class FigurePipe implements PipeTransform {
  transform(value: number | null): string {
    return value === null ? '' : figureText(value);
  }
}
