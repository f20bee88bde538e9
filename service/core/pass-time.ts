import type { Area } from './area.ts';
import { Context } from './context.ts';
import type { Service } from './context.ts';
import { dayOf, timeOf } from './dates.ts';

/** Returns a function that does the scheduled work of all areas. Call it before each request and once a minute. */
export function passTime(service: Service, areas: readonly Area[]): () => void {
  let last = '';
  const lastDays = new Map<string, string>();
  const lastRuns = new Map<string, Date>();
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
          // If one area fails, the service still answers requests.
          console.error(error);
        }
      };
      const today = dayOf(context.now);
      if (lastDays.get(business) !== today) {
        lastDays.set(business, today);
        for (const { daily } of areas) run(daily);
      }
      const since = lastRuns.get(business) ?? context.now;
      // When the clocks go back, an hour repeats whose reminders have already been sent.
      lastRuns.set(business, since > context.now ? since : context.now);
      for (const { runScheduled } of areas) run(runScheduled && ((context) => runScheduled(context, since)));
    }
  };
}
