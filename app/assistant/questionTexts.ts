/*
 * Builds the questions that the assistant asks when it needs a choice, a value or a confirmation
 * from the user. Each function turns a message or its user action into texts and, mostly, buttons,
 * and leaves both showing and answering to others. What a button means travels with it, as a
 * value, a type or a payload, so the answer doesn't depend on the translated label. Where labels
 * or a record are missing, the functions ask more general questions instead of failing.
 */
import { bot } from 'vkcore';
import type { BotOption } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { isYes } from '../shell/formatting/formattingService.ts';
import { getFormattedItemValue } from '../templates/values/formatValue.ts';
import { getUserProfileOption } from '../userAccess/userSettings.ts';
import { Constants } from '../vocabulary/index.ts';
import { findLabels, type Labels, type MessageTexts } from './messageTexts.ts';
import { describeRecord } from './recordName.ts';
import { quote } from './resultTexts.ts';
import { getTranslatedText } from './texts.ts';

/** Asks which type of record the user means, if several have the same name. */
export async function getTypePrompt(
  types: NonNullable<bot.PromptUserAction['types']>,
  spokenName?: string,
): Promise<MessageTexts> {
  // The button shows more than it answers: for the label "opportunity" and the name "Heat
  // recovery" it reads "Opportunity: Heat recovery", but its value is "opportunity". Without a
  // name, the filter also avoids a dangling colon. A type without labels uses its resource name
  // for both.
  const options = types.map(async ({ resource, name }): Promise<BotOption> => {
    const value = (await findLabels(resource))?.one ?? resource;
    return { label: [capitalize(value), name].filter(Boolean).join(': '), value, type: 'fieldValue' };
  });
  // The lookups run at the same time, but `Promise.all` keeps the buttons in the order of `types`.
  // "none" tells the text that no name was spoken.
  return {
    text: getTranslatedText('VK_WHICH_TYPE', { NAME: spokenName ? quote(spokenName) : 'none' }),
    options: await Promise.all(options),
  };
}

/**
 * Changes only the first character, so capitals later in a label survive.
 */
const capitalize = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/** Asks which record the user means, or what they want. */
export function getPromptMessage(message: bot.BotMessage, labels: Labels | undefined): MessageTexts {
  const { intent, child, userAction, searchText } = message;
  // Without labels the type of record is unknown, so the question can't name it. The order
  // matters: a failed search is reported first, even if the action also asks for a record in
  // context.
  if (!labels) {
    if (searchText) return { text: getTranslatedText('VK_NOTHING_FOUND', { USER_QUERY: quote(searchText) }) };
    if (userAction instanceof bot.PromptUserAction && userAction.getInContext) {
      return { text: getTranslatedText('VK_PROMPT_RECORD') };
    }
    // An update with a child adds an item to a record, so the user is asked what to create, as for
    // a new record.
    const isCreate = intent === 'CREATE' || (intent === 'UPDATE' && child);
    return { text: getTranslatedText(isCreate ? 'VK_PROMPT_CREATE' : 'VK_NEED_SALESOBJ_DETAILS') };
  }
  const type = { OBJ_TYPE: labels.one };
  // Has to come before the check for updates, since suggestions take precedence over the intent.
  // The prompt goes into `lines` and not `text`, which puts it in a separate bubble.
  if (userAction instanceof bot.PromptUserAction && userAction.hasSuggestions) {
    const key = intent === 'CREATE' ? 'VK_CREATE_SUGGEST_PARENT' : 'VK_SUGGESTION_PROMPT';
    return { lines: [getTranslatedText(key, type)] };
  }
  if (intent === 'UPDATE') return { text: getTranslatedText('VK_EDIT_TARGET_PROMPT', type) };
  const needsRelatedRecord = intent === 'GET_ANOTHER' || intent === 'CREATE';
  return { text: getTranslatedText(needsRelatedRecord ? 'VK_PROMPT_ANOTHER_RECORD' : 'VK_PROMPT', type) };
}

