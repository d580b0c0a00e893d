import { bot, services, util } from 'vkcore';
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
import { getHelpMessage } from './helpTexts.ts';
import { findActivityType, findLabels, type Labels, type MessageTexts, openLabels, textIn } from './messageTexts.ts';
import {
  findDisplayField,
  getCommitOutcomeMessage,
  getFailureMessage,
  getFieldValueMessage,
  getPendingMessage,
  readOutcomeMessages,
} from './outcomeTexts.ts';
import * as question from './questionTexts.ts';
import { describeRecord } from './recordName.ts';
import { countOf, getResultsMessage, quote } from './resultTexts.ts';
import { getTranslatedText } from './texts.ts';
import { describeUnknownWords } from './unknownWords.ts';

/** "choice": a tap on a card answers the assistant. "home": one card for all records, as on the home page. */
export type CardUse = 'choice' | 'records' | 'home';

/** Texts and cards for a message of the assistant. */
export interface Answer extends MessageTexts {
  readonly isError?: true;
  readonly cards?: CardUse;
  /** Texts for separate bubbles before this one. */
  readonly before?: readonly string[];
}

const { NO_ACTION_MESSAGE, COMMIT_RESPONSE, COMMIT_RESPONSE_NO_CHANGES, NEXT_PAGE, PREV_PAGE } = bot.BotResponseTypes;
const Action = bot.BotUserActionType;

const noLabels: Labels = { one: 'record', many: 'records' };

/** Returns the number of displayed records, or of child items if the message is about these. */
function countShown({ rows, suggestionRows, child }: bot.BotMessage): number {
  const shown = suggestionRows ?? rows;
  return child ? itemsOf(shown?.rows[0]?.currentValues, child).length : countOf(shown);
}

function pagingOptions(message: bot.BotMessage): readonly BotOption[] {
  const { rows, paginationKey, resourceName, userAction } = message;
  if (!rows || !paginationKey) return [];
  const { offset, hasMore } = rows;
  const userRelevantSearch = userAction instanceof bot.PickOneUserAction && userAction.userRelevantSearch === true;
  const pageOption = (key: string, type: string): BotOption => ({
    label: getTranslatedText(key),
    payload: { type, resourceName, offset, pageKey: paginationKey, userRelevantSearch },
  });
  return [
    ...(hasMore ? [pageOption('VK_NEXT_PAGE', NEXT_PAGE)] : []),
    ...(offset > 0 ? [pageOption('VK_PREV_PAGE', PREV_PAGE)] : []),
  ];
}

const searchAllOption = ({ searchText = '' }: bot.BotMessage): BotOption => ({
  label: getTranslatedText('VK_ACTION_SEARCH_ALL'),
  payload: { type: 'searchAllResults', confirmResponse: true, payload: { query: searchText } },
});

const isNext = ({ id }: bot.DynamicParamsResponseType): boolean => id === 'nextAppointment';

/**
 * Describes what the user searched for, such as the next appointments. Undefined if only the number of records matters.
 */
async function findHeadline(message: bot.BotMessage, count: number): Promise<string | undefined> {
  const { responseType, resourceName = '', rows } = message;
  if (responseType instanceof bot.PredefinedQueryResponseType) {
    const isPipeline = responseType.predefinedQuery === bot.BotQueryTypes.PIPELINE;
    return isPipeline ? pipelineMessage(count) : undefined;
  }
  if (!(responseType instanceof bot.DynamicParamsResponseType)) return undefined;
  const { dynamicParams = [], id } = responseType;
  // The next visit in March isn't "your next appointment", and the last one today isn't the only one.
  if (/^(?:next|last)Appointment$/.test(id ?? '') && dynamicParams.some(({ id }) => id === 'ActivityStartDate'))
    return undefined;
  return (
    currentNextAptMessages(rows?.rows ?? [], id) ??
    dynamicParamMessage(resourceName, dynamicParams, count, id) ??
    (await closePeriodLOVMessage(resourceName, dynamicParams, count))
  );
}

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
  const mentionsWords = userAction instanceof bot.PickOneUserAction && (isFilter || userAction.invalid);
  const isList = countOf(rows) > 1 || responseType instanceof bot.DynamicParamsResponseType;
  const needsWords = (isList || isFilter) && !mentionsWords && (!parentRecordName || isFilter);
  // An answer that names the customer doesn't have to say that there is one.
  const params = findParams(responseType).filter(({ operator }) => operator !== 'notnull' || !parentRecordName);
  const applied = await conditionsMessage(resourceName, params, mentionsDate, needsWords ? searchText : undefined);
  const note = mixesCurrencies(params, rows?.rows ?? []) ? [getTranslatedText('VK_OWN_CURRENCIES')] : [];
  return applied ? [applied, ...note] : [];
}

