import { addDays, isBefore, setHours, setMinutes, startOfDay, startOfWeek } from 'date-fns';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { events, newBooking, newEvent } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { charges } from '../finances/ledger.ts';
import type { DemoCatalogue } from './catalogue.ts';
import type { DemoClients } from './people.ts';

interface Cast {
  readonly trainers: Readonly<Record<'owner' | 'all' | 'few' | 'none', string>>;
  readonly clients: DemoClients;
  readonly catalogue: DemoCatalogue;
}

/** Week day from 0 (Monday), time, who takes it, which template. */
const CLASSES = [
  [[0, 2, 4], '06:15', 'few', 1],
  [[1, 3], '07:30', 'all', 0],
  [[0, 3], '18:00', 'owner', 2],
  [[5], '08:00', 'none', 3],
  [[6], '09:30', 'all', 2],
] as const;
const SESSIONS = [
  [[0, 1, 2, 3, 4], '09:05', 'owner', 1],
  [[0, 2, 4], '10:30', 'all', 0],
  [[1, 3], '12:15', 'few', 1],
  [[1, 2, 4], '16:00', 'owner', 0],
  [[0, 3], '17:30', 'all', 1],
  [[5], '10:00', 'owner', 2],
  [[6], '08:15', 'few', 0],
  [[6], '11:00', 'owner', 1],
] as const;

const WEEKS_BACK = 8;
const WEEKS_AHEAD = 3;

/** A calendar that goes on as it has for weeks; what is past has been held and charged. */
export function addCalendar(context: Context, cast: Cast): void {
  const monday = startOfWeek(context.now, { weekStartsOn: 1 });
  const { active, hannah, daniel } = cast.clients;
  let turn = 0;
  const next = () => active[turn++ % active.length] as Stored<Client>;

  for (let week = -WEEKS_BACK; week <= WEEKS_AHEAD; week++) {
    const at = (day: number, time: string) => {
      const [hour = 0, minute = 0] = time.split(':').map(Number);
      return setMinutes(setHours(startOfDay(addDays(monday, week * 7 + day)), hour), minute);
    };
    for (const [days, time, trainer, number] of CLASSES) {
      const template = cast.catalogue.classes[number];
      if (!template) continue;
      for (const day of days) {
        const places = template.max_number === -1 ? 14 : template.max_number;
        const booked = day === 2 ? places : Math.max(3, places - ((week + 12 + day * 2) % 6) - 2);
        const first = number === 2 ? hannah : next();
        hold(context, template, at(day, time), [first, ...Array.from({ length: booked - 1 }, next)], {
          is_class: 1,
          description: template.name,
          duration: template.duration,
          trainer_id: cast.trainers[trainer],
          location_id: template.location_id,
          category_id: template.category_id,
          class_type_id: template.id,
          class_rate: template.rate,
          class_max_number: template.max_number,
          class_enable_booking: 1,
          class_cancellation_policy: template.cancellation_policy,
          class_cancellation_policy_type: template.cancellation_policy_type,
        });
      }
    }
    for (const [days, time, trainer, number] of SESSIONS) {
      const template = cast.catalogue.sessions[number];
      if (!template) continue;
      for (const day of days) {
        const isRegular = trainer === 'owner' && day < 2;
        const client = isRegular ? (day === 0 ? hannah : daniel) : next();
        hold(context, template, at(day, time), trainer === 'few' ? [client, next(), next()] : [client], {
          duration: template.duration,
          trainer_id: cast.trainers[trainer],
          location_id: template.location_id,
          category_id: template.category_id,
          session_type_id: template.id,
          cost: template.cost,
          cancelled: week === 0 && day === 4 && time === '16:00' ? 1 : 0,
        });
      }
    }
  }
}

function hold(
  context: Context,
  template: { readonly name: string; readonly payment_category_id: string },
  start: Date,
  clients: readonly Stored<Client>[],
  values: Partial<Event> & Pick<Event, 'duration'>,
): void {
  const isOver = isBefore(start, startOfDay(context.now)) && !values.cancelled;
  const price = values.is_class ? (values.class_rate ?? 0) : (values.cost ?? 0);
  const date = timeOf(start);
  const { name: description, payment_category_id: category_id } = template;
  const bookings = [...new Set(clients.map(({ id }) => id))].map((client_id) => {
    const booking = newBooking(context, client_id);
    if (!isOver) return booking;
    const charge = { client_id, date, amount: price, description, category_id };
    const charge_id = price ? charges(context).add(charge).id : null;
    return { ...booking, charged: price, charge_id, is_reconciled: 1, attendance: 'attended' } as const;
  });
  events(context).add(newEvent({ ...values, date, bookings, reconcile_status: isOver ? '2' : '1' }));
}