/** Asks which of several saved searches the user means. */
export function addSavedSearchOptions(
  { resourceName }: bot.BotMessage,
  action: bot.DidYouMeanUserAction,
  labels: Labels | undefined,
): MessageTexts {
  const { key, valueSet = [], isAllSavedSearchList, hasMore } = action;
  // For another key, `valueSet` isn't read as saved searches: the message then has no text and no
  // search buttons, but can still offer the two general buttons below.
  const isChoice = key === bot.BotUserActionType.SAVED_SEARCH;
  const searches = (isChoice ? valueSet : []).map(
    (savedSearchValue): BotOption => ({
      label: savedSearchValue.savedSearch.name,
      value: savedSearchValue.savedSearch.name,
      isSavedSearch: true,
      payload: { resourceName, type: bot.BotUserActionType.SAVED_SEARCH, savedSearchValue },
    }),
  );
  // The count covers the searches in this message only. If `hasMore` is set, there are others that
  // it leaves out.
  const text = isAllSavedSearchList
    ? getTranslatedText('VK_ALL_SAVED_SEARCH_LIST', { OBJ_TYPE: labels?.many ?? '' })
    : getTranslatedText('VK_SAVED_SEARCH_HEADER', { COUNT: valueSet.length });
  const standalone: BotOption = {
    label: getTranslatedText('VK_STANDALONE_SEARCH'),
    invertColor: true,
    payload: { resourceName, type: 'standaloneQuery' },
  };
  const allSearches: BotOption = {
    label: getTranslatedText('VK_SHOW_MY_SAVED_SEARCHES'),
    invertColor: true,
    payload: { type: 'showAllSavedSearches', payload: { resourceName, query: 'show all saved searches' } },
  };
  // The full list leaves out the standalone search, while the button for all searches depends on
  // `hasMore` alone.
  return {
    text: isChoice ? text : undefined,
    options: [...searches, ...(isAllSavedSearchList ? [] : [standalone]), ...(hasMore ? [allSearches] : [])],
  };
}

/** Asks if a new child item belongs to the record that the conversation is about. */
export function getCreateChildContextPrompt(
  action: bot.ConfirmContextUserAction,
  parent: Labels | undefined,
): MessageTexts {
  const { row, contextResource, key } = action;
  // Without a record there is nothing to confirm, so this asks for details and offers no buttons.
  if (!row) return { text: getTranslatedText('VK_NEED_SALESOBJ_DETAILS') };
  // Both answers carry the resource and key of the context, and differ only in their label and
  // `confirmResponse`.
  const answer = (label: string, confirmResponse: boolean): BotOption => ({
    label: getTranslatedText(label),
    payload: { type: 'confirmContext', confirmResponse, resourceName: contextResource, key },
  });
  return {
    text: getTranslatedText('VK_CREATE_CHILD_CONTEXT_PROMPT', {
      PARENT_NAME: row.getPrimaryDisplayAttributeName(),
      PARENT_TYPE: parent?.one ?? 'object',
    }),
    options: [answer('VK_RESPONSE_YES', true), answer('VK_RESPONSE_NO', false)],
  };
}

/** Asks for the type of the follow-up to an appointment. */
export function getFollowUpTypePrompt(message: bot.BotMessage, type: string): MessageTexts {
  const action = message.userAction;
  // Other actions count as a first attempt. From the first repetition on, the text below changes
  // from the prompt to the question about the type.
  const repeatCount = action instanceof bot.ConfirmFollowUpTypeUserAction ? action.repeatCount : 0;
  const appointment = message.rows?.rows[0];
  // Missing fields become empty texts here, because `String(undefined)` would put the word
  // "undefined" into the question.
  const parameters = {
    APPT_TITLE: String(appointment?.get('Subject') ?? ''),
    APPT_TYPE: type,
    APPT_DATE: String(getFormattedItemValue('datetime', appointment?.get('ActivityStartDate')) ?? ''),
  };
  // The chosen resource sits in the inner payload, and the outer one only says what kind of answer
  // it is.
  const option = (label: string, resource: string): BotOption => ({
    label: getTranslatedText(label),
    type: 'confirmFollowUpType',
    payload: { type: 'followUpOptions', payload: { resource } },
  });
  // Companies that wrap up their calls as interactions don't use call reports.
  const hasReports = !isYes(getUserProfileOption(Constants.ENABLE_INTERACTIONS_CALL_WRAPUPS));
  return {
    text: getTranslatedText(repeatCount > 0 ? 'VK_APPT_FOLLOWUP_TYPE' : 'VK_APPT_FOLLOWUP_PROMPT', parameters),
    options: [
      ...(hasReports ? [option('VK_APPT_FOLLOWUP_CALLREPORT', 'callReports')] : []),
      option('VK_APPT_FOLLOWUP_TASK', 'tasks'),
      option('VK_APPT_FOLLOWUP_APPT', 'appointments'),
    ],
  };
}

