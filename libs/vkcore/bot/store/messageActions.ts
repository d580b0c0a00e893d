import { deleteBotMessage } from '../../actions/chatHistory.ts';
import { toError } from '../../errors/toError.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { orElse } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { ActionTypes } from '../../state/actionTypes.ts';
import type { FunctionAction } from '../../state/store.ts';
import { UsageAction } from '../../usage/usageAction.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { findSelection } from '../context/findSelection.ts';
import { Mentions } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { followSavedRecords } from '../context/savedRecords.ts';
import type { BotConversation } from '../contract/botConversation.ts';
import type { BotDeviceAction } from '../contract/botDeviceAction.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import {
  CreateFieldInputUserAction,
  MessageUserAction,
  PickOneUserAction,
  PromptUserAction,
} from '../contract/userActions.ts';
import { BotUserActionType } from '../contract/vocabulary.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { BotCreateConversationHandler } from '../conversation/create/createHandler.ts';
import {
  forgetSuspendedRecords,
  reopenQuestion,
  repeatRecordQuestion,
  resumeRecord,
} from '../conversation/create/suspendedRecords.ts';
import { setEnableCreateConversation, setEnableUserRelevantSearch } from '../language/switches.ts';
import { BotPostbackActionHandler, type BotPostbackPayload, canAnswer } from '../postback/postbackHandler.ts';
import { process } from '../request/process.ts';
import { onlyRow } from '../request/rows.ts';
import { logBotUsage } from '../request/usage.ts';
import { BotMessage } from './botMessage.ts';
import { BotProvider } from './botProvider.ts';

type Thunk = FunctionAction<Promise<void>>;

const log = () => VKCoreLogger.getLogger();

const CHOOSE_ONE =
  "Choose one to work with, or filter the list using different values, or say, 'restart', and give me a new request";

export const addBotMessageLoading = (isLoading: boolean) =>
  ({ type: ActionTypes.BOT_MESSAGE_LOADING, isLoading }) as const;
export const addBotMessageSuccess = (data: BotMessage) => ({ type: ActionTypes.BOT_MESSAGE_SUCCESS, data }) as const;
export const addBotMessageError = (error: string) => ({ type: ActionTypes.BOT_MESSAGE_ERROR, error }) as const;
export const setBotInitialized = (isInitialized: boolean) =>
  ({ type: ActionTypes.BOT_INITIALIZED, isInitialized }) as const;
/** Reports that the client is connecting, which can take a while. */
export const setBotIsInitializedLoading = () =>
  ({ type: ActionTypes.BOT_INITIALIZED, isInitialized: undefined }) as const;
export const setWaitingForResponse = (waitingForResponse: boolean) =>
  ({ type: ActionTypes.BOT_WAITING_FOR_RESPONSE, waitingForResponse }) as const;

/**
 * Stores the message before showing it, so that a restart can't lose a visible message. If the device is full, the
 * message is shown anyway.
 */
const showMessage =
  (message: BotMessage): Thunk =>
  async (dispatch) => {
    await BotProvider.getInstance().saveChatHistory(message.id, message, message.isBot);
    dispatch(addBotMessageSuccess(message));
  };

function toMessage(result: BotQueryResult, resource: string | undefined): BotMessage {
  const suggestionRows = [...result.suggestionRows.values()][0];
  const { resource: _, rows: __, suggestionRows: ___, ...properties } = result;
  return Object.assign(new BotMessage(), {
    ...pickMessageProperties(properties),
    isBot: true,
    rows: resource === undefined ? undefined : result.getRowsForResource(resource),
    suggestionRows,
    resourceName: resource ?? result.resource,
  });
}

const pickMessageProperties = (properties: Partial<BotQueryResult>) => {
  const { userAction, responseType, deviceAction, searchText, paginationKey, isSingularResource, child } = properties;
  const { parentResource, parentRecordName, intent, isFilter, omittedWords, followUp, showTip, predefinedQueries } =
    properties;
  return {
    userAction,
    responseType,
    deviceAction,
    searchText,
    paginationKey,
    isSingularResource,
    child,
    parentResource,
    parentRecordName,
    intent,
    isFilter,
    omittedWords,
    followUp,
    showTip,
    predefinedQueries,
  };
};

