import type { Area } from './area.ts';
import { Context } from './context.ts';
import type { Service } from './context.ts';
import { dayOf, timeOf } from './dates.ts';

/**
 * To be called before each request: it finds done what the areas do by themselves as time goes by. Once a minute is enough
 * for what falls due, once an hour to see where a day has begun.
 */
export function passTime(service: Service, areas: readonly Area[]): () => void {
  let last = '';
  const days = new Map<string, string>();
  const looked = new Map<string, Date>();
  return () => {
    const minute = timeOf(service.now()).slice(0, 16);
    if (minute === last) return;
    const isNewHour = minute.slice(0, 13) !== last.slice(0, 13);
    last = minute;
    for (const { id: business } of service.accounts.businesses.all()) {
      const context = Context.asOwner(service, business);
      const run = (work: ((context: Context) => void) | undefined) => {
        if (work) attempt(() => service.store.transaction(() => work(context)));
      };
      const today = dayOf(context.now);
      if (isNewHour && days.get(business) !== today) {
        days.set(business, today);
        for (const { daily } of areas) run(daily);
      }
      const since = looked.get(business);
      looked.set(business, context.now);
      if (since) for (const { falling } of areas) run(falling && ((context) => falling(context, since)));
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