async function describeRecords(message: bot.BotMessage): Promise<Answer> {
  const { responseType, predefinedQueries, resourceName, child, userAction, rows } = message;
  if (predefinedQueries && responseType instanceof bot.PredefinedQueryResponseType) {
    const isBriefing = responseType.predefinedQuery === bot.BotQueryTypes.SALES_BRIEFING;
    if (isBriefing) return { text: getTranslatedText('VK_BRIEFING'), cards: 'home' };
  }
  const params = responseType instanceof bot.DynamicParamsResponseType ? responseType.dynamicParams : undefined;
  const typeLabels = (await findLabels(resourceName, child)) ?? (await findLabels(resourceName)) ?? noLabels;
  const labels = params?.some(isOpenCondition) ? openLabels(typeLabels) : typeLabels;
  const count = countShown(message);
  const isChoice = userAction?.type === Action.PICK_ONE;
  const deviceText = isChoice ? undefined : describeDeviceAction(message);
  if (deviceText) {
    const messageText = message.deviceAction?.text ?? message.deviceAction?.subject;
    return { text: deviceText, ...(messageText && { lines: [`“${messageText}”`] }), ...(rows && { cards: 'records' }) };
  }
  const isPage = responseType?.type === NEXT_PAGE || responseType?.type === PREV_PAGE;
  const [offset, COUNT] = [rows?.offset ?? 0, rows?.rows.length ?? 0];
  const types = { OBJ_TYPE: labels.one, OBJ_TYPE_PLURAL: labels.many };
  const pageParameters = { COUNT, ...types, FROM: offset + 1, TO: offset + COUNT };
  const isFailedSearch =
    count === 0 && !child && responseType instanceof bot.KeywordSearchResponseType && !message.parentRecordName;
  if (isFailedSearch) return retryPrompt(message, labels);
  const headline = isChoice || child || message.parentRecordName ? undefined : await findHeadline(message, count);
  // The card shows when the next appointment is.
  const hasDate = count > 0 && responseType instanceof bot.DynamicParamsResponseType && isNext(responseType);
  const conditions = await describeConditions(message, headline !== undefined || hasDate);
  const lines = [...conditions, ...(isChoice && resourceName === 'contacts' ? distinguishAlike(rows?.rows ?? []) : [])];
  const summary = isPage
    ? { text: getTranslatedText('VK_PAGE', pageParameters) }
    : getResultsMessage(message, count, labels);
  const isRelevant = userAction instanceof bot.PickOneUserAction && userAction.userRelevantSearch === true;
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
  if (deviceAction?.action === Constants.BOT_ACTION_SCAN) return getTranslatedText('VK_DEVICE_SCAN');
  const text = deviceTexts[deviceAction?.action ?? ''];
  if (text && deviceAction?.address) return getTranslatedText(text, { NAME: deviceAction.address });
  const row = rows?.rows[0];
  if (!text || !deviceAction || !row) return undefined;
  const { address, isRefused } = findTarget(row, deviceAction);
  return address || isRefused
    ? getTranslatedText(isRefused ? 'VK_DEVICE_REFUSED' : text, { NAME: row.getPrimaryDisplayAttributeName() })
    : getTranslatedText('TBQ_ERROR_DEVICE_ACTION', { ACTION: deviceAction.action });
}

/** Texts after the user has canceled something else than an unsaved record. */
const cancelTexts: Readonly<Partial<Record<string, string>>> = {
  START_AGAIN: 'VK_LEFT',
  CONTINUE_TRANSACTION: 'VK_RESUMED',
};

