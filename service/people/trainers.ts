/*
 * Lists, saves, deactivates, removes and invites trainers, and keeps managers from gaining rights
 * or logins beyond their own. Changes start from `staffMember`, which turns away the owner's
 * record; deactivating and removing also compare rights. Saving checks everything before it
 * writes, then sets a password or sends an invitation. Besides `permissions`, a record can carry
 * `granted`, the rights that still protect its login after they were taken away.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import {
  hasSame,
  isMore,
  LIMITS,
  MANAGE_TRAINERS,
  withinOwn,
} from '../../src/app/settings/trainer-management/rights.ts';
import { mailChangedAddress, mailInvitation } from '../accounts/outbox.ts';
import { checkPasswordLength } from '../accounts/register.ts';
import { removeTimeSlotsOf } from '../availability/time-slot-series.ts';
import { sessionTemplates } from '../catalogue/templates.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { isDay, secondsOf, timeOf } from '../core/dates.ts';
import { NEW_TRAINER, trainerName } from '../core/people.ts';
import type { Trainer } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, idOf, longText, moneyOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, isReconciled } from '../events/event-record.ts';
import { forgetTrainer } from '../events/removed-people.ts';

/** Noon in UTC is on the same day almost everywhere. */
export const startOn = (day: string) => secondsOf(new Date(`${day}T12:00:00Z`));

export const trainers: Area = {
  codes: {
    trainers: {
      who: 'both',
      needs: [],
      // `writer` is called once for the whole list, so passwords and workloads are gathered once
      // and not for each trainer.
      get: (_request, context) => context.trainers.all().map(writer(context)),
    },
    trainer: {
      needs: MANAGE_TRAINERS,
      set: saveTrainer,
      delete: (request, context) => {
        // Checks authority before anything is deleted, and keeps the photo's path, which is needed
        // after the other data has been dealt with.
        const { id, photo } = manageableTrainer(context, request['delete_id']);
        removeTimeSlotsOf(context, id);
        context.service.store.replaceMentions(context.business.id, 'trainer_id', id, null);
        forgetTrainer(context, id);
        const templates = sessionTemplates(context);
        // With trainers A and B, removing A leaves [B] and booking as it was, since spreading
        // `false` adds no field. Removing B as well empties the list, and booking is turned off in
        // the same change.
        for (const { id: template, trainer_ids } of templates.where((one) => one.trainer_ids.includes(id))) {
          const others = trainer_ids.filter((other) => other !== id);
          // An empty list means all trainers.
          templates.change(template, { trainer_ids: others, ...(!others.length && { enable_booking: 0 }) });
        }
        context.service.files.remove(photo);
        context.trainers.remove(id);
        context.accounts.forget(id);
      },
    },
    deactivate_trainer: {
      needs: MANAGE_TRAINERS,
      // Making somebody active again passes the same comparison of rights as deactivating them.
      set: (request, context) => {
        const { id } = manageableTrainer(context, request['id']);
        context.trainers.change(id, { is_deactivated: flag(request['is_deactivated']) });
      },
    },
    trainer_invitation: {
      needs: MANAGE_TRAINERS,
      set: (request, context) => {
        // Rights aren't compared here: the link goes to the address on record, and
        // `requireAuthority` guards changes to that address.
        const trainer = staffMember(context, request['trainer_id']);
        if (!trainer.email) throw refuse('This trainer has no email address.');
        if (trainer.is_deactivated)
          throw refuse(
            markup`${trainerName(trainer)} is deactivated, so the link wouldn't work. Make them active first.`,
          );
        invite(context, trainer);
        return { success: true, message: `An email has been sent to ${trainer.email}` };
      },
    },
  },
};

/**
 * Returns a function that shapes one trainer for the current user. Those who can't manage
 * trainers, clients included, get a short public record of everybody but themselves.
 */
function writer(context: Context): (trainer: Stored<Trainer>) => object {
  const withPassword = context.accounts.withPassword();
  const isManager = !context.isClient && context.allowed(MANAGE_TRAINERS);
  const pt_id = context.business.id;
  const workloadFor = isManager ? workloadOf(context) : undefined;
  return (trainer) => {
    const { id, first_name, last_name, photo, avatar_color, is_owner, is_deactivated } = trainer;
    if (!isManager && id !== context.trainerId)
      return { id, pt_id, first_name, last_name, photo, avatar_color, is_owner, is_deactivated };
    // `granted` is blanked because the spread would otherwise reveal it. `charge` stays undefined
    // for users who don't manage trainers.
    return {
      ...trainer,
      pt_id,
      passw_exists: withPassword.has(id) ? 1 : 0,
      charge: workloadFor?.(id),
      granted: undefined,
    };
  };
}

