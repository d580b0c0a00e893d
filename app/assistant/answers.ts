/*
 * Turns a message of the assistant into what the chat shows: texts, lines, cards and options.
 * describeAnswer goes through a chain of early returns, with errors first, then the class of the
 * user action, and finally outcomes and found records that come without a matching action. The
 * first match wins, so the order of the checks is part of the behavior. The labels of the record
 * type and its child are looked up once near the start and handed to the functions that word the
 * answer. Most of the wording itself is left to the imported modules.
 */
import { bot, services, util } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { getHelpMessage } from './helpTexts.ts';
import { type Answer, findActivityType, findLabels, type Labels, noLabels, textIn } from './messageTexts.ts';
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
import { describeRecords, retryPrompt, searchAllOption } from './recordsAnswer.ts';
import { quote } from './resultTexts.ts';
import { getTranslatedText } from './texts.ts';
import { describeUnknownWords } from './unknownWords.ts';

const { NO_ACTION_MESSAGE, COMMIT_RESPONSE, COMMIT_RESPONSE_NO_CHANGES } = bot.BotResponseTypes;
const Action = bot.BotUserActionType;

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
      // The message id exists only on this class, so the type has to be narrowed first. Without an
      // id, or with one that cancelTexts doesn't list, the general text for a canceled record is
      // used.
      const id = responseType instanceof bot.NoActionMessageResponseType ? responseType.messageId : undefined;
      const { one: OBJ_TYPE } = (await findLabels(resourceName, child)) ?? noLabels;
      return { text: getTranslatedText(cancelTexts[id ?? ''] ?? 'VK_CANCELLED', { OBJ_TYPE }) };
    }
    case COMMIT_RESPONSE_NO_CHANGES:
      return { text: getTranslatedText('VK_CANCEL_UPDATE') };
    case COMMIT_RESPONSE: {
      // The labels of the record are needed even if a child was saved, because the text names
      // both, as in "The note was added to the account."
      const [recordLabels = noLabels, itemLabels] = [
        await findLabels(resourceName),
        child && (await findLabels(resourceName, child)),
      ];
      // This response doesn't say which kind of change was saved, so it is worded like a newly
      // created record.
      const savedText = getCommitOutcomeMessage(Constants.CREATE_SAVE, recordLabels, itemLabels || undefined);
      // The pending text wins: as long as the server hasn't answered, "saved" alone would promise
      // too much.
      return { text: getPendingMessage(message.rows?.rows[0]) ?? savedText };
    }
    default:
      return undefined;
  }
}

/**
 * Loads the metadata once and returns a plain function, so that the caller can label any number of
 * fields without waiting again. With a child, labels come from the child's type only; an unknown
 * type, child or field gives undefined, never the label of the parent.
 */
async function labelReader(objectName = '', child?: string): Promise<(field: string) => string | undefined> {
  const type = (await services.MetadataProvider.getInstance()).findType(objectName);
  const owner = child ? type?.children.get(child) : type;
  return (field) => owner?.getAttribute(field)?.label;
}

/** Texts for remarks that don't depend on anything else. */
const remarkTexts: Readonly<Partial<Record<string, string>>> = {
  thanks: 'VK_WELCOME',
  already_invited: 'VK_INVITED',
  not_invited: 'VK_NOT_INVITED',
  convert_in_app: 'VK_CONVERT_IN_APP',
  not_saved: 'VK_NOT_SAVED',
  tip_stopped: 'VK_TIP_STOPPED',
  no_more_records: 'VK_NO_MORE',
  which_day: 'VK_WHICH_DAY',
};

/**
 * Undefined means that the code isn't known here, and lets describeMessage fall back on the text
 * in the payload.
 */
function describeRemark(action: bot.MessageUserAction): string | undefined {
  // The nested defaults cover a missing list as well as an empty one. Only the first of the
  // unknown words is used for the texts below.
  const { message = '', unknownWords: [words = ''] = [] } = action;
  if (message === 'not_understood') return describeUnknownWords(action);
  if (message === 'not_in_list') return getTranslatedText('VK_FILTER_EMPTY', { USER_QUERY: quote(words) });
  if (message === 'unclear_day') return getTranslatedText('VK_UNCLEAR_DAY', { DAY: quote(words) });
  if (message === 'unclear_time') return getTranslatedText('VK_UNCLEAR_TIME', { DAY: quote(words) });
  const text = remarkTexts[message];
  return text && getTranslatedText(text);
}

function describeMessage(
  action: bot.MessageUserAction,
  { payload, rows }: bot.BotMessage,
  ...labels: LabelsOfRecord
): Answer {
  // This and the next check come before the one for the type, so they apply to message actions of
  // any type.
  if (action.message === 'no_others')
    return { text: getTranslatedText('VK_NO_OTHERS', { OBJ_TYPE_PLURAL: (labels[0] ?? noLabels).many }) };
  if (action.message === 'next_request')
    return { text: getTranslatedText('VK_NEXT_REQUEST', { USER_QUERY: quote(textIn(payload)) }) };
  // Display messages end here, so their codes are never taken for outcomes of saving. An empty
  // payload text becomes undefined and counts as no text.
  if (action.type === Action.DISPLAY_MESSAGE) return { text: describeRemark(action) ?? (textIn(payload) || undefined) };
  const [recordLabels = noLabels, childLabels] = labels;
  // The record that already exists is shown as a card, so that the user can open it.
  if (action.message === 'already_exists')
    return { text: getTranslatedText('VK_EXISTS', { OBJ_TYPE: recordLabels.one }), cards: 'records' };
  // For other outcomes, the record isn't named, no card is shown, and no pending text is looked
  // up.
  const isSaved = [Constants.CREATE_SAVE, Constants.CREATE_ISSUED, Constants.EDIT_SAVE].some(
    (each) => each === action.message,
  );
  const [row] = rows?.rows ?? [];
  // Something saved within a record, such as a note, gets no card below, so these lines name the
  // record that it was added to.
  const lines = isSaved && childLabels ? describeRecord(row) : [];
  const pendingText = isSaved ? getPendingMessage(row) : undefined;
  return {
    text: pendingText ?? getCommitOutcomeMessage(action.message, recordLabels, childLabels),
    before: readOutcomeMessages(action),
    ...(lines.length > 0 && { lines }),
    ...(isSaved && !childLabels && { cards: 'records' }),
  };
}

