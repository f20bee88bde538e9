import type { Area } from '@core/shell/area';

export const pages: Area['pages'] = {};

export const tabs: Area['tabs'] = {};
