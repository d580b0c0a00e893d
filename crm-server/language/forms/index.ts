/*
 * Joins the phrase tables and intent tables of the language modules into one object of named
 * phrases and one ordered list of intent and phrases pairs, in which an intent such as Get Sales
 * Records can occur several times.
 */
import { changeForms, changePhrases } from './changing.ts';
import { commonPhrases } from './common.ts';
import { contactForms, contactPhrases, timeForms } from './contacting.ts';
import { createForms, createPhrases, errandForms } from './creating.ts';
import { fieldForms, fieldPhrases } from './fields.ts';
import { agendaForms, contextForms, listForms, listPhrases, recordForms } from './lists.ts';
import { replyForms, replyPhrases, valueForms } from './replies.ts';

/**
 * The tables share one set of names: if two define the same one, the table spread last wins.
 */
export const phrases = {
  ...commonPhrases,
  ...replyPhrases,
  ...listPhrases,
  ...createPhrases,
  ...changePhrases,
  ...contactPhrases,
  ...fieldPhrases,
};

/** All intents with their phrases. If several phrases match a sentence, the first one counts. */
export const forms = [
  replyForms,
  changeForms,
  listForms,
  agendaForms,
  timeForms,
  createForms,
  contactForms,
  errandForms,
  contextForms,
  fieldForms,
  recordForms,
  valueForms,
].flatMap((table) => Object.entries(table));