/**
 * The labels are passed by position, so the record always comes first, even if its labels are
 * undefined.
 */
type LabelsOfRecord = readonly [record: Labels | undefined, child: Labels | undefined];

/** Returns the texts and cards for a message of the assistant. */
export async function describeAnswer(message: bot.BotMessage): Promise<Answer> {
  const { userAction: action, errorCode, resourceName, child } = message;
  // Has to precede the general check for errors: a question for help that has no specific answer
  // gets the general help and isn't marked as an error.
  if (errorCode === util.VKCoreErrorCode.BOT_UNKNOWN_HELP_CONTEXT) return { text: getTranslatedText('VK_HELP') };
  // A text sent along with the error is preferred to the general one for its code.
  if (errorCode) return { text: textIn(message.payload) || getFailureMessage(errorCode), isError: true };
  const recordLabels = await findLabels(resourceName);
  const itemLabels = child ? await findLabels(resourceName, child) : undefined;
  // Names what is being created: the note if a note is added to an account, otherwise the record
  // itself.
  const createdLabels = itemLabels ?? recordLabels ?? noLabels;

  if (action instanceof bot.MessageUserAction) return describeMessage(action, message, recordLabels, itemLabels);
  if (action instanceof bot.HelpMessageUserAction) {
    return { text: getHelpMessage(action), lines: getTranslatedText('VK_HELP').split('\n') };
  }
  if (action instanceof bot.RequestedFieldUserAction) {
    const row = message.rows?.rows[0];
    // An amount is shown in the currency of its own record, which is in another field of the same
    // row. Without a row or a known field, the value is worded without currency.
    const { rawDisplayType, currencyField } = (await findDisplayField(action, row)) ?? {};
    const currency = currencyField && row?.get(currencyField);
    const text = getFieldValueMessage(action, await findLabels(action.resource), rawDisplayType, currency);
    // The user may have asked for "his number". The card shows whose number it is.
    return { text, ...(message.rows && { cards: 'records' }) };
  }
  if (action instanceof bot.DidYouMeanUserAction) return question.addSavedSearchOptions(message, action, recordLabels);
  if (action instanceof bot.PromptUserAction) {
    // An open question about the type comes first, because neither a retry nor a question for a
    // name makes sense before the type is known.
    if (action.types) return question.getTypePrompt(action.types, message.searchText);
    if (action.type === Action.PROMPT_REPEAT) return retryPrompt(message, recordLabels);
    if (!action.hasSuggestions) return question.getPromptMessage(message, recordLabels);
    // If the user asked for "the contacts of an account", the suggestions are accounts.
    const suggestedLabels = await findLabels(message.suggestionRows?.rows[0]?._getResourceName());
    // If the type of the suggestions can't be determined, the labels of the requested type are
    // used.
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
    // If there is a refusal, it comes first, followed by the name of the record that the question
    // is about.
    const before = [...(action.refusal ? [action.refusal] : []), ...describeRecord(message.rows?.rows[0])];
    return { ...question.getSaveAfterAllPrompt(message, createdLabels), before };
  }
  if (action instanceof bot.CreateFieldInputUserAction) {
    return { ...question.getFieldInputPrompt(message, action), ...(action.hasSuggestions && { cards: 'choice' }) };
  }
  if (action instanceof bot.CreateUserAction || action instanceof bot.EditUserAction) {
    // A request to attach a file needs its own prompt and must return before the text about the
    // form.
    const wantsFile = action instanceof bot.CreateUserAction && action.uploadAttachment;
    if (wantsFile) return question.getAttachmentPrompt(message);
    // Users should notice if it's the wrong record.
    const isExisting = action instanceof bot.EditUserAction || action.child !== undefined;
    // A record that is only being created has no name to check yet, so it gets no lines.
    const lines = isExisting ? describeRecord(message.rows?.rows[0]) : [];
    return { text: getTranslatedText('VK_FIELD_CONTINUE_IN_FORM'), ...(lines.length > 0 && { lines }) };
  }
  // Extends the usual answer for records. The hint and the option are added at the end, so the
  // lines and options that are already there keep their places.
  if (action instanceof bot.SearchAllResultsUserAction) {
    const description = await describeRecords(message);
    const hint = getTranslatedText('VK_SEARCH_ALL_RESULTS');
    return {
      ...description,
      lines: [...(description.lines ?? []), hint],
      options: [...(description.options ?? []), searchAllOption(message)],
    };
  }
  // describeOutcome returns undefined for everything that isn't a plain outcome, and then the
  // message is treated as a list of records.
  return (await describeOutcome(message)) ?? describeRecords(message);
}
