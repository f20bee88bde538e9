import { Pipe, type PipeTransform } from '@angular/core';

const format = new Intl.NumberFormat('en', { maximumFractionDigits: 3 });

/** What a food or a plan holds of something, as people read it: "1,250.5". Angular's own pipe would weigh on every start. */
@Pipe({ name: 'figure' })
export class FigurePipe implements PipeTransform {
  transform(value: number | null): string {
    return value === null ? '' : format.format(value);
  }
}
