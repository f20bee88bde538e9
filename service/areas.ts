import { accounts } from './accounts/accounts.ts';
import type { Area } from './core/area.ts';

export const areas: readonly Area[] = [accounts];