/** For each trainer, the number of clients, upcoming bookings and past ones that aren't reconciled yet. */
function workloadOf(context: Context): (trainerId: string) => object {
  const now = timeOf(context.now);
  // Groups the records once, so that each trainer's count is a lookup. Records without a trainer
  // are grouped under null and count for nobody.
  const counter = (records: readonly { readonly trainer_id: string | null }[]) => {
    const byTrainer = Map.groupBy(records, ({ trainer_id }) => trainer_id);
    return (id: string) => byTrainer.get(id)?.length ?? 0;
  };
  // Cancelled events count nowhere. The rest are split at the current moment without overlap: one
  // that starts exactly now is already past, and counts only if it isn't reconciled.
  const booked = events(context).where(({ cancelled }) => !cancelled);
  const clients = counter(context.clients.all());
  const bookings = counter(booked.filter(({ date }) => date > now));
  const unreconciled = counter(booked.filter((event) => event.date <= now && !isReconciled(event)));
  return (id) => ({ clients: clients(id), bookings: bookings(id), unreconciled: unreconciled(id) });
}

/** The owner's record can't be changed here. */
function staffMember(context: Context, id: unknown): Stored<Trainer> {
  const trainer = context.trainers.get(id);
  if (trainer.is_owner) throw refuse(NOT_ALLOWED);
  return trainer;
}

/**
 * Null means that the user isn't restricted by a list of rights, which differs from an empty list,
 * where they have none.
 */
const rightsOf = ({ staffId, trainers: all }: Context): readonly string[] | null =>
  staffId === null ? null : all.get(staffId).permissions;

/** Includes earlier rights, so that removing somebody's rights first doesn't give access to their login. */
const hasMore = ({ permissions, granted = permissions }: Trainer, own: readonly string[] | null): boolean =>
  isMore(permissions, own) || isMore(granted, own);

/**
 * A limit is stored among the permissions but lets its holder do less, so the rules below treat it
 * the other way round.
 */
const isLimit = (right: string) => LIMITS.includes(right);

/**
 * The rights that protect a trainer's login after a save. A right stays protected until a user who has it
 * removes it. Saving a trainer whose right is already gone doesn't count as removing it.
 */
function grantedAfter(
  { permissions: before, granted = before }: Trainer,
  after: readonly string[],
  own: readonly string[] | null,
): readonly string[] {
  // A right can be decided by a user who has it, but a limit only by one who has no limit at all.
  const mayDecide = (right: string) => !own || (isLimit(right) ? !own.some(isLimit) : own.includes(right));
  // Say a trainer has right A and a save drops it. If the user has A, it leaves `granted`. If not,
  // A stays, and a later save in which A is already gone finds no change and keeps it too. A limit
  // works in reverse: if somebody who mustn't decide adds it, it isn't recorded, and the login
  // stays protected as that of a trainer without the limit.
  return [...new Set([...granted, ...before, ...after])].filter((right) => {
    const isChanged = before.includes(right) !== after.includes(right);
    if (isChanged && mayDecide(right)) return after.includes(right);
    // Keep whatever let the trainer do more: a right, or being without a limit.
    return isLimit(right)
      ? granted.includes(right) && before.includes(right)
      : granted.includes(right) || before.includes(right);
  });
}

function manageableTrainer(context: Context, id: unknown): Stored<Trainer> {
  // Both refusals come before the record is returned, so a caller that starts with this function
  // has changed nothing when it throws.
  const trainer = staffMember(context, id);
  if (hasMore(trainer, rightsOf(context)))
    throw refuse("You can't deactivate or remove somebody who has more permissions than you.");
  return trainer;
}

