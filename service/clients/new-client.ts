/*
 * Adds a client from defaults, today's date and a colour, all of which the given values can
 * override.
 */
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { NEW_CLIENT } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';

/**
 * The colours repeat after nine: with 9 clients stored, the next gets index 0 again.
 */
const COLORS = [
  '#7956EC',
  '#2FB9F8',
  '#33B679',
  '#EAC94C',
  '#FF8E64',
  '#E67C73',
  '#3F51B5',
  '#8E24AA',
  '#0B8043',
];

export const addClient = (context: Context, values: Partial<Client>): Stored<Client> =>
  context.clients.add({
    ...NEW_CLIENT,
    created_date: dayOf(context.now),
    // Gives neighbours in a list different colours.
    color: COLORS[context.clients.size % COLORS.length] ?? '',
    ...values,
  });
