import type { Area } from './area.ts';
import { Context } from './context.ts';
import type { Service } from './context.ts';
import { dayOf, timeOf } from './dates.ts';

/**
 * To be called before each request, and as time goes by: it finds done what the areas do by themselves. Once a minute is
 * enough.
 */
export function passTime(service: Service, areas: readonly Area[]): () => void {
  let last = '';
  const days = new Map<string, string>();
  const looked = new Map<string, Date>();
  return () => {
    const minute = timeOf(service.now()).slice(0, 16);
    if (minute === last) return;
    last = minute;
    for (const { id: business } of service.accounts.businesses.all()) {
      const context = Context.asOwner(service, business);
      const run = (work: ((context: Context) => void) | undefined) => {
        if (!work) return;
        try {
          service.store.transaction(() => work(context));
        } catch (error) {
          // Nobody is kept out because one area's work failed.
          console.error(error);
        }
      };
      const today = dayOf(context.now);
      if (days.get(business) !== today) {
        days.set(business, today);
        for (const { daily } of areas) run(daily);
      }
      const since = looked.get(business);
      // Clocks that were put back show hours again whose reminders have gone out.
      looked.set(business, since && since > context.now ? since : context.now);
      if (since)
        for (const { runScheduled } of areas)
          run(runScheduled && ((context) => runScheduled(context, since)));
    }
  };
}
