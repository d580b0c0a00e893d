import { Mentions } from '../context/mentions.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { placeEntities, replaceEntities, textsOf, valuesOf } from '../language/entities.ts';
import { isAddition, isContinuation, isOfLastList, isOfRest, isPersonal, isReplacement } from '../language/pronouns.ts';
import { CONTACTS } from './chooseRecord.ts';
import { getLastAnswer } from './references.ts';

const { DATE_ENTITY, DURATION_ENTITY } = BotEntity;

const hasDay = ({ values }: BotQueryRequest): boolean => valuesOf(values, DATE_ENTITY, DURATION_ENTITY).length > 0;

/** Returns the same question about another record of that type. */
function repeat(
  question: BotQueryRequest,
  { recordName, recordTypes, values }: Pick<BotQueryRequest, 'recordName' | 'recordTypes'> & Partial<BotQueryRequest>,
): BotQueryRequest | undefined {
  const types = question.subject ? [question.subject._getResourceName()] : question.recordTypes;
  // After "call the buyer", "I meant Gerard" says no job title.
  const otherRecord = {
    recordName,
    recordTypes,
    // "And Una Egan in Kinsale"
    values: values ? replaceEntities(question.values, values, placeEntities) : question.values,
    params: question.subject ? [] : question.params,
    subject: undefined,
    parent: undefined,
    pronoun: undefined,
    index: -1,
  };
  const isSameType = types.some((type) => recordTypes.includes(type));
  return isSameType ? Object.assign(question.clone(), otherRecord) : undefined;
}

/**
 * Returns the last question, call or message for another person with the same name, as in "the one in Tuam" after "call
 * Hugh Hayes".
 */
function repeatForNamesake({ intentType, values, ...request }: BotQueryRequest): BotQueryRequest | undefined {
  const last = getLastAnswer()?.request;
  const isPerson = last?.subject?._getResourceName() === CONTACTS;
  const isAboutNamed = isPerson && last.recordName && (last.isFieldQuery || last.deviceAction);
  const { parentRecordName, parentTypes } = request;
  const isDescribed = valuesOf(values, ...placeEntities).length > 0 || parentRecordName !== undefined;
  const isOther = (request.recordName ?? request.resource ?? request.pronoun) !== undefined;
  if (!isAboutNamed || !isDescribed || isOther || intentType !== 'FILTER_SALES_RECORDS') return undefined;
  const found = { subject: undefined, parent: undefined, index: -1 };
  const place = replaceEntities(last.values, values, placeEntities);
  return Object.assign(last.clone(), { ...found, parentRecordName, parentTypes, values: place });
}

/** Returns the request for the same record for another person. Undefined if the text doesn't name exactly one. */
function createFor(
  created: BotQueryRequest,
  { recordName = '', recordTypes }: BotQueryRequest,
): BotQueryRequest | undefined {
  const [name, other] = created.mentionedNames;
  if (!name || other || !created.text?.includes(String(name.value))) return undefined;
  const text = created.text.replace(String(name.value), () => recordName);
  const mentionedNames = [{ ...name, value: recordName, originalString: recordName, resources: recordTypes }];
  return Object.assign(created.clone(), { text, mentionedNames, unlinkedNames: [], parent: undefined });
}

/**
 * Returns the request that users mean when they correct their last question, and not a record: after "what's Gerard's
 * mobile", "no, Ana Popescu" asks for hers, and after "appointments on Monday", "sorry, Tuesday" shows another day.
 * Undefined for other sentences. "No, Tuesday" does change a record that was shown without a day.
 */
export function correctQuestion(request: BotQueryRequest): BotQueryRequest | undefined {
  const { method, pronoun, resource, changedField, index, recordName, parentRecordName, mentionedNames } = request;
  const { missing, selected, isJustSaved, contexts } = Mentions.getInstance();
  const context = missing[0] ?? getLastAnswer();
  const words = textsOf(request.values, BotEntity.STOPWORDS_ENTITY);
  const isCorrection = words.some(isReplacement);
  // After a call or message, "no, the other one" calls or writes to that person.
  const { action, attributes, text, subject: mailSubject } = context?.response.deviceAction ?? {};
  if (isOfRest(pronoun) && isCorrection && action)
    return Object.assign(request.clone(), { deviceAction: { action, attributes }, text, mailSubject });
  const isContinued = words.some(isContinuation);
  const namesake = repeatForNamesake(request);
  if (namesake) return namesake;
  // "Her number" > "and his"
  if (
    isPersonal(pronoun) &&
    isContinued &&
    request.intentType === 'FILTER_SALES_RECORDS' &&
    context?.request.isFieldQuery
  )
    return Object.assign(context.request.clone(), {
      pronoun,
      recordName: undefined,
      subject: undefined,
      parent: undefined,
    });
  if (pronoun ?? resource ?? changedField) return undefined;
  // "Who's the main contact at Dunmore" > "and at Ballymore"
  const isNextOwner = context?.request.isFieldQuery && isContinued && !recordName && parentRecordName;
  if (isNextOwner) return repeat(context.request, { recordName: parentRecordName, recordTypes: request.parentTypes });
  if (parentRecordName) return undefined;
  // "Remind me to send Helen the brochure" > "and Seamus"
  const created = isJustSaved ? contexts.findLast((answer) => answer.request.method === 'CREATE')?.request : undefined;
  const isTask = created?.resource === 'tasks' && request.meanings.also !== undefined;
  const isAnother = isTask || words.some(isAddition) || (isContinued && words.some(isOfLastList));
  if (created && isAnother && recordName && request.intentType === 'FILTER_SALES_RECORDS')
    return createFor(created, request);
  // "Push the second one to March" > "and the first one too"
  const change = isJustSaved ? contexts.findLast((answer) => answer.request.method === 'UPDATE')?.request : undefined;
  if (index >= 0 && change && words.some(isAddition))
    return Object.assign(change.clone(), { index, pronoun: undefined, recordName: undefined, subject: undefined });
  // After "call the first one", "sorry, the second one" calls somebody else, and after "who's the contact on the third
  // one", "and on the first" asks again.
  const isRepeated = isCorrection || (context?.request.isFieldQuery && isContinued);
  if (index >= 0 && isRepeated && context?.request.method === 'GET' && context.request.index >= 0)
    return Object.assign(context.request.clone(), { index, subject: undefined, parent: undefined });
  if (index >= 0 || isJustSaved || context?.request.method !== 'GET') return undefined;
  const question = context.request;
  // "And Aoife Brennan"
  const isNext = request.intentType === 'FILTER_SALES_RECORDS' && recordName && request.params.length === 0;
  if (isNext && selected) return repeat(question, request);
  if (method !== 'UPDATE' || recordName) return undefined;
  const [name, other] = mentionedNames;
  const condition = Object.assign(request.clone(), {
    method: 'GET',
    intentType: 'FILTER_SALES_RECORDS',
    newValueText: undefined,
  });
  if (!name) return hasDay(request) && hasDay(question) ? condition : undefined;
  if (other || hasDay(request)) return undefined;
  const correctName = { recordName: String(name.value), recordTypes: name.resources ?? [] };
  return repeat(question, correctName) ?? Object.assign(condition, correctName);
}