function createNotice(message: string, text?: string): BotMessage {
  const userAction = new MessageUserAction(BotUserActionType.DISPLAY_MESSAGE);
  userAction.message = message;
  return Object.assign(new BotMessage(), { isBot: true, userAction, ...(text && { payload: { text } }) });
}

/** Returns a message to show below an answer, which says what the user can do with it. */
function findNotice(result: BotQueryResult): BotMessage | undefined {
  const { userAction } = result;
  const count = result.getRows()?.rows.length ?? 0;
  const suggestions = result.getSuggestionRows()?.rows.length ?? 0;
  const isQuestion =
    userAction instanceof PickOneUserAction ||
    userAction instanceof PromptUserAction ||
    userAction instanceof CreateFieldInputUserAction;
  if (isQuestion && userAction.hasSuggestions && count + suggestions > 0) return createNotice('suggestions');
  if (userAction instanceof PickOneUserAction && userAction.invalid) return undefined;
  const isList = (BotMultiRowContextHandler.getInstance().getContext()?.response.getRows()?.rows.length ?? 0) > 0;
  const isChoosable = BotConversationHandler.getInstance().isInConversation() || isList;
  return count > 1 && isChoosable ? createNotice('choose_one', CHOOSE_ONE) : undefined;
}

/** Shows one message for each object type, in the order in which they were found. */
const showResult =
  (result: BotQueryResult): Thunk =>
  async (dispatch) => {
    const resources = result.rows.size > 0 ? [...result.rows.keys()] : [undefined];
    for (const resource of resources) await dispatch(showMessage(toMessage(result, resource)));
    const hint = findNotice(result);
    if (hint) await dispatch(showMessage(hint));
    for (const other of result.others) await dispatch(showResult(other));
    if (result.reminder) await dispatch(showReminder(result.reminder));
  };

const showReminder = (question: BotQueryResult): Thunk =>
  showMessage(Object.assign(toMessage(question, question.resource), { isReminder: true }));

/** Shows an error, and repeats the question about an unsaved record. */
const showFailure =
  (error: unknown): Thunk =>
  async (dispatch) => {
    const errorCode = error instanceof VKCoreError ? error.errorCode : VKCoreErrorCode.BOT_UNKOWN_REQUEST;
    // A script explains to the user why it refuses a change.
    const payload = errorCode === VKCoreErrorCode.BOT_SCRIPT_OUTCOME_ERROR ? Object(error).message : undefined;
    await dispatch(showMessage(Object.assign(new BotMessage(), { isBot: true, errorCode, payload })));
    const question = await orElse('Failed to repeat a question: ', undefined, repeatRecordQuestion);
    if (question) await dispatch(showReminder(question));
  };

/** Stops waiting for an answer that would have arrived over a lost connection. */
export const reportLostAnswer = (): Thunk => async (dispatch) => {
  pendingMessages().clear();
  dispatch(setWaitingForResponse(false));
  await dispatch(showFailure(new VKCoreError(VKCoreErrorCode.REMOTE_FETCH_FAILED, 'The connection was lost')));
};

function applySettings(text: unknown): void {
  setEnableCreateConversation(false);
  setEnableUserRelevantSearch(false);
  if (typeof text !== 'string' || !text) return;
  try {
    const settings: unknown = JSON.parse(text);
    if (!isObject(settings)) return;
    setEnableCreateConversation(settings.enableConvCreates === true);
    setEnableUserRelevantSearch(settings.enableUserRelevantSearch === true);
  } catch (error) {
    log().error('Error constructing IBotResponse', error);
  }
}

function readAnswer(text: string): IBotResponse {
  const answer: unknown = JSON.parse(text);
  if (!isObject(answer) || typeof answer.query !== 'string') throw new Error('The assistant sent no analysis');
  const tables = { entityMatches: answer.entityMatches ?? {}, fullEntityMatches: answer.fullEntityMatches ?? {} };
  return Object.assign({ query: answer.query, entityMatches: {}, fullEntityMatches: {} }, answer, tables);
}

const extensionsOf = (message: unknown): Record<string, unknown> | undefined => {
  const payload = isObject(message) ? message.messagePayload : undefined;
  const extensions = isObject(payload) ? payload.channelExtensions : undefined;
  return isObject(extensions) ? extensions : undefined;
};

