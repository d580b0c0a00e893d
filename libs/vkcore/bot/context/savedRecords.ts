import type { Row } from '../../model/row.ts';
import { copyValues } from '../../model/snapshot.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { follow } from '../../state/follow.ts';
import type { State } from '../../state/rootReducer.ts';
import { store } from '../../state/store.ts';
import { toInstant } from '../../util/dates.ts';
import type { RecordValues } from '../../util/values.ts';
import { BotConversationHandler } from '../conversation/conversationHandler.ts';
import { BotMessage } from '../store/botMessage.ts';
import { BotProvider } from '../store/botProvider.ts';
import { BotContextManager } from './contextManager.ts';
import { BotMultiRowContextHandler } from './multiRowContext.ts';

type Written = State['row'];
type Synced = NonNullable<State['ptq']['processed']>;

const rowsOf = ({ rows, suggestionRows }: BotMessage) => [...(rows?.rows ?? []), ...(suggestionRows?.rows ?? [])];

/** All records that "call her", a number or a card of the talk can refer to. */
function heldRows(): Row[] {
  const contexts = BotContextManager.getInstance();
  const kept = [...contexts.contextMap.values()].map(({ context }) => context);
  const answers = [
    ...[...kept, contexts.getContext(), contexts.parentContext, BotMultiRowContextHandler.getInstance().getContext()],
    ...BotConversationHandler.getInstance().turns,
  ];
  return answers.flatMap((answer) => [...(answer?.response.rows.values() ?? [])].flatMap(({ rows }) => rows));
}

/**
 * Takes over what was saved, and leaves what the talk itself is changing in the record. Where that hides a new value of
 * somebody else, the changes go on resting on the state before: the user has not seen what they would overwrite.
 */
function renew(held: Row, saved: RecordValues, savedBase: string | null): void {
  const changing = held.getChanges();
  const before = held.getSnapshot() ?? {};
  const isHidden = (name: string) => name in saved && JSON.stringify(saved[name]) !== JSON.stringify(before[name]);
  held.baseEtag = Object.keys(changing).some(isHidden) ? held.getBaseEtag() : savedBase;
  const values = Object.fromEntries(Object.entries(saved).filter(([name]) => !(name in changing)));
  Object.assign(held.getCurrentValues(), copyValues(values));
  held.setSnapshots([...held.snapshots.slice(0, -1), { ...before, ...copyValues(values) }]);
}

const chatMessages = (): readonly unknown[] => store.getState().bot.messages?.data ?? [];

/** Brings a saved record to wherever the talk holds it. `keyBefore` is the one that it had before the server gave it its own. */
export function updateInChat(saved: Row, keyBefore = saved.getUniqueKey(), talk = chatMessages()): void {
  const values = saved.getSnapshot();
  if (!values || saved.isNewRow()) return;
  const keys = new Set([keyBefore, saved.getUniqueKey()]);
  const isOld = (row: Row) => row !== saved && keys.has(row.getUniqueKey());
  const messages = talk.filter((message) => message instanceof BotMessage);
  const outdated = messages.filter((message) => rowsOf(message).some(isOld));
  for (const row of new Set([...heldRows(), ...outdated.flatMap(rowsOf)].filter(isOld))) {
    renew(row, values, saved.baseEtag);
  }
  for (const message of outdated) void BotProvider.getInstance().saveChatHistory(message.id, message, message.isBot);
}

const changedAt = (row: Row): number => toInstant(row.getSnapshot()?.LastUpdateDate) || 0;

/** Observes every save that the store is told of, whichever screen makes it. */
class SavedRecords {
  #written: Written = store.getState().row;
  #synced: Synced = store.getState().ptq.processed ?? {};

  constructor() {
    follow(
      ({ row }) => row,
      (written) => this.#takeWritten(written),
    );
    follow(
      ({ ptq }) => ptq.processed,
      (synced) => this.#takeSynced(synced),
    );
  }

  /** Brings all that was saved in this run to a talk that is read from the device only now. */
  repeat(talk: readonly BotMessage[]): void {
    this.#written = {};
    this.#synced = {};
    const { row, ptq } = store.getState();
    this.#takeWritten(row, talk);
    this.#takeSynced(ptq.processed, talk);
  }

  #takeWritten(written: Written, talk?: readonly BotMessage[]): void {
    const before = this.#written;
    this.#written = written;
    const saved = Object.entries(written).flatMap(([key, entry]) => {
      // The same row comes again when it is saved twice, and while its next save is on its way.
      if (!entry?.data || !entry.success || entry.isLoading || entry === before[key]) return [];
      // A method of the server says nothing yet of what it has changed. The record is read again after it.
      return entry.methodName === undefined ? [entry.data] : [];
    });
    // Two screens may have saved the same record.
    for (const row of saved.sort((one, other) => changedAt(one) - changedAt(other))) updateInChat(row, undefined, talk);
  }

  #takeSynced(synced: Synced = {}, talk?: readonly BotMessage[]): void {
    const before = this.#synced;
    this.#synced = synced;
    for (const [resource, records] of Object.entries(synced)) {
      for (const [key, entry] of Object.entries(records ?? {})) {
        if (entry && entry !== before[resource]?.[key]) updateInChat(entry.row, `${resource}_${key}`, talk);
      }
    }
  }
}

/** To be called before the talk holds its first record. */
export const followSavedRecords = (): SavedRecords => Runtime.current.get(SavedRecords);
