import { actions, log, type model, Runtime, services, state, util } from 'vkcore';
import { isAppReady } from '../navigation/arrival.ts';
import { getRouteDefForPrimaryKey, getRouteDefForSelectorNavigation } from '../navigation/routeDefHelper.ts';
import { isValues, itemsOf, type Values } from '../templates/record.ts';
import { getUserInfo } from '../userAccess/userSettings.ts';
import { Constants } from '../vocabulary/index.ts';
import { findServerKey, isRecordKey as isKey, type RecordKey as Key, readInBackground } from './saving/sentRecords.ts';

// `Reference` and `LoggedMessage` are type aliases because they are stored as JSON, and TypeScript doesn't accept
// interfaces as JSON.

/** Record that a conversation is about. */
type Reference = { readonly ObjectTypeCd: string; readonly ObjectId: Key; readonly ObjectNumber?: string };

/**
 * Logged email whose conversation doesn't refer to its records yet. `MessageId` is a local key until the email is sent.
 */
type LoggedMessage = { readonly MessageId: Key; readonly references: readonly Reference[] };

const referenceKinds = [
  ['CRV_WQH_OPTY', 'OpportunityId', 'OpportunityNumber'],
  ['CRV_QZ_ORGANIZATION_PROFILES', 'AccountPartyId', 'AccountNumber'],
  ['CRV_WQJ_LM_LEADS', 'LeadId', 'LeadNumber'],
] as const;

/** Returns the records that a message is about, in the order in which its conversation lists them. */
export const findReferences = (message: Values): readonly Reference[] =>
  referenceKinds.flatMap(([ObjectTypeCd, idName, numberName]) => {
    const [ObjectId, number] = [message[idName], message[numberName]];
    return isKey(ObjectId) ? { ObjectTypeCd, ObjectId, ...(isKey(number) && { ObjectNumber: String(number) }) } : [];
  });

/** Adds references to a conversation. If it already refers to a record of the same kind, that reference stays. */
export function addReferences(conversation: model.Row, references: readonly Reference[]): void {
  const child = 'conversationReferences';
  for (const reference of references) {
    const current = itemsOf(conversation.currentValues, child);
    if (current.some(({ ObjectTypeCd }) => ObjectTypeCd === reference.ObjectTypeCd)) continue;
    Object.assign(conversation.getChildRow(child, conversation.addNewChildRow(child)) ?? {}, reference);
  }
}

const readReference = (stored: unknown): readonly Reference[] => {
  if (!isValues(stored) || !isKey(stored.ObjectId)) return [];
  const { ObjectTypeCd, ObjectId, ObjectNumber } = stored;
  return [
    {
      ObjectTypeCd: String(ObjectTypeCd),
      ObjectId,
      ...(isKey(ObjectNumber) && { ObjectNumber: String(ObjectNumber) }),
    },
  ];
};

const readMessage = (stored: unknown): readonly LoggedMessage[] =>
  isValues(stored) && isKey(stored.MessageId) && Array.isArray(stored.references)
    ? [{ MessageId: stored.MessageId, references: stored.references.flatMap(readReference) }]
    : [];

function logFailure(error: unknown): void {
  log.VKCoreLogger.getLogger().error('Failed to complete the conversation of a logged email: ', error);
}

/**
 * Logged emails whose conversations are still incomplete. They are stored across restarts, because the server may
 * receive an email days later. Tasks run one after another.
 */
class LoggedMessageQueue {
  #lastTask: Promise<void> = Promise.resolve();

  add(message: LoggedMessage): Promise<void> {
    return this.#enqueue(async () => this.#store([...(await this.#read()), message]));
  }

  /** Removes the messages for which `complete` returns true, because nothing is left to do for them. */
  complete(complete: (message: LoggedMessage) => Promise<boolean>): Promise<void> {
    return this.#enqueue(async () => {
      for (const message of await this.#read()) {
        // A message that fails is retried after the next start, and doesn't stop the others.
        if (!(await complete(message).catch(logFailure))) continue;
        await this.#store((await this.#read()).filter(({ MessageId }) => MessageId !== message.MessageId));
      }
    });
  }

  get #key(): string {
    return `${Constants.LOGGED_MESSAGES}-${getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID)}`;
  }

  async #read(): Promise<readonly LoggedMessage[]> {
    const stored = await services.UserPreferencesProvider.getInstance().getPreference(this.#key);
    return Array.isArray(stored) ? stored.flatMap(readMessage) : [];
  }

  #store(messages: readonly LoggedMessage[]): Promise<void> {
    return services.UserPreferencesProvider.getInstance().setPreference(this.#key, messages);
  }

  #enqueue(task: () => Promise<void>): Promise<void> {
    this.#lastTask = this.#lastTask.then(task).catch(logFailure);
    return this.#lastTask;
  }
}

const getMessageQueue = () => Runtime.current.get(LoggedMessageQueue);

/**
 * Adds the records that a message is about to its conversation, as soon as the server has the message. While the
 * message is being saved, pass its local key as `MessageId`: the device stores it under that key until the server
 * answers.
 */
export async function rememberMessage(
  message: model.Row,
  MessageId: unknown = message.getPrimaryKeyValue(),
): Promise<void> {
  const references = findReferences(message.currentValues);
  if (!isKey(MessageId) || references.length === 0) return;
  await getMessageQueue().add({ MessageId, references });
  void ptqProcessedSubscription();
}

/** Completes the conversations of all messages that have reached the server. */
export const ptqProcessedSubscription = (): Promise<void> => getMessageQueue().complete(completeConversation);

/** Starts to complete the conversation of each message after the queue has sent it. */
export function followSentMessages(): void {
  const unsubscribe = state.follow(
    ({ ptq }) => ptq.processed?.conversationMessages,
    () => void ptqProcessedSubscription(),
  );
  Runtime.current.ended.addEventListener('abort', unsubscribe);
  void ptqProcessedSubscription();
}

async function completeConversation({ MessageId, references }: LoggedMessage): Promise<boolean> {
  // After a sign-out, the device has no records, and would treat every message as deleted.
  if (util.Utility.isOffline() || !isAppReady()) return false;
  const key = await findServerKey(MessageId);
  // The user has discarded the message, so it will never be sent.
  if (key === undefined) return true;
  if (util.Utility.isLocalPrimaryKey(key)) return false;
  const message = await readInBackground(
    'conversationMessages',
    key,
    getRouteDefForPrimaryKey('conversationMessages', key, 'detail'),
  );
  const ConversationNumber = message?.get('ConversationNumber');
  if (!ConversationNumber) return false;
  const request = getRouteDefForSelectorNavigation('conversations', { ConversationNumber });
  const conversation = await readInBackground('conversations', ConversationNumber, request);
  if (!conversation) return false;
  const updatedConversation = conversation.copy();
  addReferences(updatedConversation, references);
  await state.store.dispatch(
    actions.commitRow('conversationRefCommit', { objectName: 'conversations' }, updatedConversation),
  );
  return true;
}
