import { isEmpty } from '@core/records/texts';
import { toMask, withoutMask } from '@core/ui/controls/digit-mask.directive';
import type { ExtraField } from '../client-gateway-settings';

/** Formats stored mobile numbers for the input. */
export const toInputFields = (fields: readonly ExtraField[], mobileMask: string): readonly ExtraField[] =>
  fields.map((field) =>
    field.isMobile ? { ...field, value: withoutMask(toMask(mobileMask, field.value)) } : field,
  );

export const missingInExtra = (fields: readonly ExtraField[]): Readonly<Record<string, boolean>> =>
  Object.fromEntries(fields.map(({ key, value }) => [key, isEmpty(value)]));