/** Describes an outcome that needs no answer and shows no record. Undefined for other messages. */
async function describeOutcome(message: bot.BotMessage): Promise<Answer | undefined> {
  const { responseType, resourceName, child } = message;
  switch (responseType?.type) {
    case NO_ACTION_MESSAGE: {
      const id = responseType instanceof bot.NoActionMessageResponseType ? responseType.messageId : undefined;
      const { one: OBJ_TYPE } = (await findLabels(resourceName, child)) ?? noLabels;
      return { text: getTranslatedText(cancelTexts[id ?? ''] ?? 'VK_CANCELLED', { OBJ_TYPE }) };
    }
    case COMMIT_RESPONSE_NO_CHANGES:
      return { text: getTranslatedText('VK_CANCEL_UPDATE') };
    case COMMIT_RESPONSE: {
      const [recordLabels = noLabels, itemLabels] = [
        await findLabels(resourceName),
        child && (await findLabels(resourceName, child)),
      ];
      const savedText = getCommitOutcomeMessage(Constants.CREATE_SAVE, recordLabels, itemLabels || undefined);
      return { text: getPendingMessage(message.rows?.rows[0]) ?? savedText };
    }
    default:
      return undefined;
  }
}

async function labelReader(objectName = '', child?: string): Promise<(field: string) => string | undefined> {
  const type = (await services.MetadataProvider.getInstance()).findType(objectName);
  const owner = child ? type?.children.get(child) : type;
  return (field) => owner?.getAttribute(field)?.label;
}

async function retryPrompt(message: bot.BotMessage, labels: Labels | undefined): Promise<MessageTexts> {
  const { searchText } = message;
  if (!searchText) return { text: getTranslatedText('VK_NEED_SALESOBJ_DETAILS') };
  const parameters = { OBJ_TYPE: (labels ?? noLabels).many, USER_QUERY: quote(searchText) };
  const lines = await describeConditions(message, false);
  return { text: getTranslatedText('VK_RETRY_PROMPT', parameters), ...(lines.length > 0 && { lines }) };
}

function describeMessage(
  action: bot.MessageUserAction,
  { payload, rows }: bot.BotMessage,
  ...labels: LabelsOfRecord
): Answer {
  if (action.type === Action.DISPLAY_MESSAGE) {
    if (action.message === 'thanks') return { text: getTranslatedText('VK_WELCOME') };
    if (action.message === 'already_invited') return { text: getTranslatedText('VK_INVITED') };
    if (action.message === 'not_saved') return { text: getTranslatedText('VK_NOT_SAVED') };
    if (action.message === 'tip_stopped') return { text: getTranslatedText('VK_TIP_STOPPED') };
    if (action.message === 'not_in_list') {
      return { text: getTranslatedText('VK_FILTER_EMPTY', { USER_QUERY: quote(action.unknownWords?.[0] ?? '') }) };
    }
    if (action.message === 'unclear_day')
      return { text: getTranslatedText('VK_UNCLEAR_DAY', { DAY: quote(action.unknownWords?.[0] ?? '') }) };
    if (action.message === 'not_understood') return { text: describeUnknownWords(action) };
    if (action.message === 'no_more_records') return { text: getTranslatedText('VK_NO_MORE') };
    return { text: textIn(payload) || undefined };
  }
  const [recordLabels = noLabels, childLabels] = labels;
  if (action.message === 'already_exists')
    return { text: getTranslatedText('VK_EXISTS', { OBJ_TYPE: recordLabels.one }), cards: 'records' };
  const isSaved = [Constants.CREATE_SAVE, Constants.CREATE_ISSUED, Constants.EDIT_SAVE].some(
    (each) => each === action.message,
  );
  const [row] = rows?.rows ?? [];
  const lines = isSaved && childLabels ? describeRecord(row) : [];
  const pendingText = isSaved ? getPendingMessage(row) : undefined;
  return {
    text: pendingText ?? getCommitOutcomeMessage(action.message, recordLabels, childLabels),
    before: readOutcomeMessages(action),
    ...(lines.length > 0 && { lines }),
    ...(isSaved && !childLabels && { cards: 'records' }),
  };
}

type LabelsOfRecord = readonly [record: Labels | undefined, child: Labels | undefined];

