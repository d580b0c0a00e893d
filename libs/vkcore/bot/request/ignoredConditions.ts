import { foldText } from 'platform';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { type BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotEntities, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { DynamicParamsResponseType } from '../contract/responseTypes.ts';
import { PickOneUserAction, RequestedFieldUserAction, SearchAllResultsUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { describesSomething } from '../conversation/create/remarks.ts';
import { conditionEntities, constructBotEntities, matchesOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { hasWholeWords, hasWordStart } from '../language/phrases.ts';
import { processRequestedField } from '../transform/attributes.ts';
import { joinConditions } from '../transform/conditions.ts';
import { alternativePattern, pastDatePattern, readParams } from '../transform/params.ts';
import { findOrdinal, readIndex } from '../transform/selection.ts';
import { addMessageText } from './messageText.ts';
import { promptUserFromMoreInfoOnMlEntity } from './prompts.ts';

const { TIME_ENTITY, DURATION_ENTITY, FIELD_VALUE_ENTITY, UNSUPPORTED_ENTITY, VK_OPERATORS } = BotEntity;

const fieldEntities = [
  BotEntity.VK_STANDARD_FIELDS,
  BotEntity.VK_CUSTOM_FIELDS,
  BotEntity.VK_STANDARD_CHILD,
  BotEntity.VK_CUSTOM_CHILD,
];

const conversation = () => BotConversationHandler.getInstance();

interface SpokenCondition {
  readonly isApplied: boolean;
  /** True for the "March" in "January or March", if only January was searched. */
  readonly isAlternative?: boolean;
  /** Position in the utterance. */
  readonly from: number;
  readonly to: number;
}

/** Finds exceptions such as "except for Gerard" or "not closing this month". Only values of fields can be excluded. */
function findException(query: string, entities: BotEntities): SpokenCondition | undefined {
  const pattern =
    /\b(?:except|excluding|without|other than|not (?:at|by|closing|due|for|from|in|with)|not (?:visited|seen|met|called|contacted)|(?:never|nobody)(?: has| is)? (?!mind\b)\w+|(?:have|has|did|do|does|are|is|was|were)n['’]?t (?!(?:i|we|you|he|she|it|they|there|done(?! anything)|finished|completed?)\b)\w+)\b[^,.?!]*/i;
  const match = pattern.exec(query);
  if (!match) return undefined;
  const [from, to] = [match.index, match.index + match[0].length];
  const excludesValue = matchesOf(entities, FIELD_VALUE_ENTITY).some(
    ({ beginOffset }) => from <= beginOffset && beginOffset < to,
  );
  return excludesValue ? undefined : { isApplied: false, from, to };
}

/**
 * Finds names that the search hasn't used. In "food companies in Cork", it only searched for "Cork". The service also takes
 * unknown verbs for names, as in "I'm heading to Cork".
 */
function findIgnoredNames(query: string, entities: BotEntities, result: BotQueryResult): SpokenCondition[] {
  const { searchText, parentRecordName } = result;
  const usedText = foldText(`${searchText ?? ''} ${parentRecordName ?? ''}`);
  const ordinal = findOrdinal(query, 1);
  const isOrdinal = ({ beginOffset }: FullMatch) =>
    ordinal !== undefined && ordinal.from <= beginOffset && beginOffset < ordinal.to;
  // With "the one in Kinsale", the user has chosen from a list that was found by another name.
  const texts = (result.getRows()?.rows ?? []).map(({ currentValues }) => Object.values(currentValues).join(' '));
  const isInRecords = ({ originalString }: FullMatch) => texts.every((text) => hasWordStart(text, originalString));
  const isJourney = ({ beginOffset, originalString }: FullMatch) =>
    /ing\b/i.test(originalString) && /\b(?:i|we)(?:['’]?(?:m|re)| am| are)\s+$/i.test(query.slice(0, beginOffset));
  return matchesOf(entities, BotEntity.VK_RECORD_NAME)
    .filter((match) => !usedText.includes(foldText(match.originalString)) && !isJourney(match))
    .filter((match) => !isOrdinal(match) && !isInRecords(match))
    .map(({ beginOffset, endOffset }) => ({ isApplied: false, from: beginOffset, to: endOffset }));
}

/** Finds words that say more about a record than its name, such as "buyer" in "phone number of the buyer at Galway Oysters". */
function findUnknownWords(query: string, entities: BotEntities, result: BotQueryResult): readonly string[] {
  const ordinal = findOrdinal(query, 1);
  const texts = (result.getRows()?.rows ?? []).map(({ currentValues }) => Object.values(currentValues).join(' '));
  const isKnown = (word: string) => texts.some((text) => hasWordStart(text, word));
  return matchesOf(entities, BotEntity.VK_RECORD_NAME)
    .filter(({ beginOffset }) => !ordinal || beginOffset < ordinal.from || beginOffset >= ordinal.to)
    .map(({ originalString }) => originalString)
    .filter((words) => !words.split(/\s+/).some(isKnown));
}

/** Finds the "prospects" in "how many customers and how many prospects". Only the first value is applied. */
function findOtherTypes(entities: BotEntities): readonly SpokenCondition[] {
  const [first, ...others] = matchesOf(entities, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const isValue = matchesOf(entities, FIELD_VALUE_ENTITY).some(({ endOffset }) => endOffset === first?.endOffset);
  if (!first || !isValue) return [];
  return others
    .filter(({ value, originalString }) => value === first.value && originalString !== first.originalString)
    .map(({ beginOffset, endOffset }) => ({ isApplied: false, from: beginOffset, to: endOffset }));
}

/** Finds the other field in "her email and phone number". Answers contain only one. */
async function findOtherFields(
  query: string,
  entities: BotEntities,
  { resource = '', field }: RequestedFieldUserAction,
): Promise<readonly string[]> {
  const fields = matchesOf(entities, ...fieldEntities);
  const isSecond = ({ beginOffset }: FullMatch) =>
    /\p{L}.*(?:,|\band)\s+(?:(?:the|her|his|their|its)\s+)?$/iu.test(query.slice(0, beginOffset));
  if (fields.length < 2 || !fields.some(isSecond)) return [];
  const map = await loadEntityMap();
  const requested = await Promise.all(
    fields.map(({ value }) => processRequestedField({ id: String(value) }, resource, map)),
  );
  return fields.filter((_, index) => requested[index]?.targetKey !== field).map(({ originalString }) => originalString);
}

/**
 * Finds fields and child collections that the answer doesn't use. If the answer asks which record the user means, there
 * are none, because the next answer uses them.
 */
const findUnusedFields = (
  entities: BotEntities,
  { userAction, parentRecordName, predefinedQueries }: BotQueryResult,
): SpokenCondition[] =>
  userAction || parentRecordName || predefinedQueries
    ? []
    : matchesOf(entities, ...fieldEntities).map(({ beginOffset, endOffset }) => ({
        isApplied: false,
        from: beginOffset,
        to: endOffset,
      }));

/** Whether an answer shows records that were searched for, and not a field or the record for an action. */
function isSearchResult({ userAction, intent, child, deviceAction, ...result }: BotQueryResult): boolean {
  const isChoice = userAction instanceof PickOneUserAction && !userAction.invalid;
  const isQuestion = userAction !== undefined && !isChoice && !(userAction instanceof SearchAllResultsUserAction);
  return intent === 'GET' && !isQuestion && !child && !deviceAction && result.resource !== undefined;
}

/**
 * Whether the answer only asks which Liam the user means in "meetings with Liam this week". The other words apply to the next
 * answer.
 */
function asksForOwner({ userAction, resource }: BotQueryResult): boolean {
  const asked = conversation().getLastConversation()?.contextRequest;
  return userAction instanceof PickOneUserAction && asked !== undefined && asked.resource !== resource;
}

/** Whether a list is sorted by amount, as in "the biggest deals". */
const isInOrder = ({ responseType }: BotQueryResult): boolean =>
  responseType instanceof DynamicParamsResponseType && /first$/i.test(responseType.id ?? '');

/** Whether a list ignores more of the user's words than it uses. The order of the records doesn't count. */
function isMostlyIgnored(
  query: string,
  { fullEntityMatches }: BotEntities,
  ignored: readonly { readonly from: number; readonly to: number }[],
): boolean {
  const { [BotEntity.ORDER_ENTITY]: order = [], [BotEntity.STOPWORDS_ENTITY]: _, ...used } = fullEntityMatches;
  const isIn = (position: number, matches: readonly FullMatch[]) =>
    matches.some(({ beginOffset, endOffset }) => beginOffset <= position && position < endOffset);
  const words = [...query.matchAll(/[\p{L}\p{N}]+/gu)].filter(({ index }) => !isIn(index, order));
  const isIgnored = ({ index }: RegExpExecArray) => ignored.some(({ from, to }) => from <= index && index < to);
  const ignoredWords = words.filter((word) => isIgnored(word) && describesSomething(word[0]));
  const usedWords = words.filter((word) => !isIgnored(word) && isIn(word.index, Object.values(used).flat()));
  return ignoredWords.length > usedWords.length;
}

/** Creates the answer to a question that would only lead to a list of unrelated records. */
function refuse(answer: IBotResponse, words: readonly string[]): BotQueryResult {
  conversation().resetConversation();
  // The user can't choose from a list that isn't shown.
  BotMultiRowContextHandler.getInstance().resetContext();
  const request = Object.assign(new BotQueryRequest(), { utterance: answer.query });
  const result = promptUserFromMoreInfoOnMlEntity(answer, request, new BotQueryResult());
  result.ignoredConditions = words;
  return result;
}

/**
 * Adds the conditions that the user has said, but that the search didn't apply, such as "over 50k" for contacts. Without
 * them, the answer would sound as if the records met all conditions.
 */
export async function addIgnoredConditions(
  answer: IBotResponse,
  answering: Promise<BotQueryResult>,
): Promise<BotQueryResult> {
  const result = await answering;
  // A record that was chosen from a list doesn't have to meet the list's conditions.
  if (!result.deviceAction) result.ignoredConditions = undefined;
  const rows = result.getRows()?.rows ?? [];
  const entities = constructBotEntities(answer, true);
  if (result.userAction instanceof RequestedFieldUserAction) {
    const words = [
      ...findUnknownWords(answer.query, entities, result),
      ...(await findOtherFields(answer.query, entities, result.userAction)),
    ];
    if (words.length > 0) result.ignoredConditions = words;
  }
  // Only one record can be changed at a time.
  const [, quantity] = /^\W*(?:\p{L}+ ){1,3}?(all|every|each|both)\b/iu.exec(answer.query) ?? [];
  if (quantity && result.intent === 'UPDATE' && result.userAction instanceof PickOneUserAction) {
    result.ignoredConditions = [quantity];
  }
  addMessageText(answer, result);
  if (!isSearchResult(result) || asksForOwner(result) || readIndex(answer.query) >= 0) return result;
  const map = await loadEntityMap();
  const request = Object.assign(new BotQueryRequest(), { resource: result.resource, utterance: answer.query });
  const combinedParams = await readParams(entities, request, map);
  /** Two separate days, such as "Monday and Friday", can't be combined, so only the first one was applied. */
  const isIncluded = (param: BotQueryParam) => {
    const combined = combinedParams.find(({ id }) => id === param.id);
    return !combined || joinConditions(combined, param) !== undefined;
  };
  const isBefore = (operator: FullMatch, { beginOffset }: FullMatch) =>
    operator.endOffset <= beginOffset && !answer.query.slice(operator.endOffset, beginOffset).trim();
  const conditions = conditionEntities.flatMap((entity) =>
    matchesOf(entities, entity).map(async (match, index): Promise<SpokenCondition> => {
      const operator = matchesOf(entities, VK_OPERATORS).find((each) => isBefore(each, match));
      const onlyThis: BotEntities = {
        [entity]: valuesOf(entities, entity).slice(index, index + 1),
        fullEntityMatches: { [entity]: [match], [VK_OPERATORS]: operator ? [operator] : [] },
      };
      const params = await readParams(onlyThis, request, map);
      const appliedParams = params.filter(({ id }) => result.appliedConditions?.has(id));
      // Hours only limit a single day.
      const isSorted = entity === BotEntity.ORDER_ENTITY && isInOrder(result);
      const isApplied =
        isSorted ||
        (entity === TIME_ENTITY
          ? appliedParams.length > 0 && valuesOf(entities, DURATION_ENTITY).length === 0
          : appliedParams.length > 0 && appliedParams.every(isIncluded));
      const isAfterOr = alternativePattern.test(answer.query.slice(0, match.beginOffset));
      const isAlternative = !isApplied && (appliedParams.length > 0 || isAfterOr);
      return { isApplied, isAlternative, from: operator?.beginOffset ?? match.beginOffset, to: match.endOffset };
    }),
  );
  const found = await Promise.all(conditions);
  const isInNames = (words: string) =>
    rows.length > 0 &&
    rows.every((row) => hasWholeWords(row.getPrimaryDisplayAttributeName().toLowerCase(), words.toLowerCase()));
  // The service can find two entities in the same words.
  const allIgnored = found.filter(
    ({ from, to }) => !found.some((other) => other.isApplied && other.from < to && from < other.to),
  );
  // If nothing was found, more conditions wouldn't have found more. But in "deals that changed this week", a verb can show
  // that the user has asked for something else.
  const isVerb = ({ from, to }: SpokenCondition) =>
    matchesOf(entities, UNSUPPORTED_ENTITY).some(({ beginOffset }) => from <= beginOffset && beginOffset < to);
  const shownIgnored = rows.length > 0 ? allIgnored : allIgnored.filter((each) => each.isAlternative || isVerb(each));
  // "Not visited this month" is applied as "last visited before".
  const isNegationApplied = combinedParams.some(
    ({ id, operator }) => operator === 'lt' && pastDatePattern.test(id) && result.appliedConditions?.has(id),
  );
  const exception = isNegationApplied ? undefined : findException(answer.query, entities);
  // "Without email" also contains the ignored word "email".
  const isPart = ({ from, to }: SpokenCondition) =>
    exception !== undefined && exception.from < from && to <= exception.to;
  const ignored = shownIgnored.filter((condition) => !isPart(condition));
  if (exception && !ignored.some(({ from }) => exception.from <= from && from < exception.to)) ignored.push(exception);
  const names = rows.length > 0 ? findIgnoredNames(answer.query, entities, result) : [];
  names.push(...findOtherTypes(entities));
  if (rows.length !== 1) names.push(...findUnusedFields(entities, result));
  ignored.push(...names.filter(({ from }) => !exception || from < exception.from || from >= exception.to));
  const spans: { from: number; to: number }[] = [];
  for (const { from, to } of ignored.sort((one, other) => one.from - other.from)) {
    const last = spans.at(-1);
    // "Between 9 and 12" consists of two times.
    if (last && !answer.query.slice(last.to, from).trim()) last.to = Math.max(last.to, to);
    else spans.push({ from, to });
  }
  const words = spans.map(({ from, to }) => answer.query.slice(from, to).trim()).filter((text) => !isInNames(text));
  if (rows.length > 1 && words.length > 0 && isMostlyIgnored(answer.query, entities, spans))
    return refuse(answer, words);
  if (rows.length > 0) words.push(...result.earlierConditions);
  if (words.length > 0) result.ignoredConditions = [...new Set(words)];
  return result;
}
