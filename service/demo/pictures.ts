import { readFileSync } from 'node:fs';
import type { Service } from '../core/context.ts';

/** Stores a copy of a drawing from `pictures` as a photo. */
export function picture(service: Service, name: string): string {
  const content = readFileSync(new URL(`./pictures/${name}.svg`, import.meta.url));
  return service.files.add(content, 'image/svg+xml', `${name}.svg`, 'svg');
}

export const face = (service: Service, number: number | undefined) =>
  number ? picture(service, `person-${String(number).padStart(2, '0')}`) : null;
