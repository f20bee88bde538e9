/*
 * Parses a submitted form into question records and turns a parsing failure into a refusal with
 * one fixed message, so the cause of the failure is not passed on.
 */
import { parseQuestions } from '../../src/app/core/people/client-questions/question.ts';
import type { QuestionRecord } from '../../src/app/core/people/client-questions/question.ts';
import { refuse } from '../core/refusal.ts';

/** Rejects questions that couldn't be read again later. */
export function questionsIn(form: string): readonly QuestionRecord[] {
  try {
    return parseQuestions(form);
  } catch {
    throw refuse('The questions could not be read.');
  }
}
