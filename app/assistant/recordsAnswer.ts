/*
 * Puts together the answer to a request for records: a text, further lines, buttons and the kind
 * of cards to show. The cases are tried in a fixed order, and the first that fits returns: the
 * sales briefing, an action on the phone, a keyword search without results, and finally the
 * general answer. For the latter, the headline is found before the conditions, since these are
 * worded according to whether a date has been mentioned already. The prompt after a failed search
 * describes its conditions in the same way.
 */
import { bot } from 'vkcore';
import type { BotOption } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { itemsOf } from '../templates/record.ts';
import { Constants } from '../vocabulary/index.ts';
import { distinguishAlike } from './alikeRecords.ts';
import { findTarget } from './deviceTarget.ts';
import {
  closePeriodLOVMessage,
  conditionsMessage,
  currentNextAptMessages,
  dynamicParamMessage,
  isOpenCondition,
  mixesCurrencies,
  pipelineMessage,
} from './headlines.ts';
import {
  type Answer,
  findLabels,
  type Labels,
  type MessageTexts,
  nextLabels,
  noLabels,
  openLabels,
} from './messageTexts.ts';
import { countOf, getResultsMessage, quote } from './resultTexts.ts';
import { getTranslatedText } from './texts.ts';

const { NEXT_PAGE, PREV_PAGE } = bot.BotResponseTypes;

/** Returns the number of displayed records, or of child items if the message is about these. */
function countShown({ rows, suggestionRows, child }: bot.BotMessage): number {
  const shown = suggestionRows ?? rows;
  // With a child, the first row is the parent: one row with three items counts as 3, not as 1.
  return child ? itemsOf(shown?.rows[0]?.currentValues, child).length : countOf(shown);
}

function pagingOptions(message: bot.BotMessage): readonly BotOption[] {
  const { rows, paginationKey, resourceName, userAction } = message;
  // Without a pagination key, another page can't be requested, so there are no buttons even if
  // there are more records.
  if (!rows || !paginationKey) return [];
  const { offset, hasMore } = rows;
  const userRelevantSearch = userAction instanceof bot.PickOneUserAction && userAction.userRelevantSearch === true;
  // Both buttons carry the offset of the page that is shown now. Only the type tells in which
  // direction to go.
  const pageOption = (key: string, type: string): BotOption => ({
    label: getTranslatedText(key),
    payload: { type, resourceName, offset, pageKey: paginationKey, userRelevantSearch },
  });
  // The first page has offset 0 and so no button for the previous one. A page in the middle gets
  // both buttons, the next page first.
  return [
    ...(hasMore ? [pageOption('VK_NEXT_PAGE', NEXT_PAGE)] : []),
    ...(offset > 0 ? [pageOption('VK_PREV_PAGE', PREV_PAGE)] : []),
  ];
}

export const searchAllOption = ({ searchText = '' }: bot.BotMessage): BotOption => ({
  label: getTranslatedText('VK_ACTION_SEARCH_ALL'),
  payload: { type: 'searchAllResults', confirmResponse: true, payload: { query: searchText } },
});

const isNext = ({ id }: bot.DynamicParamsResponseType): boolean => id === 'nextAppointment';

const isInPeriod = (params: NonNullable<bot.DynamicParamsResponseType['dynamicParams']>): boolean =>
  params.some(({ id }) => id === 'ActivityStartDate');

/**
 * Describes what the user searched for, such as the next appointments. Undefined if only the number of records matters.
 */
async function findHeadline(message: bot.BotMessage, count: number): Promise<string | undefined> {
  const { responseType, resourceName = '', rows } = message;
  if (responseType instanceof bot.PredefinedQueryResponseType) {
    const isPipeline = responseType.predefinedQuery === bot.BotQueryTypes.PIPELINE;
    // Among the predefined queries, only the pipeline has a headline of its own. For the others,
    // the general summary stays.
    return isPipeline ? pipelineMessage(count) : undefined;
  }
  if (!(responseType instanceof bot.DynamicParamsResponseType)) return undefined;
  const { dynamicParams = [], id } = responseType;
  // The next visit in March isn't "your next appointment", and the last one today isn't the only one.
  if (/^(?:next|last)Appointment$/.test(id ?? '') && isInPeriod(dynamicParams)) return undefined;
  // The first function that returns a text wins. The last one is called only if the other two have
  // nothing to say.
  return (
    currentNextAptMessages(rows?.rows ?? [], id) ??
    dynamicParamMessage(resourceName, dynamicParams, count, id) ??
    (await closePeriodLOVMessage(resourceName, dynamicParams, count))
  );
}