/** Asks if the user wants to discard a new record. */
export function getCancelCreatePrompt(action: bot.ConfirmCancelUserAction, labels: Labels): MessageTexts {
  // `confirmResponse` answers the question about discarding: true gives up the new record, and
  // false keeps it. The button's label names the action, while `userInputText` holds a plain yes
  // or no.
  const answer = (label: string, utterance: string, confirmResponse: boolean): BotOption => ({
    label: getTranslatedText(label),
    userInputText: getTranslatedText(utterance),
    payload: { type: 'confirmCancel', resourceName: action.resource, confirmResponse },
  });
  return {
    text: getTranslatedText('VK_CREATE_CONFIRM_ABANDON_PROMPT', { OBJ_TYPE: labels.one }),
    options: [
      answer('VK_ACTION_CREATE_CANCEL_YES', 'VK_RESPONSE_YES', true),
      answer('VK_ACTION_CREATE_CANCEL_NO', 'VK_RESPONSE_NO', false),
    ],
  };
}

function formatField({ value, type, isLov, lovMeaning }: bot.ConfirmedField): unknown {
  // Values from a list show their meaning, or the raw code if it has none. Booleans are the
  // exception and go through the formatter, even when they come from a list.
  if (isLov && type !== 'boolean') return lovMeaning ?? value;
  // Long texts are still plain text here. Only records store them in Base64.
  return type === 'attachment' ? value : getFormattedItemValue(type ?? '', value);
}

/** The chat draws this line as a separator. */
export const RULE = '-';

/**
 * The record and child are on the option itself and not in a payload. `type` tells which question
 * the form replaces, so callers have to pass the one that fits their prompt.
 */
const openForm = (message: bot.BotMessage, type: string): BotOption => ({
  label: getTranslatedText('VK_ACTION_OPEN_FORM'),
  type,
  resourceName: message.resourceName,
  rows: message.rows,
  child: message.child,
  confirmResponse: true,
});

/** Asks if the record should be saved with these values. `labelOf` returns the company's label for a field. */
export function getCreateConfirmPrompt(
  message: bot.BotMessage,
  action: bot.ConfirmCommitCreateUserAction,
  createdLabels: Labels,
  labelOf: (field: string) => string | undefined,
): MessageTexts {
  const { fields, parentRow, resource: resourceName, child, unlinkedNames = [], suggestedCustomer } = action;
  // Undefined if the message has no rows. The answers pass it on in their payload.
  const key = message.rows?.rows[0]?.getPrimaryKeyValue();
  // The wording for follow-ups needs the earlier appointment's subject, so a follow-up without a
  // parent row gets the general prompt.
  const prompt =
    message.followUp && parentRow
      ? getTranslatedText('VK_CREATE_FOLLOWUP_CONFIRM', {
          PRIOR_APPT_TYPE: createdLabels.one,
          APPT_SUBJECT: String(parentRow.get('Subject') ?? ''),
        })
      : getTranslatedText('VK_CREATE_CONFIRM_PROMPT');
  // The company's own label wins over the one from the action, and the field's name is the last
  // resort. Without `fields` this stays undefined, and the separators are left out too. An empty
  // array would still draw both.
  const fieldLines = fields?.map(
    (field) => `${labelOf(field.field) ?? field.label ?? field.field} : ${formatField(field)}`,
  );
  // Users should notice if a note gets to the wrong record.
  const owner = child ? describeRecord(message.rows?.rows[0]) : [];
  // Each name that couldn't be linked gets its own note. The suggested customer is only mentioned
  // if there are no such notes, so two unlinked names give two notes and no suggestion.
  const notes = unlinkedNames.map((name) => getTranslatedText('VK_CONFIRM_UNLINKED', { NAME: quote(name) }));
  if (suggestedCustomer && notes.length === 0)
    notes.push(getTranslatedText('VK_CONFIRM_SUGGESTED', { NAME: quote(suggestedCustomer) }));
  // The payload describes the answer to the assistant, while the fields spread in at the end give
  // "Save" what `openForm` also passes.
  const answer = (label: string, utterance: string, confirmResponse: boolean): BotOption => ({
    label: getTranslatedText(label),
    value: confirmResponse ? 'yes' : 'no',
    userInputText: getTranslatedText(utterance),
    invertColor: !confirmResponse,
    payload: { type: 'confirmCreate', resourceName, child, key, confirmResponse },
    // Offline, "Save" opens the form instead.
    ...(confirmResponse && { resourceName: message.resourceName, rows: message.rows, child, confirmResponse }),
  });
  // The spoken version keeps the order but skips the field lines and separators, so what is read
  // aloud stays short.
  return {
    lines: [
      prompt,
      ...owner,
      ...(fieldLines ? [RULE, ...fieldLines, RULE] : []),
      ...notes,
      getTranslatedText('VK_CONFIRM_CONTINUE_PROMPT'),
    ],
    spokenLines: [prompt, ...owner, ...notes, getTranslatedText('VK_CONFIRM_CONTINUE_PROMPT')],
    options: [
      answer('VK_ACTION_CREATE_CONFIRM_YES', 'VK_RESPONSE_YES', true),
      openForm(message, 'useCreateForms'),
      answer('VK_ACTION_CREATE_CONFIRM_NO', 'VK_RESPONSE_NO', false),
    ],
  };
}

