import type { Area } from './area.ts';
import { Context } from './context.ts';
import type { Service } from './context.ts';
import { dayOf, timeOf } from './dates.ts';

/**
 * To be called before each request: the first one of a day finds done what the areas do by themselves. Once an hour is
 * enough to see where a day has begun.
 */
export function newDay(service: Service, areas: readonly Area[]): () => void {
  let last = '';
  const days = new Map<string, string>();
  return () => {
    const hour = timeOf(service.now()).slice(0, 13);
    if (hour === last) return;
    last = hour;
    for (const { id: business } of service.accounts.businesses.all()) {
      const { id: person } = service.accounts.owner(business);
      const context = Context.as(service, { role: 'owner', business, person });
      const today = dayOf(context.now);
      if (days.get(business) === today) continue;
      days.set(business, today);
      for (const { daily } of areas)
        if (daily) attempt(() => service.store.transaction(() => daily(context)));
    }
  };
}

/** Nobody is kept out because one area's work failed. */
function attempt(work: () => void): void {
  try {
    work();
  } catch (error) {
    console.error(error);
  }
}
