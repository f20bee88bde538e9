/*
 * Counts the unread messages from the other side: for a client, those that the business sent to
 * them; otherwise, those from clients whom the user may see.
 */
import { UserConstants } from '../../src/app/core/constants/user.constants.ts';
import { isVisible } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { messages } from './message-record.ts';

export const unreadMessages: Area = {
  codes: {
    [UserConstants.GET_UNREAD_MESSAGING_REQUEST]: {
      who: 'both',
      needs: [],
      get: (_request, context) => {
        const sender = context.isClient ? 'business' : 'client';
        return messages(context).where(({ client_id, from, is_read }) => {
          const client = context.clients.find(client_id);
          // If the client isn't found, this is `undefined`, and the message isn't counted.
          const isMine = context.isClient
            ? client_id === context.clientId
            : client && isVisible(context, client);
          return from === sender && !is_read && Boolean(isMine);
        }).length;
      },
    },
  },
};
