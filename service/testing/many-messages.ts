/*
 * Fills a service with read messages, a minute apart, spread in turn over the active clients.
 */
import { subMinutes } from 'date-fns';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { messages } from '../messaging/message-record.ts';

/** For `fill` of a new service: so many further messages from the clients of its first business, by their numbers. */
export function manyMessages(count: number): (service: Service) => void {
  return (service) => {
    const [business] = service.accounts.businesses.all();
    if (!business) return;
    const { id: person } = service.accounts.owner(business.id);
    const context = Context.as(service, { role: 'owner', business: business.id, person });
    const clients = context.clients.where(({ status }) => status === 'active');
    for (let number = 1; number <= count; number++) {
      // With no active clients, the index is NaN and the function ends without adding a message.
      const client = clients[number % clients.length];
      if (!client) return;
      // Higher numbers are newer, and the last message is dated now: with a count of 3, they are
      // 2, 1 and 0 minutes old.
      messages(context).add({
        client_id: client.id,
        from: 'client',
        type: 'message',
        subject: '',
        text: `Message ${number}`,
        date: timeOf(subMinutes(context.now, count - number)),
        is_read: 1,
      });
    }
  };
}
