import { Pipe, type PipeTransform } from '@angular/core';
import { figureText } from './foods/nutrients';

/** The figures of foods and plans. Angular's own pipe would weigh on every start. */
@Pipe({ name: 'figure' })
export class FigurePipe implements PipeTransform {
  transform(value: number | null): string {
    return value === null ? '' : figureText(value);
  }
}