/**
 * Handles a message of the assistant service. It contains the analysis of an utterance, which the device answers
 * itself.
 */
export const addBotMessage =
  ({ payload }: { readonly payload?: unknown }): Thunk =>
  async (dispatch) => {
    dispatch(addBotMessageLoading(true));
    logBotUsage(undefined, UsageAction.READ);
    const start = performance.now();
    const extensions = extensionsOf(payload);
    if (typeof extensions?.payload !== 'string') {
      pendingMessages().clear();
      dispatch(setWaitingForResponse(false));
      dispatch(addBotMessageError(VKCoreErrorCode.BOT_INVALID_CHANNEL_CONFIG));
      return;
    }
    let answer: IBotResponse | undefined;
    try {
      answer = readAnswer(extensions.payload);
      applySettings(extensions.settings);
      const isQuestionNew = pendingMessages().isQuestionNew(answer.query);
      const result = await process(answer, isQuestionNew);
      await dispatch(showResult(result));
      const isRefused = result.userAction instanceof MessageUserAction && result.userAction.unknownWords?.length;
      if (answer.nextQuery && !isRefused) await dispatch(showMessage(createNotice('next_request', answer.nextQuery)));
      log().info(`[BotMessage] Response Sent to UI, took ${Math.round(performance.now() - start)} ms`);
    } catch (error) {
      log().error('[BotMessage] Response Sent to UI with Error :: ', error);
      if (!answer) pendingMessages().clear();
      await dispatch(showFailure(error));
      throw toError(error);
    } finally {
      dispatch(setWaitingForResponse(false));
    }
  };

/** The part of the chat client that sends messages. */
export interface MessageSender {
  /** Resolves with false if the message won't be sent, because the user has logged out. */
  sendMessage(text: string): Promise<unknown>;
}

interface UserInput<Payload> {
  readonly payload: Payload;
  readonly displayLabel?: string | undefined;
}

const textOf = (payload: unknown) =>
  isObject(payload) && typeof payload.text === 'string' ? payload.text : String(payload);

/** Number of messages whose answers can still be matched. */
const MAX_PENDING = 20;

interface PendingMessage {
  readonly text: string;
  /** The question that was open when the user sent the message. */
  readonly question: BotConversation | undefined;
}

/** Messages without an answer. */
class PendingMessages {
  #messages: readonly PendingMessage[] = [];

  add(text: string): PendingMessage {
    const message = { text: text.trim(), question: BotConversationHandler.getInstance().getLastConversation() };
    this.#messages = [...this.#messages, message].slice(-MAX_PENDING);
    return message;
  }

  remove(message: PendingMessage): void {
    this.#messages = this.#messages.filter((other) => other !== message);
  }

  /** Call this when an answer is lost or unreadable, because it can't be matched with its message. */
  clear(): void {
    this.#messages = [];
  }

  /** Whether the user hadn't seen the open question when they sent the message. Forgets the message. */
  isQuestionNew(query: string): boolean {
    const message = this.#messages.find(({ text }) => text === query.trim());
    if (!message) return false;
    this.remove(message);
    return message.question !== BotConversationHandler.getInstance().getLastConversation();
  }
}

const pendingMessages = () => Runtime.current.getOfUser(PendingMessages);

/** Shows the user's message immediately, then sends it. */
export const addUserMessage =
  ({ payload, displayLabel }: UserInput<unknown>, client: MessageSender): Thunk =>
  async (dispatch) => {
    const message = pendingMessages().add(textOf(payload));
    await dispatch(showMessage(Object.assign(new BotMessage(), { payload, displayLabel })));
    dispatch(setWaitingForResponse(true));
    try {
      const isSent = await client.sendMessage(textOf(payload));
      if (isSent === false) pendingMessages().remove(message);
    } catch (error) {
      log().error('Failed to send a message to the assistant: ', error);
      pendingMessages().remove(message);
      dispatch(setWaitingForResponse(false));
      await dispatch(showFailure(new VKCoreError(VKCoreErrorCode.BOT_OFFLINE, 'bot offline', error)));
    }
  };

