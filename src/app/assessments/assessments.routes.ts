/*
 * Maps path names to pages that are imported when their route is opened. `satisfies` checks the
 * entries against Area but keeps their exact keys in the type. Only the assessment page asks
 * mayLeave before it's left.
 */
import type { Area } from '@core/page/area';
import { mayLeave } from '@core/page/may-leave';

export const pages = {
  assessment: { loadComponent: () => import('./assessment/assessment.page'), canDeactivate: [mayLeave] },
  'client-assessments': { loadComponent: () => import('./history/client-assessments.page') },
  'my-assessments': { loadComponent: () => import('./history/my-assessments.page') },
  'my-assessment': { loadComponent: () => import('./my-assessment/my-assessment.page') },
} satisfies Area['pages'];

export const tabs = {
  'clients-training/assessments': { loadComponent: () => import('./history/clients-assessments-info.page') },
} satisfies Area['tabs'];
