import type { Area } from './area.ts';
import { Context } from './context.ts';
import type { Service } from './context.ts';
import { dayOf } from './dates.ts';

/** To be called before each request: the first one of a day finds done what the areas do by themselves. */
export function newDay(service: Service, areas: readonly Area[]): () => void {
  let last = '';
  return () => {
    const today = dayOf(service.now());
    if (today === last) return;
    last = today;
    for (const { id: business } of service.accounts.businesses.all()) {
      const { id: person } = service.accounts.owner(business);
      const context = Context.as(service, { role: 'owner', business, person });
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
