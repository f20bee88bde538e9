import { readFileSync } from 'node:fs';
import type { Service } from '../core/context.ts';

/** Keeps one of the drawings beside this file as a photo of its own. */
export function picture(service: Service, name: string): string {
  const content = readFileSync(new URL(`./pictures/${name}.svg`, import.meta.url));
  return service.files.add(content, 'image/svg+xml', `${name}.svg`, 'svg');
}

export const face = (service: Service, number: number | undefined) =>
  number ? picture(service, `person-${String(number).padStart(2, '0')}`) : null;
