import { actions, log, type model, Runtime, services, state, util } from 'vkcore';
import { isAppReady } from '../navigation/arrival.ts';
import { getRouteDefForPrimaryKey, getRouteDefForSelectorNavigation } from '../navigation/routeDefHelper.ts';
import { isValues, itemsOf, type Values } from '../templates/record.ts';
import { getUserInfo } from '../userAccess/userSettings.ts';
import { Constants } from '../vocabulary/index.ts';
import { findServerKey, isRecordKey as isKey, type RecordKey as Key, readUnseen } from './saving/sentRecords.ts';

// Both are kept as JSON, which interfaces are not known to be.

/** A record that a conversation is about. */
type Reference = { readonly ObjectTypeCd: string; readonly ObjectId: Key; readonly ObjectNumber?: string };

/** A logged e-mail whose conversation does not name yet what it is about. Its key is the device's own until it is sent. */
type LoggedMessage = { readonly MessageId: Key; readonly references: readonly Reference[] };

const kinds = [
  ['CRV_WQH_OPTY', 'OpportunityId', 'OpportunityNumber'],
  ['CRV_QZ_ORGANIZATION_PROFILES', 'AccountPartyId', 'AccountNumber'],
  ['CRV_WQJ_LM_LEADS', 'LeadId', 'LeadNumber'],
] as const;

/** What a message is about, in the order in which its conversation names that. */
export const findReferences = (message: Values): readonly Reference[] =>
  kinds.flatMap(([ObjectTypeCd, idName, numberName]) => {
    const [ObjectId, number] = [message[idName], message[numberName]];
    return isKey(ObjectId) ? { ObjectTypeCd, ObjectId, ...(isKey(number) && { ObjectNumber: String(number) }) } : [];
  });

/** A conversation that names a record of some kind already goes on with that one. */
export function addReferences(conversation: model.Row, references: readonly Reference[]): void {
  const child = 'conversationReferences';
  for (const reference of references) {
    const held = itemsOf(conversation.currentValues, child);
    if (held.some(({ ObjectTypeCd }) => ObjectTypeCd === reference.ObjectTypeCd)) continue;
    Object.assign(conversation.getChildRow(child, conversation.addNewChildRow(child)) ?? {}, reference);
  }
}

const readReference = (kept: unknown): readonly Reference[] => {
  if (!isValues(kept) || !isKey(kept.ObjectId)) return [];
  const { ObjectTypeCd, ObjectId, ObjectNumber } = kept;
  return [
    {
      ObjectTypeCd: String(ObjectTypeCd),
      ObjectId,
      ...(isKey(ObjectNumber) && { ObjectNumber: String(ObjectNumber) }),
    },
  ];
};

const readMessage = (kept: unknown): readonly LoggedMessage[] =>
  isValues(kept) && isKey(kept.MessageId) && Array.isArray(kept.references)
    ? [{ MessageId: kept.MessageId, references: kept.references.flatMap(readReference) }]
    : [];

function logFailure(error: unknown): void {
  log.VKCoreLogger.getLogger().error('The conversation of a logged e-mail could not be completed: ', error);
}

/** Outlives the app, since the server may get a message days later. One piece of work follows the other. */
class WaitingMessages {
  #last: Promise<void> = Promise.resolve();

  add(message: LoggedMessage): Promise<void> {
    return this.#queue(async () => this.#keep([...(await this.#read()), message]));
  }

  /** Forgets the messages for which `complete` says that nothing is left to do. */
  complete(complete: (message: LoggedMessage) => Promise<boolean>): Promise<void> {
    return this.#queue(async () => {
      for (const message of await this.#read()) {
        // One that fails is tried again with the next start, and keeps none of the others.
        if (!(await complete(message).catch(logFailure))) continue;
        await this.#keep((await this.#read()).filter(({ MessageId }) => MessageId !== message.MessageId));
      }
    });
  }

  get #key(): string {
    return `${Constants.LOGGED_MESSAGES}-${getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID)}`;
  }

  async #read(): Promise<readonly LoggedMessage[]> {
    const kept = await services.UserPreferencesProvider.getInstance().getPreference(this.#key);
    return Array.isArray(kept) ? kept.flatMap(readMessage) : [];
  }

  #keep(messages: readonly LoggedMessage[]): Promise<void> {
    return services.UserPreferencesProvider.getInstance().setPreference(this.#key, messages);
  }

  #queue(work: () => Promise<void>): Promise<void> {
    this.#last = this.#last.then(work).catch(logFailure);
    return this.#last;
  }
}

const waiting = () => Runtime.current.get(WaitingMessages);

/**
 * Lets the conversation of a message name what the message is about, as soon as the server has it. While the message is being
 * saved, the device knows it by another key than it has in the end.
 */
export async function rememberMessage(
  message: model.Row,
  MessageId: unknown = message.getPrimaryKeyValue(),
): Promise<void> {
  const references = findReferences(message.currentValues);
  if (!isKey(MessageId) || references.length === 0) return;
  await waiting().add({ MessageId, references });
  void ptqProcessedSubscription();
}

/** Goes on with all messages that the server has by now. */
export const ptqProcessedSubscription = (): Promise<void> => waiting().complete(completeConversation);

/** From now on, each message that the queue has sent is followed up. */
export function followSentMessages(): void {
  const end = state.follow(
    ({ ptq }) => ptq.processed?.conversationMessages,
    () => void ptqProcessedSubscription(),
  );
  Runtime.current.ended.addEventListener('abort', end);
  void ptqProcessedSubscription();
}

async function completeConversation({ MessageId, references }: LoggedMessage): Promise<boolean> {
  // After a sign-out the device knows no record, and would take each message for one that is gone.
  if (!util.Utility.isOnline() || !isAppReady()) return false;
  const key = await findServerKey(MessageId);
  // Nobody will ever send it: the user has taken it back.
  if (key === undefined) return true;
  if (util.Utility.isLocalPrimaryKey(key)) return false;
  const message = await readUnseen(
    'conversationMessages',
    key,
    getRouteDefForPrimaryKey('conversationMessages', key, 'detail'),
  );
  const ConversationNumber = message?.get('ConversationNumber');
  if (!ConversationNumber) return false;
  const request = getRouteDefForSelectorNavigation('conversations', { ConversationNumber });
  const conversation = await readUnseen('conversations', ConversationNumber, request);
  if (!conversation) return false;
  const changed = conversation.copy();
  addReferences(changed, references);
  await state.store.dispatch(actions.commitRow('conversationRefCommit', { objectName: 'conversations' }, changed));
  return true;
}
