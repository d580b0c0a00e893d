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
import { Mentions } from './mentions.ts';

type WrittenRows = State['row'];
type SyncedRows = NonNullable<State['ptq']['processed']>;

const rowsOf = ({ rows, suggestionRows }: BotMessage) => [...(rows?.rows ?? []), ...(suggestionRows?.rows ?? [])];

/** Returns all records to which "call her", a number or a card in the chat can refer. */
function rowsInChat(): Row[] {
  const answers = [
    ...Mentions.getInstance().contexts,
    BotContextManager.getInstance().parentContext,
    ...BotConversationHandler.getInstance().turns,
  ];
  return answers.flatMap((answer) => [...(answer?.response.rows.values() ?? [])].flatMap(({ rows }) => rows));
}

/** Whether a record comes from an earlier answer, and not from the present one. */
export const isInChat = (row: Row): boolean => rowsInChat().includes(row);

/**
 * Updates a record in the chat with saved values, but keeps the changes that the user is making there. If these hide
 * another user's new value, the record keeps its old ETag: the user hasn't seen that value, and must not overwrite it
 * unnoticed.
 */
function updateRowInChat(current: Row, saved: RecordValues, savedBase: string | null): void {
  const unsavedChanges = current.getChanges();
  const snapshot = current.getSnapshot() ?? {};
  const isHidden = (name: string) => name in saved && JSON.stringify(saved[name]) !== JSON.stringify(snapshot[name]);
  current.baseEtag = Object.keys(unsavedChanges).some(isHidden) ? current.getBaseEtag() : savedBase;
  const values = Object.fromEntries(Object.entries(saved).filter(([name]) => !(name in unsavedChanges)));
  Object.assign(current.currentValues, copyValues(values));
  current.setSnapshots([...current.snapshots.slice(0, -1), { ...snapshot, ...copyValues(values) }]);
}

const chatMessages = (): readonly unknown[] => store.getState().bot.messages?.data ?? [];

/** Updates a saved record everywhere in the chat. `keyBefore` is its key from before the server assigned one. */
export function updateInChat(saved: Row, keyBefore = saved.getUniqueKey(), history = chatMessages()): void {
  const values = saved.getSnapshot();
  if (!values || saved.isNewRow()) return;
  const keys = new Set([keyBefore, saved.getUniqueKey()]);
  const isOutdatedCopy = (row: Row) => row !== saved && keys.has(row.getUniqueKey());
  const messages = history.filter((message) => message instanceof BotMessage);
  const outdated = messages.filter((message) => rowsOf(message).some(isOutdatedCopy));
  for (const row of new Set([...rowsInChat(), ...outdated.flatMap(rowsOf)].filter(isOutdatedCopy))) {
    updateRowInChat(row, values, saved.baseEtag);
  }
  for (const message of outdated) void BotProvider.getInstance().saveChatHistory(message.id, message, message.isBot);
}

const changedAt = (row: Row): number => toInstant(row.getSnapshot()?.LastUpdateDate) || 0;

/** Observes all saves that are reported to the store, whichever screen makes them. */
class SavedRecords {
  #written: WrittenRows = store.getState().row;
  #synced: SyncedRows = store.getState().ptq.processed ?? {};

  constructor() {
    follow(
      ({ row }) => row,
      (written) => this.#applyWritten(written),
    );
    follow(
      ({ ptq }) => ptq.processed,
      (synced) => this.#applySynced(synced),
    );
  }

  /** Applies all saves since the start of the app to messages that have just been read from the device. */
  replay(messages: readonly BotMessage[]): void {
    this.#written = {};
    this.#synced = {};
    const { row, ptq } = store.getState();
    this.#applyWritten(row, messages);
    this.#applySynced(ptq.processed, messages);
  }

  #applyWritten(written: WrittenRows, messages?: readonly BotMessage[]): void {
    const previousRows = this.#written;
    this.#written = written;
    const saved = Object.entries(written).flatMap(([key, entry]) => {
      // The same row appears again when it's saved twice, and while its next save is in progress.
      if (!entry?.data || !entry.success || entry.isLoading || entry === previousRows[key]) return [];
      // The response to a server method doesn't contain its changes. The record is fetched again afterwards.
      return entry.methodName === undefined ? [entry.data] : [];
    });
    // Two screens may have saved the same record.
    for (const row of saved.sort((one, other) => changedAt(one) - changedAt(other)))
      updateInChat(row, undefined, messages);
  }

  #applySynced(synced: SyncedRows = {}, messages?: readonly BotMessage[]): void {
    const previousRows = this.#synced;
    this.#synced = synced;
    for (const [resource, records] of Object.entries(synced)) {
      for (const [key, entry] of Object.entries(records ?? {})) {
        if (entry && entry !== previousRows[resource]?.[key]) updateInChat(entry.row, `${resource}_${key}`, messages);
      }
    }
  }
}

/** Call this before the chat contains its first record. */
export const followSavedRecords = (): SavedRecords => Runtime.current.get(SavedRecords);
