/*
 * Answers account requests with fixed, mostly empty replies, so that callers get a value of the
 * expected shape. `user_logined` is the exception: it describes the account in the session.
 */
import type { Area } from '../core/area.ts';
import { userOf } from './user.ts';

export const accounts: Area = {
  codes: {
    load_branding_data: { who: 'anybody', get: () => ({}) },
    intercom_hash: { who: 'both', get: () => ({}) },
    remembered_users: { who: 'anybody', get: () => ({}) },
    user_logined: { who: 'both', get: (_request, context) => userOf(context.service, context.session) },
    client_force_questions_filling: { who: 'client', get: () => ({}) },
    unread_messages: { who: 'both', get: () => 0 },
    client_check_settings: { who: 'both', get: () => ({ mywebsite: {} }) },
  },
};
