/*
 * Hands a client the business's form, checks the answers against its current questions and stores
 * them with the signature picture and the settings that applied at the time. Saving looks up the
 * client's earlier answers first and replaces them. That earlier record also decides who may still
 * submit and whether the client has to be asked. The picture is kept as a file with its address in
 * the record, so the two are added and removed together.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { requestedClient, clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { timeOf } from '../core/dates.ts';
import type { Collection } from '../core/store.ts';
import { longText, pictureText, text } from '../core/values.ts';
import { preferencesOf, savePreferences } from '../messaging/preferences.ts';
import { clientArea, clientForm } from '../settings/client-area-record.ts';
import { questionsIn } from '../settings/questions.ts';
import { answeredForm } from './form-check.ts';

/** A client's submission of the business's form. */
export interface Answers {
  readonly client_id: string;
  /** JSON text. */
  readonly answers: string;
  readonly date: string;
  /** Address of the picture, or null if no signature is required. */
  readonly signature: string | null;
  /**
   * The signature label as it was at submission, so a later change to the form doesn't alter it.
   */
  readonly title: string;
  /** Whether the form also asked for communication preferences, as the business may change it later. */
  readonly preferences?: 0 | 1;
  /** A trainer filled in the form for the client. */
  readonly isByTrainer?: boolean;
  /** Identifies the opened form, so that a repeated request isn't taken for another submission. */
  readonly key?: string;
}

const FILLED = "This form has already been filled in on another phone. You'll find it in your settings.";

const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;

export const answersIn = (context: Context): Collection<Answers> => context.collection('client_answers');

/**
 * Gives undefined for a client without answers. It takes the first match, so its callers rely on
 * there being one record per client.
 */
const answersOf = (context: Context, client: string) =>
  answersIn(context)
    .all()
    .find(({ client_id }) => client_id === client);

/**
 * The checks come before any change: a submission that fails one leaves the earlier answers and
 * their picture as they were. An empty key skips the check for another phone.
 */
export function saveAnswers(
  context: Context,
  client_id: string,
  answered: string,
  signature: unknown,
  key = '',
): void {
  const isByTrainer = !context.isClient;
  const before = answersOf(context, client_id);
  // A trainer may replace a trainer's answers, and so may the client, but a trainer can't replace
  // the client's.
  if (isByTrainer && before && !before.isByTrainer)
    throw refuse('The client has already filled in this form.');
  // Two parents may fill in a child's form on two phones. The second submission mustn't replace the first unread.
  if (key && before && !before.isByTrainer && before.key !== key) throw refuse(FILLED);
  const submitted = questionsIn(answered);
  const { questions, signature_label, communication_preferences } = clientForm(context);
  const currentQuestions = questionsIn(questions);
  // Saving an empty list would count as a submission, so the client would never be asked again.
  if (!submitted.length && currentQuestions.length) throw refuse('Please enter all fields');
  // What gets stored is the result of this check, not the text that was sent.
  const form = answeredForm(currentQuestions, submitted);
  // Runs even if the form asks for no signature, so an unreadable one is refused in that case too.
  const drawing = drawingIn(signature);
  if (signature_label && !drawing) throw refuse('Digital signature is empty');
  const answers: Answers = {
    client_id,
    answers: JSON.stringify(form),
    date: timeOf(context.now),
    signature: drawing && context.service.files.addPicture(drawing),
    title: signature_label,
    preferences: communication_preferences,
    isByTrainer,
    key,
  };
  // Must come before the add, as it finds the record by client and could otherwise take the new
  // one. It also deletes the earlier picture.
  removeAnswers(context, client_id);
  answersIn(context).add(answers);
}

export function removeAnswers(context: Context, client_id: string): void {
  const answers = answersOf(context, client_id);
  if (!answers) return;
  context.service.files.remove(answers.signature);
  answersIn(context).remove(answers.id);
}

/** The signature is sent as a percent-encoded data URL. */
function drawingIn(signature: unknown): Uint8Array | null {
  const encoded = pictureText(signature);
  if (!encoded) return null;
  // Without a match the fallback leaves data undefined, so another picture type or an unescaped
  // URL is refused below.
  const [, data] = /^data%3Aimage%2Fpng%3Bbase64%2C(.+)$/s.exec(encoded) ?? [];
  if (!data) throw refuse('The signature could not be read. Please sign again.');
  // Slash, plus and equals are the base64 characters that percent-encoding changes: 'ab%2Fc%3D'
  // becomes 'ab/c=' before it is decoded.
  return Buffer.from(data.replaceAll('%2F', '/').replaceAll('%2B', '+').replaceAll('%3D', '='), 'base64');
}

export const clientForms: Area = {
  codes: {
    client_questions: {
      who: 'client',
      // filled_key is left out if there are no answers or a trainer gave them, as the client may
      // still submit freely then. An empty one means that the client's answers were saved without
      // a key.
      get: (request, context) => {
        const client = requestedClient(context, request);
        const { questions, signature_label, communication_preferences } = clientForm(context);
        const previous = answersOf(context, client.id);
        return {
          ...(previous && !previous.isByTrainer && { filled_key: previous.key ?? '' }),
          quests_builder_data: questions,
          ...(signature_label && { exist_signature: { label: signature_label } }),
          ...(communication_preferences && {
            exist_communication_preferences: {
              label: 'Communication Preferences',
              preferences: preferencesOf(context, client.id),
            },
          }),
        };
      },
    },
    client_force_questions_filling: {
      who: 'client',
      get: (_request, context) => {
        const { quests_enabled, force_client_fill_questions } = clientArea(context);
        // Answers by a trainer count here as well: they end the forced filling, though
        // client_questions doesn't report them as filled in.
        const isDue = quests_enabled && force_client_fill_questions && !answersOf(context, context.self);
        return isDue ? { success: true } : {};
      },
    },
    answers_questions: {
      who: 'both',
      writers: 'both',
      needs: CLIENTS,
      // The preferences flag and the signature's title are those saved with the answers, not the
      // form's current settings.
      get: (request, context) => {
        const answers = answersOf(context, requestedClient(context, request).id);
        if (!answers) return { quests_builder_answer: '' };
        return {
          quests_builder_answer: answers.answers,
          quests_submittion_date: answers.date,
          exist_communication_preferences: answers.preferences,
          ...(answers.signature && {
            digital_signature: { signature: answers.signature, title: answers.title },
          }),
        };
      },
      // A trainer's form_key is ignored, as their submissions are judged by who filled in the
      // earlier one.
      set: (request, context) =>
        saveAnswers(
          context,
          requestedClient(context, request).id,
          longText(request['quests_answers']),
          request['digital_signature'],
          context.isClient ? text(request['form_key']) : '',
        ),
      delete: (request, context) => {
        // Clients may write to this code in order to submit, so the delete has to turn them away
        // itself.
        if (context.isClient) throw refuse(NOT_ALLOWED);
        // Here delete_id is the client's id, not the id of the stored answers.
        removeAnswers(context, clientFor(context, request['delete_id']).id);
      },
    },
    get_communication_preferences: {
      who: 'both',
      needs: CLIENTS,
      get: (request, context) => preferencesOf(context, requestedClient(context, request).id),
    },
    save_communication_preferences: {
      who: 'both',
      writers: 'both',
      needs: CLIENTS,
      set: (request, context) => savePreferences(context, requestedClient(context, request).id, request),
    },
  },
};
