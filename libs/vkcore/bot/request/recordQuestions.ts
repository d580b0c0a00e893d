import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotMultiRowContextHandler, countNumberedRecords, getNumberedAnswer } from '../context/multiRowContext.ts';
import { BotQueryParam, BotQueryRequest, type RequestedField } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, replaceWords, withoutWords } from '../language/entities.ts';
import { type BotEntityMap, loadEntityMap } from '../language/entityMap.ts';
import { describesSomething } from '../language/ignoredWords.ts';
import { isSameName, singularOf } from '../language/phrases.ts';
import { processRequestedField } from '../transform/attributes.ts';
import { recognizeComparisons } from '../transform/comparisons.ts';
import { recognizeFieldValues } from '../transform/fieldValues.ts';
import { pastDatePattern, readParams } from '../transform/params.ts';
import { findOrdinal } from '../transform/selection.ts';
import { processRequestedFields } from './fields.ts';
import { findCustomer } from './guess.ts';
import { search } from './queries.ts';
import { onlyRow } from './rows.ts';

/** Matches the verb of a question about one record, as in "is the first one won". */
const verbPattern =
  /^\s*(?:(?:and|so|ok(?:ay)?|but|right|great|thanks)[\s,]+)*(?:is|was|will|does|did|has)(?:n['’]?t)?\s+/i;
/** Matches a word for the record that the conversation is about. "Is that all for today" isn't about one. */
const pronounPattern =
  /^(?:it|that(?: one)?|this(?: one)?|he|she)\s+(?!(?:it|all|everything|the|right|correct|ok(?:ay)?)\b)/i;
/** Matches the words before the type in "is my next meeting in Cork" and "is the Nenagh Smokehouse deal over 10k". */
const describedPattern = /^(?:my|the|our)(?: [\p{L}\d’'&-]+){1,4} $/iu;

interface AskedRecord {
  readonly row: Row;
  /** Position of the words after the record. */
  readonly end: number;
  readonly isListed: boolean;
}

type AnswerQuestion = (question: IBotResponse) => Promise<BotQueryResult>;

/** Finds the record in "is my next meeting in Cork". Undefined if the words describe several records, or none. */
async function findDescribed(
  answer: IBotResponse,
  start: number,
  answerQuestion: AnswerQuestion,
): Promise<AskedRecord | undefined> {
  const { query } = answer;
  const [type] = matchesOf(constructBotEntities(answer, true), BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const isDescribed =
    type !== undefined &&
    singularOf(type.originalString) === type.originalString &&
    describedPattern.test(query.slice(start, type.beginOffset));
  if (!isDescribed || !describesSomething(query.slice(type.endOffset))) return undefined;
  const restore = [BotMultiRowContextHandler.getInstance().remember(), BotContextManager.getInstance().remember()];
  const { spokenQuery: _, ...written } = structuredClone(answer);
  const question = replaceWords(withoutWords(written, type.endOffset, query.length), 0, start, '');
  const found = await answerQuestion({ ...question, query: question.query.trimEnd() });
  const [row, other] = found.getRows()?.rows ?? [];
  // The last visit can be a call report.
  const isOfType = [type.value, type.value === 'appointments' && 'callReports'].includes(row?._getResourceName() ?? '');
  if (row && !other && isOfType) return { row, end: type.endOffset, isListed: true };
  for (const each of restore) each();
  return undefined;
}

/** Finds the record in "is the second one in Cork", "is it over 50k" and "is Clonmel Mills an A account". */
async function findAskedRecord(answer: IBotResponse, answerQuestion: AnswerQuestion): Promise<AskedRecord | undefined> {
  const { query } = answer;
  const start = verbPattern.exec(query)?.[0].length ?? 0;
  if (start === 0) return undefined;
  const contexts = BotContextManager.getInstance();
  const current = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const pronoun = pronounPattern.exec(query.slice(start));
  if (pronoun) return current && { row: current, end: start + pronoun[0].length, isListed: false };
  const rows = getNumberedAnswer()?.response.getRows()?.rows ?? [];
  const { chosenKey } = BotMultiRowContextHandler.getInstance();
  const chosen = rows.findIndex((row) => row.getUniqueKey() === (current?.getUniqueKey() ?? chosenKey)) + 1;
  const ordinal = findOrdinal(query, countNumberedRecords(), chosen);
  const listed = ordinal?.from === start ? rows[ordinal.index - 1] : undefined;
  if (ordinal && listed) return { row: listed, end: ordinal.to, isListed: true };
  const name = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME).find(
    ({ beginOffset }) => beginOffset === start,
  );
  const named = name && (await findCustomer(name.originalString));
  return name && named && isSameName(named.getPrimaryDisplayAttributeName(), name.originalString)
    ? { row: named, end: name.endOffset, isListed: false }
    : findDescribed(answer, start, answerQuestion);
}

/** Returns the field with the place or customer in "is it in Kerry" and "is it for Kerrigan". */
async function findFieldOfName(
  query: string,
  { beginOffset, originalString }: FullMatch,
  resource: string,
  map: BotEntityMap,
): Promise<RequestedField | undefined> {
  const [, preposition = ''] = /\b(in|near|around|from|with|for)(?: the)?\s+$/i.exec(query.slice(0, beginOffset)) ?? [];
  if (!preposition) return undefined;
  const isPlace = !/^(?:with|for)$/i.test(preposition);
  const county = isPlace ? await processRequestedField({ id: 'County' }, resource, map) : undefined;
  const inCounty = county?.targetKey
    ? await search({ resource, params: [new BotQueryParam(county.targetKey, 'contains', originalString)], limit: 1 })
    : undefined;
  const isPerson = !isPlace && (await findCustomer(originalString))?._getResourceName() === 'contacts';
  const field = inCounty?.rows.length
    ? county
    : await processRequestedField({ id: isPlace ? 'Location' : isPerson ? 'Contact' : 'Account' }, resource, map);
  return field?.targetKey ? field : undefined;
}

/**
 * Answers yes-or-no questions about one record with the field that they're about: "is the first one won" with its
 * status. A search would show other records that meet the condition. Undefined for other questions.
 */
export async function answerAboutRecord(
  answer: IBotResponse,
  answerQuestion: AnswerQuestion,
): Promise<BotQueryResult | undefined> {
  const asked = /^(?:Get .*|None)$/.test(answer.intentMatches?.summary?.[0]?.intent ?? 'None')
    ? await findAskedRecord(answer, answerQuestion)
    : undefined;
  if (!asked) return undefined;
  const { row, end, isListed } = asked;
  const resource = row._getResourceName();
  const condition = withoutWords(structuredClone(answer), 0, end);
  const spoken = constructBotEntities(condition, true);
  const types = matchesOf(spoken, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const isCondition = describesSomething(condition.query) || matchesOf(spoken, BotEntity.VK_RECORD_NAME).length > 0;
  // "Does it have open deals" is a search for its deals.
  if (!isCondition || types.some(({ value }) => value !== resource)) return undefined;
  const map = await loadEntityMap();
  await recognizeFieldValues(condition, resource, map);
  await recognizeComparisons(condition, resource, map);
  const request = Object.assign(new BotQueryRequest(), { resource, utterance: condition.query });
  const entities = constructBotEntities(condition, true);
  // "Is she free on Monday" isn't about the day of the last contact.
  const isCustomer = resource === 'accounts' || resource === 'contacts';
  const params = await readParams(entities, request, map);
  const param = params.find(({ id }) => !isCustomer || !pastDatePattern.test(id));
  const [name] = matchesOf(entities, BotEntity.VK_RECORD_NAME);
  // "Is it bigger than the other one" compares two records.
  const isComparison =
    /\bthan\b/i.test(condition.query) && matchesOf(spoken, BotEntity.NUMBER_ENTITY, BotEntity.DATE_ENTITY).length === 0;
  const field: RequestedField | undefined = isComparison
    ? undefined
    : param
      ? { id: param.id, targetKey: param.id, type: 'field' }
      : name && (await findFieldOfName(answer.query, name, resource, map));
  if (!field && !isListed && !isComparison) return undefined;
  const result = Object.assign(new BotQueryResult(), { resource, intent: 'GET' });
  result.setRows(resource, onlyRow(row));
  if (field) return processRequestedFields(Object.assign(request, { requestedFields: [field] }), onlyRow(row), result);
  result.ignoredConditions = [
    answer.query
      .slice(end)
      .replace(/[\s?.!]+$/, '')
      .trim(),
  ];
  return result;
}