/** Returns the texts and cards for a message of the assistant. */
export async function describeAnswer(message: bot.BotMessage): Promise<Answer> {
  const { userAction: action, errorCode, resourceName, child } = message;
  if (errorCode === util.VKCoreErrorCode.BOT_UNKNOWN_HELP_CONTEXT) return { text: getTranslatedText('VK_HELP') };
  if (errorCode) return { text: textIn(message.payload) || getFailureMessage(errorCode), isError: true };
  const recordLabels = await findLabels(resourceName);
  const itemLabels = child ? await findLabels(resourceName, child) : undefined;
  const createdLabels = itemLabels ?? recordLabels ?? noLabels;

  if (action instanceof bot.MessageUserAction) return describeMessage(action, message, recordLabels, itemLabels);
  if (action instanceof bot.HelpMessageUserAction) {
    return { text: getHelpMessage(action), lines: getTranslatedText('VK_HELP').split('\n') };
  }
  if (action instanceof bot.RequestedFieldUserAction) {
    const row = message.rows?.rows[0];
    const { rawDisplayType, currencyField } = (await findDisplayField(action, row)) ?? {};
    const currency = currencyField && row?.get(currencyField);
    const text = getFieldValueMessage(action, await findLabels(action.resource), rawDisplayType, currency);
    // The user may have asked for "his number". The card shows whose number it is.
    return { text, ...(message.rows && { cards: 'records' }) };
  }
  if (action instanceof bot.DidYouMeanUserAction) return question.addSavedSearchOptions(message, action, recordLabels);
  if (action instanceof bot.PromptUserAction) {
    if (action.types) return question.getTypePrompt(action.types, message.searchText);
    if (action.type === Action.PROMPT_REPEAT) return retryPrompt(message, recordLabels);
    if (!action.hasSuggestions) return question.getPromptMessage(message, recordLabels);
    // If the user asked for "the contacts of an account", the suggestions are accounts.
    const suggestedLabels = await findLabels(message.suggestionRows?.rows[0]?._getResourceName());
    return { ...question.getPromptMessage(message, suggestedLabels ?? recordLabels), cards: 'choice' };
  }
  if (action instanceof bot.ConfirmContextUserAction) {
    return question.getCreateChildContextPrompt(action, await findLabels(action.contextResource));
  }
  if (action instanceof bot.ConfirmFollowUpTypeUserAction)
    return question.getFollowUpTypePrompt(message, await findActivityType(message.rows?.rows[0]));
  if (action instanceof bot.ConfirmCancelUserAction) return question.getCancelCreatePrompt(action, createdLabels);
  if (action instanceof bot.ConfirmCommitCreateUserAction) {
    const labelOf = await labelReader(action.resource, action.child);
    return question.getCreateConfirmPrompt(message, action, createdLabels, labelOf);
  }
  if (action instanceof bot.ConfirmCommitCreateNoResponseUserAction) {
    const before = [...(action.refusal ? [action.refusal] : []), ...describeRecord(message.rows?.rows[0])];
    return { ...question.getSaveAfterAllPrompt(message, createdLabels), before };
  }
  if (action instanceof bot.CreateFieldInputUserAction) {
    return { ...question.getFieldInputPrompt(message, action), ...(action.hasSuggestions && { cards: 'choice' }) };
  }
  if (action instanceof bot.CreateUserAction || action instanceof bot.EditUserAction) {
    const wantsFile = action instanceof bot.CreateUserAction && action.uploadAttachment;
    if (wantsFile) return question.getAttachmentPrompt(message);
    // Users should notice if it's the wrong record.
    const isExisting = action instanceof bot.EditUserAction || action.child !== undefined;
    const lines = isExisting ? describeRecord(message.rows?.rows[0]) : [];
    return { text: getTranslatedText('VK_FIELD_CONTINUE_IN_FORM'), ...(lines.length > 0 && { lines }) };
  }
  if (action instanceof bot.SearchAllResultsUserAction) {
    const description = await describeRecords(message);
    const hint = getTranslatedText('VK_SEARCH_ALL_RESULTS');
    return {
      ...description,
      lines: [...(description.lines ?? []), hint],
      options: [...(description.options ?? []), searchAllOption(message)],
    };
  }
  return (await describeOutcome(message)) ?? describeRecords(message);
}