function saveTrainer(request: Fields, context: Context): object {
  const id = idOf(request['id']);
  // `before` is undefined for a new trainer, and the steps below use that to tell adding from
  // changing.
  const before = id ? staffMember(context, id) : undefined;
  const values = valuesOf(request);
  if (!values.first_name || !values.last_name)
    throw refuse("Please enter the trainer's first and last name.");
  if (values.login_enabled && !values.email) throw refuse('Trainers need an email address to sign in.');
  // Anything but a string counts as no password.
  const password = typeof request['password'] === 'string' ? request['password'] : '';
  requireAuthority(context, before, { ...values, password });
  if (password) checkPasswordLength(password);

  // Worked out from the old record, as the change below overwrites its permissions. A new trainer
  // gets no `granted`, and `hasMore` then falls back on the permissions.
  const granted = before && grantedAfter(before, values.permissions, rightsOf(context));
  const trainer = before
    ? context.trainers.change(before.id, { ...values, granted })
    : context.trainers.add({ ...NEW_TRAINER, ...values });
  if (before) mailChangedAddress(context, trainer.id, before.email, trainer.email);
  // A password is stored only if that option was chosen. Otherwise an active trainer who can sign
  // in but has no password is invited, once per address: saving again with the same address sends
  // nothing, while a new address sends another link.
  if (values.login_enabled && password && request['trainer_password_option'] === 'set_password') {
    context.accounts.setPassword(context.account(trainer.id, 'staff'), password);
  } else if (
    values.login_enabled &&
    !trainer.is_deactivated &&
    !context.accounts.hasPassword(trainer.id) &&
    (!trainer.sent_activation_email_date || trainer.email !== before?.email)
  ) {
    invite(context, trainer);
  }
  return { success: true, ...(!before && { id: trainer.id }) };
}

interface Login extends Pick<Trainer, 'permissions' | 'email' | 'login_enabled'> {
  readonly password: string;
}

/**
 * Managers can't gain anything through other trainers: neither rights, nor the login of somebody with more
 * rights.
 */
function requireAuthority(
  context: Context,
  before: Stored<Trainer> | undefined,
  { permissions, email, login_enabled, password }: Login,
): void {
  const own = rightsOf(context);
  // Permissions that `withinOwn` would alter are refused, not quietly trimmed. It also receives
  // the trainer's present permissions, so the outcome can depend on what they already had.
  if (!hasSame(permissions, withinOwn(permissions, own, before?.permissions)))
    throw refuse("You can't give permissions that you don't have yourself.");
  // For a new trainer, comparing the email with undefined already gives true, so
  // `before.login_enabled` is never read without a record.
  const isLoginChanged =
    Boolean(password) || email !== before?.email || login_enabled !== before.login_enabled;
  if (before && isLoginChanged && hasMore(before, own))
    throw refuse("You can't change the login of somebody who has more permissions than you.");
}

/**
 * Only the fields named here are taken from a request, so `granted`, `is_owner` or
 * `is_deactivated` can't be set through a save. The rate is left out if it wasn't sent, which
 * keeps the stored one, whereas an empty rate clears it. Dates that aren't valid become null
 * without a refusal.
 */
function valuesOf(request: Fields) {
  const { enrollment_date: start, birthday } = request;
  return {
    first_name: text(request['first_name']),
    last_name: text(request['last_name']),
    email: text(request['email']),
    mobile: text(request['mobile']),
    address: text(request['address']),
    notes: longText(request['notes']),
    avatar_color: text(request['avatar_color']),
    birthday: isDay(birthday) ? birthday : null,
    enrollment_date: isDay(start) ? startOn(start) : null,
    ...('rate' in request && { rate: text(request['rate']) ? moneyOf(request['rate']) : null }),
    is_percent_rate: flag(request['percentage_rate'] === 'percent'),
    login_enabled: flag(request['login_enabled']),
    permissions: Object.entries(fieldsOf(request['permissions']))
      .filter(([, value]) => flag(value))
      .map(([key]) => key),
  };
}

/**
 * Callers must first make sure that the trainer has an address and is active. The date stored at
 * the end is what `saveTrainer` looks at to avoid inviting twice.
 */
function invite(context: Context, trainer: Stored<Trainer>): void {
  const { business, service } = context;
  const subject = `Your account at ${business.business_name}`;
  mailInvitation(service, trainer.email, subject, context.account(trainer.id, 'staff'));
  context.trainers.change(trainer.id, { sent_activation_email_date: timeOf(context.now) });
}
