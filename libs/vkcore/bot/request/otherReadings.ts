import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { canBeCalled } from '../language/firstNames.ts';
import { companyOf, findPlace, isOf } from './currentCustomer.ts';
import { pickNamed } from './queries.ts';
import { getSelectedRow } from './references.ts';
import { findEarlierCall } from './report.ts';

/** Whether a sentence can be about a person, also if it names their company. */
function canBeAbout(person: Row, { query, entityMatches }: IBotResponse): boolean {
  const [word] = query.toLowerCase().split(/[^\p{L}]/u);
  const names = (entityMatches[BotEntity.VK_RECORD_NAME] ?? []).map(String);
  const isNamed = (name: string) => pickNamed([person], name).length > 0 || isOf(person, name);
  return canBeCalled(person.getPrimaryDisplayAttributeName(), word) && names.every(isNamed);
}

/** Whether an appointment with the person's company came up, so that "she can do Friday" can be about that. */
const isPlanned = (person: Row): boolean =>
  Mentions.getInstance()
    .contexts.flatMap(rowsOf)
    .some(
      (row) =>
        row._getResourceName() === 'appointments' &&
        toInstant(row.get('ActivityStartDate')) > Date.now() &&
        isOf(row, companyOf(person)),
    );

/** Returns what a sentence means after the last call or saved record, if the assistant service knows other meanings. */
export function pickReading(answer: IBotResponse): IBotResponse {
  const { afterCall, afterSave, query, unknownWords } = answer;
  // Any words can answer a question, such as that for a subject.
  if (!(afterCall || afterSave) || BotConversationHandler.getInstance().isInConversation()) return answer;
  const person = findEarlierCall()?.person;
  const isOfCall =
    afterCall && person && canBeAbout(person, { ...afterCall, query }) && (unknownWords || !isPlanned(person));
  // "I'm at Cahir Meats", "they want two doors"
  const isOfVisit = afterCall && unknownWords && findPlace() !== undefined;
  if (isOfCall || isOfVisit) return afterCall;
  const saved = Mentions.getInstance().isJustSaved ? getSelectedRow() : undefined;
  return (saved && saved._getResourceName() !== 'tasks' && afterSave) || answer;
}