/** Asks whether to try again after a failed save. Offers a form with the answers so far. */
export function getSaveAfterAllPrompt(message: bot.BotMessage, createdLabels: Labels): MessageTexts {
  const { resourceName, child } = message;
  const answer = (label: string, utterance: string, confirmResponse: boolean): BotOption => ({
    label: getTranslatedText(label),
    userInputText: getTranslatedText(utterance),
    payload: { type: 'confirmCreateAfterNoResponse', resourceName, child, confirmResponse },
  });
  // The form button has the same type as the payloads of the answers, and not `useCreateForms`,
  // because it also settles this question about the failed save.
  return {
    text: getTranslatedText('VK_SAVE_REFUSED', { OBJ_TYPE: createdLabels.one }),
    options: [
      answer('VK_ACTION_SAVE_AGAIN', 'VK_RESPONSE_YES', true),
      openForm(message, 'confirmCreateAfterNoResponse'),
      { ...answer('VK_ACTION_CREATE_CONFIRM_NO', 'VK_RESPONSE_NO', false), invertColor: true },
    ],
  };
}

/** If there are more choices, none are shown: saying the answer is easier than reading them all. */
const maxChoices = 6;

/**
 * Accepts whatever the action holds: anything but an array gives no meanings, and entries without
 * a text as their meaning are dropped.
 */
const meaningsIn = (list: unknown): readonly string[] =>
  (Array.isArray(list) ? list : []).flatMap((entry: unknown) => {
    // The check for an object has to come first, because `Reflect.get` throws for other values. It
    // leaves false, which the next line drops.
    const meaning: unknown = typeof entry === 'object' && entry !== null && Reflect.get(entry, 'Meaning');
    return typeof meaning === 'string' ? [meaning] : [];
  });

/** Asks for the value of a field in a new record. */
export function getFieldInputPrompt(message: bot.BotMessage, action: bot.CreateFieldInputUserAction): MessageTexts {
  const { label, field, dataType, repeatCount = 0, continueInForm, allowSkip, lovData } = action;
  // Comes first, because the form replaces the question: no choices or skip button are offered
  // then.
  if (continueInForm) {
    return { text: getTranslatedText('VK_FIELD_CONTINUE_IN_FORM'), options: [openForm(message, 'useCreateForms')] };
  }
  // Compares only the beginning, so "datetime" counts as "date". Other types, and a missing one,
  // ask for a text.
  const kind = ['date', 'number'].find((each) => dataType?.startsWith(each)) ?? 'text';
  const name = { FIELD_NAME: label ?? field ?? '', TYPE: kind };
  const meanings = meaningsIn(lovData);
  // Six meanings give six buttons, but seven give none, and the user has to say or type the value.
  // The skip button doesn't count towards the limit and stays either way.
  const choices = meanings.length <= maxChoices ? meanings : [];
  return {
    text: getTranslatedText(repeatCount > 0 ? 'VK_FIELD_INPUT_AGAIN' : 'VK_FIELD_INPUT', name),
    options: [
      ...choices.map((choice) => ({ label: choice, type: 'fieldValue' })),
      ...(allowSkip ? [{ label: getTranslatedText('VK_ACTION_SKIP'), type: 'skip', invertColor: true }] : []),
    ],
  };
}

/** Asks for the file to attach to a record. */
export const getAttachmentPrompt = (message: bot.BotMessage): MessageTexts => ({
  text: getTranslatedText('VK_UPLOAD_ATTACHMENT'),
  options: [openForm(message, 'useCreateForms')],
});
