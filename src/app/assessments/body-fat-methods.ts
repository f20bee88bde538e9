/*
 * Holds the names and measuring instructions of the body fat methods, and finds the entry for an
 * assessment.
 */
import { BodyFatMethod } from './body-fat';

/** The methods to calculate body fat. */
export const METHODS = [
  {
    id: BodyFatMethod.JACKSON_POLLOCK,
    name: 'Jackson-Pollock 7',
    help: 'Measure the following skinfolds (in millimetres) with body fat calipers: Chest, Axilla, Tricep, Subscapular, Abdominal, Suprailiac and Thigh',
  },
  {
    id: BodyFatMethod.DURNIN_WOMERSLEY,
    name: 'Durnin-Womersley 4',
    help: 'Requires age & gender of client. Measure the following skinfolds (in millimeters) with body fat calipers: Tricep, Bicep, Subscapular and Suprailiac',
  },
] as const;

/**
 * A missing or unknown method gives the first entry. Keep Jackson-Pollock there, as bodyFat also
 * uses it for everything but Durnin-Womersley.
 */
export const methodOf = ({ fat_method }: { readonly fat_method?: string | null }) =>
  METHODS.find(({ id }) => id === fat_method) ?? METHODS[0];