/** Buttons that the user has pressed and that are still being handled. */
class PressedButtons {
  readonly payloads = new Set<BotPostbackPayload>();
}

/**
 * Handles a button in the chat without the assistant service. Does nothing if the button's question is already closed.
 */
export const addPostback =
  ({ payload, displayLabel }: UserInput<BotPostbackPayload>): Thunk =>
  async (dispatch) => {
    const pressed = Runtime.current.get(PressedButtons).payloads;
    if (pressed.has(payload) || !canAnswer(payload)) return;
    pressed.add(payload);
    if (displayLabel) await dispatch(showMessage(Object.assign(new BotMessage(), { payload: {}, displayLabel })));
    dispatch(setWaitingForResponse(true));
    try {
      await dispatch(showResult(await BotPostbackActionHandler.process(payload)));
    } catch (error) {
      log().error('Failed to handle a button in the chat: ', error);
      await dispatch(showFailure(error));
    } finally {
      pressed.delete(payload);
      dispatch(setWaitingForResponse(false));
    }
  };

/**
 * Makes a record that is shown outside of its answer the selected one, so that "call her" refers to it. After a call
 * from its card, "log that call" does, too. After a note on it, "add another one" means a note.
 */
export function noteOpenedRecord(
  row: Row,
  deviceAction?: BotDeviceAction,
  child?: string,
  how: 'shown' | 'saved' = 'shown',
): void {
  const resource = row._getResourceName();
  const result = Object.assign(new BotQueryResult(), { resource, deviceAction });
  result.setRows(resource, onlyRow(row));
  BotContextManager.getInstance().setContextByResponse(
    result,
    Object.assign(new BotQueryRequest(), { resource, child }),
    how,
  );
}

/** Outcomes of a form in which the user has saved a record. */
const savedOutcomes = ['create_save', 'edit_save', 'Create issued'];

/**
 * Reports the outcome of a form that the assistant opened. Also closes the questions that led to it. "Call her" and
 * "move it" then refer to the saved record.
 */
export const issueBotMessage =
  (messageType: string, resourceName: string, rows?: CollectionOfRows, child?: string): Thunk =>
  async (dispatch) => {
    BotConversationHandler.getInstance().resetConversation();
    BotCreateConversationHandler.getInstance().resetConversation();
    const [saved] = savedOutcomes.includes(messageType) ? (rows?.rows ?? []) : [];
    if (saved) noteOpenedRecord(saved, undefined, child, 'saved');
    if (messageType === 'create_back' && !child) Mentions.getInstance().add('unsaved', [resourceName]);
    const userAction = new MessageUserAction(BotUserActionType.MESSAGE);
    userAction.message = messageType;
    await dispatch(
      showMessage(Object.assign(new BotMessage(), { isBot: true, userAction, resourceName, rows, child })),
    );
    const reminder = await resumeRecord();
    if (reminder) await dispatch(showReminder(reminder));
  };

/**
 * Deletes the chat. Also closes open questions, because the user could no longer see what a "yes" would save. Never
 * rejects.
 */
export const deleteChat = (): Thunk => async (dispatch) => {
  BotConversationHandler.getInstance().resetConversation();
  BotCreateConversationHandler.getInstance().resetConversation();
  forgetSuspendedRecords();
  BotMultiRowContextHandler.getInstance().resetContext();
  BotContextManager.getInstance().resetContext();
  pendingMessages().clear();
  await BotProvider.getInstance().deleteBefore(() => dispatch(deleteBotMessage()));
};

export const fetchBotMessages = (): Thunk => async (dispatch) => {
  dispatch(addBotMessageLoading(true));
  const savedRecords = followSavedRecords();
  try {
    const data = await BotProvider.getInstance().getChatHistory();
    savedRecords.replay(data);
    const selected = BotContextManager.getInstance().getContext() ? undefined : findSelection(data);
    if (selected) noteOpenedRecord(selected);
    const last = data.at(-1);
    if (last?.isBot) await orElse('Failed to reopen a question: ', undefined, () => reopenQuestion(last));
    dispatch({ type: ActionTypes.FETCH_BOT_MESSAGES_SUCCESS, data });
  } catch (error) {
    dispatch(addBotMessageError(toError(error).message));
  }
};