/**
 * Other types of response yield an empty list, so callers can filter the result without a check.
 */
const findParams = (responseType: bot.BotResponseType | undefined) =>
  responseType instanceof bot.DynamicParamsResponseType ||
  responseType instanceof bot.SavedSearchResponseType ||
  responseType instanceof bot.PredefinedQueryResponseType
    ? (responseType.dynamicParams ?? [])
    : [];

/** Describes the conditions by which records were found. */
async function describeConditions(
  { responseType, resourceName = '', searchText, isFilter, ...message }: bot.BotMessage,
  mentionsDate: boolean,
): Promise<readonly string[]> {
  // A list must mention the search words, or it would look like a list of all records.
  const { userAction, rows, parentRecordName } = message;
  // When the user has to pick one after a filter or an invalid entry, the search words aren't
  // repeated here.
  const mentionsWords = userAction instanceof bot.PickOneUserAction && (isFilter || userAction.invalid);
  // A search by parameters counts as a list even if it found one record or none.
  const isList = countOf(rows) > 1 || responseType instanceof bot.DynamicParamsResponseType;
  // Two records found by a plain search for "dairy" need the words, a single one doesn't. Below a
  // named parent record, only a filter brings them in.
  const needsWords = (isList || isFilter) && !mentionsWords && (!parentRecordName || isFilter);
  // An answer that names the customer doesn't have to say that there is one.
  const params = findParams(responseType).filter(({ operator }) => operator !== 'notnull' || !parentRecordName);
  const applied = await conditionsMessage(resourceName, params, mentionsDate, needsWords ? searchText : undefined);
  const note = mixesCurrencies(params, rows?.rows ?? []) ? [getTranslatedText('VK_OWN_CURRENCIES')] : [];
  // The note on currencies only goes with a description of the conditions. Without one, both are
  // left out.
  return applied ? [applied, ...note] : [];
}

/** Describes the records that were found, or a call or message to one of them. */
export async function describeRecords(message: bot.BotMessage): Promise<Answer> {
  const { responseType, predefinedQueries, resourceName, child, userAction, rows } = message;
  if (predefinedQueries && responseType instanceof bot.PredefinedQueryResponseType) {
    const isBriefing = responseType.predefinedQuery === bot.BotQueryTypes.SALES_BRIEFING;
    // This answer needs no labels or counts, so it returns before any are looked up.
    if (isBriefing) return { text: getTranslatedText('VK_BRIEFING'), cards: 'home' };
  }
  const params = responseType instanceof bot.DynamicParamsResponseType ? responseType.dynamicParams : undefined;
  // Tries the child's labels, then those of the record type, then neutral ones, so that the texts
  // below can rely on having labels.
  const typeLabels = (await findLabels(resourceName, child)) ?? (await findLabels(resourceName)) ?? noLabels;
  const isNextOne = responseType instanceof bot.DynamicParamsResponseType && isNext(responseType);
  // The next appointment takes precedence: if its parameters also contain an open condition, the
  // labels for open records aren't used.
  const labels = isNextOne
    ? nextLabels(typeLabels, isInPeriod(params ?? []))
    : params?.some(isOpenCondition)
      ? openLabels(typeLabels)
      : typeLabels;
  const count = countShown(message);
  const isChoice = userAction?.type === bot.BotUserActionType.PICK_ONE;
  // While the user still has to pick a record, the answer must present the choice, not announce a
  // call or message.
  const deviceText = isChoice ? undefined : describeDeviceAction(message);
  if (deviceText) {
    // The line below the text quotes what will be sent: the body, or the subject if there is no
    // body.
    const messageText = message.deviceAction?.text ?? message.deviceAction?.subject;
    return { text: deviceText, ...(messageText && { lines: [`“${messageText}”`] }), ...(rows && { cards: 'records' }) };
  }
  const isPage = responseType?.type === NEXT_PAGE || responseType?.type === PREV_PAGE;
  const [offset, COUNT] = [rows?.offset ?? 0, rows?.rows.length ?? 0];
  const types = { OBJ_TYPE: labels.one, OBJ_TYPE_PLURAL: labels.many };
  // The offset counts from 0, the displayed range from 1: offset 20 with 10 rows gives 21 to 30.
  const pageParameters = { COUNT, ...types, FROM: offset + 1, TO: offset + COUNT };
  // Only a keyword search for the records themselves is prompted for a retry. An empty child
  // collection or an empty result below a parent record gets the general answer.
  const isFailedSearch =
    count === 0 && !child && responseType instanceof bot.KeywordSearchResponseType && !message.parentRecordName;
  if (isFailedSearch) return retryPrompt(message, labels);
  const headline = isChoice || child || message.parentRecordName ? undefined : await findHeadline(message, count);
  // The card shows when the next appointment is, but not after which other one it was searched.
  const isAfterOther = params?.some(({ id, operator }) => id === 'ActivityStartDate' && operator === 'gt');
  const hasDate = count > 0 && isNextOne && !isAfterOther;
  // Must come after the headline, which decides whether the date counts as mentioned.
  const conditions = await describeConditions(message, headline !== undefined || hasDate);
  const { omittedWords: [...omitted] = [] } = message;
  const omissions =
    omitted.length > 0
      ? [getTranslatedText('VK_OMITTED', { CONDITIONS: omitted.map((words) => `“${words}”`).join(', ') })]
      : [];
  const lines = [
    ...conditions,
    ...omissions,
    ...(isChoice && resourceName === 'contacts' ? distinguishAlike(rows?.rows ?? []) : []),
  ];
  // On a further page, the text gives the range of the records instead of announcing the results
  // again.
  const summary = isPage
    ? { text: getTranslatedText('VK_PAGE', pageParameters) }
    : getResultsMessage(message, count, labels);
  const isRelevant = userAction instanceof bot.PickOneUserAction && userAction.userRelevantSearch === true;
  // The order of the spreads matters. A headline replaces the summary's text but keeps its other
  // properties, and new lines are added after the summary's own. Without new lines, those of the
  // summary stay as they are.
  return {
    ...summary,
    ...(headline && { text: headline }),
    ...(lines.length > 0 && { lines: [...(summary.lines ?? []), ...lines] }),
    options: [...pagingOptions(message), ...(isRelevant ? [searchAllOption(message)] : [])],
    cards: isChoice ? 'choice' : 'records',
  };
}

