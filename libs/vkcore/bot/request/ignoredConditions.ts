import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { type BotQueryParam, BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { BotEntities, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { DynamicParamsResponseType } from '../contract/responseTypes.ts';
import { PickOneUserAction, RequestedFieldUserAction, SearchAllResultsUserAction } from '../contract/userActions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { conditionEntities, constructBotEntities, matchesOf, valuesOf } from '../language/entities.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import {
  findIgnoredWords,
  includes,
  isMostlyIgnored,
  type Span,
  type SpokenPart,
  spanOf,
} from '../language/ignoredWords.ts';
import { escapePattern, hasWholeWords, hasWordStart, singularOf } from '../language/phrases.ts';
import { processRequestedField } from '../transform/attributes.ts';
import { joinConditions } from '../transform/conditions.ts';
import { alternativePattern, pastDatePattern, readParams } from '../transform/params.ts';
import {
  asksForRest,
  asksIfThere,
  findOrder,
  findOrdinal,
  newValueStart,
  readIndex,
  readYesOrNo,
} from '../transform/selection.ts';
import { addMessageText } from './messageText.ts';
import { promptUserFromMoreInfoOnMlEntity } from './prompts.ts';
import { search } from './queries.ts';
import { textOf } from './rows.ts';
import { calculateTotals, findTotals } from './totals.ts';

const { TIME_ENTITY, DURATION_ENTITY, FIELD_VALUE_ENTITY, STOPWORDS_ENTITY, UNSUPPORTED_ENTITY, VK_OPERATORS } =
  BotEntity;

const fieldEntities = [
  BotEntity.VK_STANDARD_FIELDS,
  BotEntity.VK_CUSTOM_FIELDS,
  BotEntity.VK_STANDARD_CHILD,
  BotEntity.VK_CUSTOM_CHILD,
];

const conversation = () => BotConversationHandler.getInstance();

interface SpokenCondition extends SpokenPart {
  /** True for the "March" in "January or March" and for exceptions, which matter even if nothing was found. */
  readonly isAlternative?: boolean;
}

/** Finds exceptions such as "except for Gerard" or "not closing this month". Only values of fields can be excluded. */
function findException(query: string, entities: BotEntities): SpokenCondition | undefined {
  const pattern =
    /\b(?:except|excluding|without|other than|besides|apart from|not (?:at|by|closing|due|for|from|in|with)|not (?:visited|seen|met|called|contacted)|(?:never|nobody)(?: has| is)? (?!mind\b)\w+|(?:have|has|did|do|does|are|is|was|were)n['’]?t (?!(?:i|we|you|he|she|it|they|there|done(?! anything)|finished|completed?)\b)\w+)\b[^,.?!]*/i;
  const match = pattern.exec(query);
  if (!match) return undefined;
  const [from, to] = [match.index, match.index + match[0].length];
  const excludesValue = matchesOf(entities, FIELD_VALUE_ENTITY).some(
    ({ beginOffset }) => from <= beginOffset && beginOffset < to,
  );
  return excludesValue ? undefined : { isUsed: false, isAlternative: true, from, to };
}

/** Finds the "prospects" in "how many customers and how many prospects". Only the first value is applied. */
function findOtherTypes(entities: BotEntities): readonly FullMatch[] {
  const [first, ...others] = matchesOf(entities, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const values = matchesOf(entities, FIELD_VALUE_ENTITY);
  const isValue = values.some(({ endOffset }) => endOffset === first?.endOffset);
  // In "which customers are A accounts", the second word only follows a value.
  const followsValue = ({ beginOffset }: FullMatch) => values.some(({ endOffset }) => endOffset + 1 === beginOffset);
  return others.filter(
    (other) =>
      isValue && other.value === first?.value && other.originalString !== first?.originalString && !followsValue(other),
  );
}

/**
 * Finds fields and child collections that the answer doesn't contain, such as the second one in "her email and phone
 * number".
 */
async function findUnusedFields(
  query: string,
  entities: BotEntities,
  result: BotQueryResult,
): Promise<readonly FullMatch[]> {
  const { userAction, resource = '' } = result;
  const fields = matchesOf(entities, ...fieldEntities);
  if (!(userAction instanceof RequestedFieldUserAction)) {
    // If the answer asks which record the user means, the next answer uses the fields.
    const isUsed =
      userAction || result.parentRecordName || result.predefinedQueries || result.getRows()?.rows.length === 1;
    return isUsed ? [] : fields;
  }
  const isSecond = ({ beginOffset }: FullMatch) =>
    /\p{L}.*(?:,|\band)\s+(?:(?:the|her|his|their|its)\s+)?$/iu.test(query.slice(0, beginOffset));
  if (fields.length < 2 || !fields.some(isSecond)) return [];
  const map = await loadEntityMap();
  const requested = await Promise.all(
    fields.map(({ value }) => processRequestedField({ id: String(value) }, resource, map)),
  );
  return fields.filter((_, index) => requested[index]?.targetKey !== userAction.field);
}

/**
 * Returns a function that tells whether an answer uses a word that isn't part of a value. For example, a search for
 * "food companies in Cork" can use only "Cork".
 */
function createWordTest(query: string, entities: BotEntities, result: BotQueryResult) {
  const names = matchesOf(entities, BotEntity.VK_RECORD_NAME).map(spanOf);
  const ordinal = findOrdinal(query, 2, 1) ?? findOrder(query);
  // "The Dungarvan one" has chosen the customer whose appointments are shown.
  const customer = BotContextManager.getInstance()
    .getContextRows()
    .find((row) => result.parentRecordName && row.getPrimaryDisplayAttributeName() === result.parentRecordName);
  const usedText = `${result.searchText ?? ''} ${result.parentRecordName ?? ''} ${customer ? textOf(customer) : ''}`;
  // With "the one in Kinsale", the user has chosen from a list that was found by another name.
  const texts = (result.getRows()?.rows ?? []).map(({ currentValues }) => Object.values(currentValues).join(' '));
  // "Neither" is an answer, and names nothing.
  const isOnlyReply = readYesOrNo(query) !== undefined;
  return (word: string, position: number) =>
    !names.some((name) => includes(name, position)) ||
    (ordinal !== undefined && includes(ordinal, position)) ||
    hasWordStart(usedText, word) ||
    hasWordStart(usedText, singularOf(word)) ||
    (texts.length > 0 || isOnlyReply ? texts.every((text) => hasWordStart(text, word)) : false);
}

/** Whether an answer shows records that were searched for, and not a field or the record for an action. */
function isSearchResult({ userAction, intent, child, deviceAction, ...result }: BotQueryResult): boolean {
  const isChoice = userAction instanceof PickOneUserAction && !userAction.invalid;
  const isQuestion = userAction !== undefined && !isChoice && !(userAction instanceof SearchAllResultsUserAction);
  return intent === 'GET' && !isQuestion && !child && !deviceAction && result.resource !== undefined;
}

/**
 * Whether the answer only asks which Liam the user means in "meetings with Liam this week". The other words apply to
 * the next answer.
 */
function asksForOwner({ userAction, resource }: BotQueryResult): boolean {
  const asked = conversation().getLastConversation()?.contextRequest;
  return userAction instanceof PickOneUserAction && asked !== undefined && asked.resource !== resource;
}

/** Whether a list is sorted by amount, as in "the biggest deals". */
const isInOrder = ({ responseType }: BotQueryResult): boolean =>
  responseType instanceof DynamicParamsResponseType && /first$/i.test(responseType.id ?? '');

/** Matches conditions such as "without a deal". A list that ignores them contains mostly what the user has excluded. */
const missingPattern =
  /^(?:(?:that|who|which) )?(?:without|(?:with|have|has|having|had) (?:no|none|nothing|nobody)|missing|lacking|(?:don|doesn|haven|hasn)['’]?t(?: (?:have|got|any))+)\b/i;

/** Matches short conditions after the type, as in "contacts who left" or "customers that pay late". */
const verbPattern =
  /^(?!(?:on|in|at|around|about|next|this|sort|order|group)(?:ed)?\b)(?:(?:that|who|which) )?\p{Ll}+(?: \p{Ll}+)?$/u;

/** Matches the words before the subject of a question, as in "which towns have I no customers in". */
const subjectStart =
  /^(?:(?:and|so|ok(?:ay)?|but)[\s,]+)*(?:(?:which|what|whose|how(?: many| much)?)(?:['’]?s)?\s+)(?:(?:of|the|my|our|other|different)\s+)*/i;

/** Matches words that ask for a comparison or a group, as in "do I have more customers in Cork or Kerry". */
const comparisonPattern = /\b(?:per|most|least|fewest|more|fewer|best|worst|compared?|versus|vs)\b/i;

/**
 * Whether a question asks for something else than a list of records, such as towns or a comparison. `ignored` are the
 * parts that the search hasn't used.
 */
function asksForOther(query: string, ignored: readonly Span[]): boolean {
  const subject = subjectStart.exec(query)?.[0].length;
  return ignored.some(
    (span) =>
      (subject !== undefined && includes(span, subject)) || comparisonPattern.test(query.slice(span.from, span.to)),
  );
}

/**
 * Creates the answer to a question that would only lead to a list of unrelated records. `forgetAnswer` makes "them"
 * refer to the list before it again.
 */
function refuse(answer: IBotResponse, words: readonly string[], forgetAnswer: () => void): BotQueryResult {
  conversation().resetConversation();
  // The user can't choose from a list that isn't shown.
  forgetAnswer();
  const request = Object.assign(new BotQueryRequest(), { utterance: answer.query });
  const result = promptUserFromMoreInfoOnMlEntity(answer, request, new BotQueryResult());
  result.ignoredConditions = words;
  return result;
}

/** Finds the conditions in a question, and whether the search has applied them. */
async function readConditions(
  { query }: IBotResponse,
  entities: BotEntities,
  result: BotQueryResult,
): Promise<readonly SpokenCondition[]> {
  const map = await loadEntityMap();
  const request = Object.assign(new BotQueryRequest(), { resource: result.resource, utterance: query });
  const combinedParams = await readParams(entities, request, map);
  /** Two separate days, such as "Monday and Friday", can't be combined, so only the first one was applied. */
  const isIncluded = (param: BotQueryParam) => {
    const combined = combinedParams.find(({ id }) => id === param.id);
    return !combined || joinConditions(combined, param) !== undefined;
  };
  const isBefore = (operator: FullMatch, { beginOffset }: FullMatch) =>
    operator.endOffset <= beginOffset && !query.slice(operator.endOffset, beginOffset).trim();
  const conditions = conditionEntities.flatMap((entity) =>
    matchesOf(entities, entity).map(async (match, index): Promise<SpokenCondition> => {
      const operator = matchesOf(entities, VK_OPERATORS).find((each) => isBefore(each, match));
      const onlyThis: BotEntities = {
        [entity]: valuesOf(entities, entity).slice(index, index + 1),
        fullEntityMatches: { [entity]: [match], [VK_OPERATORS]: operator ? [operator] : [] },
      };
      const params = await readParams(onlyThis, request, map);
      const appliedParams = params.filter(({ id }) => result.appliedConditions?.has(id));
      const isApplied = appliedParams.length > 0 && appliedParams.every(isIncluded);
      // Hours only limit a single day.
      const isLimit =
        entity === TIME_ENTITY && appliedParams.length > 0 && valuesOf(entities, DURATION_ENTITY).length === 0;
      const isUsed =
        (entity === BotEntity.ORDER_ENTITY && isInOrder(result)) || (entity === TIME_ENTITY ? isLimit : isApplied);
      const isAfterOr = alternativePattern.test(query.slice(0, match.beginOffset));
      const isAlternative = !isUsed && (appliedParams.length > 0 || isAfterOr);
      return { isUsed, isAlternative, from: operator?.beginOffset ?? match.beginOffset, to: match.endOffset };
    }),
  );
  // "Not visited this month" is applied as "last visited before".
  const isNegationApplied = combinedParams.some(
    ({ id, operator }) => operator === 'lt' && pastDatePattern.test(id) && result.appliedConditions?.has(id),
  );
  const exception = isNegationApplied ? undefined : findException(query, entities);
  const found = await Promise.all(conditions);
  return exception ? [...found.filter(({ from }) => !includes(exception, from)), exception] : found;
}

/**
 * Returns the names in a request for a change that none of the records contains. The user might otherwise change the
 * only deal in Killarney although they have said "the racking deal in Killarney".
 */
function findMissingNames(answer: IBotResponse, rows: readonly Row[]): readonly string[] {
  const end = answer.query.search(newValueStart);
  const names = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME);
  const isFound = (name: string) =>
    rows.some((row) => name.split(/\s+/).every((word) => hasWordStart(textOf(row), word)));
  return names
    .filter(({ beginOffset }) => end < 0 || beginOffset < end)
    .map(({ originalString }) => originalString)
    .filter((name) => !isFound(name));
}

/**
 * Whether the person to call works somewhere else than the user has said, as in "call Una Power in Cork". The user then
 * sees who was found, and can call with a tap.
 */
async function namesOtherCustomer({ ignoredConditions = [] }: BotQueryResult): Promise<boolean> {
  for (const words of ignoredConditions) {
    const [, name] =
      /^(?:in|at|from|of|over in) (?!(?:the|his|her|their|my|an?)\b)(\p{L}[\p{L}’'& -]+)$/iu.exec(words) ?? [];
    const found = name ? await search({ resource: 'accounts', words: name, limit: 1 }) : undefined;
    if (found?.rows.length) return true;
  }
  return false;
}

/**
 * Adds the words that the answer doesn't use, such as "over 50k" for contacts. Without them, it would sound as if the
 * records met all conditions.
 */
export async function addIgnoredConditions(
  answer: IBotResponse,
  answering: Promise<BotQueryResult>,
  forgetAnswer: () => void,
): Promise<BotQueryResult> {
  const result = await answering;
  const { query } = answer;
  // A record that was chosen from a list doesn't have to meet the list's conditions.
  if (!result.deviceAction) result.ignoredConditions = undefined;
  const rows = result.getRows()?.rows ?? [];
  const entities = constructBotEntities(answer, true);
  // If Youghal Mills has no finance manager, "call him" must not call another employee.
  if (result.isFilter && result.parentRecordName && rows.length === 0)
    BotContextManager.getInstance().forgetRecord(result.resource);
  // Only one record can be changed at a time.
  const [, quantity] = /^\W*(?:\p{L}+ ){1,3}?(all|every|each|both)\b/iu.exec(query) ?? [];
  if (result.intent === 'UPDATE' && result.userAction instanceof PickOneUserAction) {
    const words = [...(quantity ? [quantity] : []), ...findMissingNames(answer, rows)];
    if (words.length > 0) result.ignoredConditions = words;
  }
  addMessageText(answer, result);
  if (result.deviceAction && (await namesOtherCustomer(result))) {
    result.deviceAction = undefined;
    return result;
  }
  const totals = findTotals(entities);
  const isField = result.userAction instanceof RequestedFieldUserAction;
  if (totals.length > 0 && !isField) result.totals = await calculateTotals(query, result);
  if (!isField && (!isSearchResult(result) || asksForOwner(result) || readIndex(query) >= 0)) return result;
  const asked = conversation().getLastConversation()?.contextRequest?.deviceAction;
  // The text of a message is used after the choice of its recipient.
  const isText = result.userAction instanceof PickOneUserAction && asked !== undefined && asked.action !== 'CALL';
  // "The 54 thousand one" has chosen a record with about this amount.
  const isChoice =
    rows.length === 1 && /^(?:(?:no|and|sorry|actually)[\s,]+)*the (?:\S+ ){1,4}one[\s.!?]*$/i.test(query.trim());
  if (
    asksForRest(query) ||
    asksIfThere(query) ||
    isText ||
    isChoice ||
    (result.recordFilters.length > 0 && rows.length === 0)
  )
    return result;
  const conditions = isField ? [] : await readConditions(answer, entities, result);
  // If nothing was found, more conditions wouldn't have found more. But in "deals that changed this week", a verb can
  // show that the user has asked for something else.
  const verbs = matchesOf(entities, UNSUPPORTED_ENTITY);
  const isImportant = ({ from, to, isAlternative }: SpokenCondition) =>
    rows.length > 0 || isAlternative || verbs.some(({ beginOffset }) => from <= beginOffset && beginOffset < to);
  // Without a record, there's no field to show either.
  const unusedFields = rows.length > 0 || isField ? await findUnusedFields(query, entities, result) : [];
  // In "next one", the user has chosen the next record of the list.
  const ordinal = findOrdinal(query, 2, 1);
  const otherTypes = findOtherTypes(entities);
  const unused = [...otherTypes, ...unusedFields].map(spanOf);
  // "Which customers have open deals" has applied "open" to the deals.
  const filters = result.recordFilters.flatMap(({ spokenWords }) => {
    const found = new RegExp(escapePattern(spokenWords), 'i').exec(query);
    return found ? [{ from: found.index, to: found.index + found[0].length }] : [];
  });
  const isInFilter = ({ from }: Pick<SpokenCondition, 'from'>) => filters.some((filter) => includes(filter, from));
  const parts = [
    ...conditions.map((condition) => {
      const isOrdinal = ordinal !== undefined && rows.length === 1 && includes(ordinal, condition.from);
      return { ...condition, isUsed: condition.isUsed || isOrdinal || !isImportant(condition) };
    }),
    ...unused.map((span) => ({ ...span, isUsed: false })),
    ...totals.map((total) => ({ ...spanOf(total), isUsed: true })),
  ].map((part) => ({ ...part, isUsed: part.isUsed || isInFilter(part) }));
  const isUsed = createWordTest(query, entities, result);
  const ignored = findIgnoredWords(
    query,
    parts,
    (word, position) => isInFilter({ from: position }) || isUsed(word, position),
  );
  const isInNames = (words: string) =>
    rows.length > 0 &&
    rows.every((row) => hasWholeWords(row.getPrimaryDisplayAttributeName().toLowerCase(), words.toLowerCase()));
  const words = ignored.map(({ from, to }) => query.slice(from, to).trim()).filter((text) => !isInNames(text));
  // The status of another deal in Galway is no answer to "what's the status of the service plan in Galway".
  const names = matchesOf(entities, BotEntity.VK_RECORD_NAME);
  const isOtherRecord = ignored.some((span) => names.some((name) => includes(span, name.beginOffset)));
  if (isField && isOtherRecord && words.length > 0) {
    const searchText = names.map(({ originalString }) => originalString).join(' ');
    return Object.assign(refuse(answer, [], forgetAnswer), { searchText });
  }
  const { [BotEntity.ORDER_ENTITY]: order = [], [STOPWORDS_ENTITY]: _, ...understood } = entities.fullEntityMatches;
  // The order of the records doesn't count.
  const others = ignored.filter((span) => !order.some(({ beginOffset }) => includes(span, beginOffset)));
  const isUnclear = isMostlyIgnored(query, others, Object.values(understood).flat().map(spanOf));
  // "Who's her boss" isn't answered by the only account of this person.
  const hasSearched = result.getRows() !== undefined;
  const isGuess = (hasSearched && rows.length !== 1) || result.parentRecordName !== undefined;
  // In "which deals slipped", only the type was understood. All deals are no answer.
  const isUsedName = ({ beginOffset }: FullMatch) => !ignored.some((span) => includes(span, beginOffset));
  const [type] = matchesOf(entities, BotEntity.VK_STANDARD_OBJECT_ENTITY);
  const isVerb = ({ from, to }: Span) =>
    type !== undefined &&
    from >= type.endOffset &&
    !otherTypes.some(({ beginOffset }) => includes({ from, to }, beginOffset)) &&
    verbPattern.test(query.slice(from, to).trim());
  // "Customers" is a type, even if it's also a condition.
  const isOwnType = ({ to }: Span) => to === type?.endOffset;
  const isUnfiltered =
    rows.length > 1 &&
    others.some(isVerb) &&
    !result.searchText &&
    !result.parentRecordName &&
    totals.length === 0 &&
    !parts.some((part) => part.isUsed && !isOwnType(part)) &&
    !names.some(isUsedName);
  const isOther =
    isUnclear || isUnfiltered || asksForOther(query, others) || words.some((each) => missingPattern.test(each));
  if (isGuess && words.length > 0 && isOther) return refuse(answer, words, forgetAnswer);
  if (rows.length > 0) words.push(...result.earlierConditions);
  if (words.length > 0) result.ignoredConditions = [...new Set(words)];
  // After "who's the finance manager at Youghal Mills", "call him" must not call the only other employee.
  const isPartOfName = (span: Span) => names.some((name) => span.from < name.endOffset && name.beginOffset < span.to);
  const isNamed = names.some((name) => isInNames(name.originalString));
  if (words.length > 0 && rows.length === 1 && !isNamed && ignored.some(isPartOfName))
    BotContextManager.getInstance().forgetRecord(result.resource);
  return result;
}
