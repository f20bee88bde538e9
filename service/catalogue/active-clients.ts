import { format } from 'date-fns';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { isVisible } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { clientMemberships, clientPackages, creditsText, isRunning } from '../packages/records.ts';
import type { ClientMembership, ClientPackage } from '../packages/records.ts';
import { durationText } from '../packages/sold-services.ts';
import { clientProducts } from './product-record.ts';

export const activeClients: Area = {
  codes: {
    service_active_clients: {
      needs: TrainerConstants.SERVICES_PERMISSION,
      get: (request, context) => {
        const id = String(request['service_id']);
        switch (request['mode']) {
          case 'products':
            return holders(context, clientProducts(context), ({ product_id }) => product_id === id).map(
              ({ held, client_name }) => ({
                id: held.id,
                client_name,
                price: context.price(held.product_price),
              }),
            );
          case 'packages':
            return holders(
              context,
              clientPackages(context),
              (held) => held.package_id === id && isRunning(held),
            ).map(({ held, client_name }) => packageRow(context, held, client_name));
          case 'memberships':
            return holders(
              context,
              clientMemberships(context),
              (held) => held.membership_id === id && isRunning(held),
            ).map(({ held, client_name }) => ({ ...held, client_name, ...membershipTexts(held) }));
          default:
            throw refuse('Unknown kind of service.');
        }
      },
    },
  },
};

function holders<T extends { readonly client_id: string }>(
  context: Context,
  holdings: Collection<T>,
  isMeant: (held: Stored<T>) => boolean,
): { held: Stored<T>; client_name: string }[] {
  return holdings.where(isMeant).flatMap((held) => {
    const client = context.clients.find(held.client_id);
    if (!client || !isVisible(context, client)) return [];
    return [{ held, client_name: `${client.first} ${client.last}`.trim() }];
  });
}

function packageRow(context: Context, held: Stored<ClientPackage>, client_name: string): object {
  return {
    id: held.id,
    client_id: held.client_id,
    client_name,
    cost: context.price(held.owing),
    date_added: held.date_added,
    description: held.package_description,
    expiry_date: held.expiry_date ? format(dateOf(held.expiry_date), 'dd MMMM, yyyy') : '',
    is_renew: held.renew,
    renew_make_payment: held.renew_make_payment,
    sessions: creditsText(held.count_sessions, held.count_sessions_leave),
    classes: creditsText(held.count_classes, held.count_classes_leave),
  };
}

function membershipTexts(held: ClientMembership): object {
  return {
    sessions: creditsText(held.count_sessions, held.count_sessions_leave),
    classes: creditsText(held.count_classes, held.count_classes_leave),
    duration: durationText(held),
    is_paused: held.type === 'paused' ? 1 : 0,
    recurring_connected: '',
    recurring_paused: '',
  };
}