const deviceTexts: Readonly<Partial<Record<string, string>>> = {
  [Constants.BOT_ACTION_CALL]: 'VK_DEVICE_CALL',
  [Constants.BOT_ACTION_EMAIL]: 'VK_DEVICE_EMAIL',
  [Constants.BOT_ACTION_SMS]: 'VK_DEVICE_SMS',
};

/** Describes what the phone does, such as a call. Undefined if the answer requests no such action. */
function describeDeviceAction({ deviceAction, rows }: bot.BotMessage): string | undefined {
  // A scan needs neither a record nor an address, so it is handled before these are looked for.
  if (deviceAction?.action === Constants.BOT_ACTION_SCAN) return getTranslatedText('VK_DEVICE_SCAN');
  const text = deviceTexts[deviceAction?.action ?? ''];
  // An address in the request itself takes precedence over the record, and is then shown in place
  // of a name.
  if (text && deviceAction?.address) return getTranslatedText(text, { NAME: deviceAction.address });
  const row = rows?.rows[0];
  if (!text || !deviceAction || !row) return undefined;
  const { address, isRefused } = findTarget(row, deviceAction);
  // A refusal is stated even if there is an address. With neither, the text says that the action
  // failed. runDeviceAction does nothing without an address and relies on this text to explain
  // why.
  return address || isRefused
    ? getTranslatedText(isRefused ? 'VK_DEVICE_REFUSED' : text, { NAME: row.getPrimaryDisplayAttributeName() })
    : getTranslatedText('TBQ_ERROR_DEVICE_ACTION', { ACTION: deviceAction.action });
}

/** Says that nothing was found, and by which conditions. */
export async function retryPrompt(message: bot.BotMessage, labels: Labels | undefined): Promise<MessageTexts> {
  const { searchText } = message;
  // Without search words there is nothing to quote, so the user is asked for details instead.
  if (!searchText) return { text: getTranslatedText('VK_NEED_SALESOBJ_DETAILS') };
  const parameters = { OBJ_TYPE: (labels ?? noLabels).many, USER_QUERY: quote(searchText) };
  // No headline precedes these lines, so no date has been mentioned yet.
  const lines = await describeConditions(message, false);
  return { text: getTranslatedText('VK_RETRY_PROMPT', parameters), ...(lines.length > 0 && { lines }) };
}
