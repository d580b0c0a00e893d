/*
 * Checks which messages a history keeps when its limit or its store is too small, when two tabs
 * share a store and when the stored text is damaged.
 */
import type { KeyValueStore } from 'platform';
import { expect, it, vi } from 'vitest';
import { buildUserTextMessage, type ConversationMessage } from '../core/messages.ts';
import { ConversationHistory } from './history.ts';

const textOf = ({ messagePayload: payload }: ConversationMessage) => ('text' in payload ? payload.text : undefined);

/** A store with space for a limited number of messages. */
function storeOf(maxMessages: number): KeyValueStore {
  const values = new Map<string, string>();
  return {
    get: (key) => values.get(key),
    set: (key, value) => {
      // Each stored message has one date, so this counts the messages in the text.
      if ([...value.matchAll(/"date"/g)].length > maxMessages) throw new DOMException('Full', 'QuotaExceededError');
      values.set(key, value);
    },
    remove: (key) => void values.delete(key),
    keys: () => [...values.keys()],
    clear: () => values.clear(),
  };
}

const open = (store: KeyValueStore, limit = 2000) =>
  new ConversationHistory({ name: 'yelt-chat', userId: 'ann', limit, store });

// In the third row, adding "3" makes three messages for two places. A quarter, rounded up to one,
// is dropped, which leaves "2" and "3". In the last row not even one message fits, so the history
// gives up the store.
it.each([
  ['the newest messages up to the limit', 10, 3, ['3', '4', '5']],
  ['at least one message', 10, 0, ['5']],
  ['as many messages as the store has space for', 2, 2000, ['4', '5']],
  ['all messages in memory if nothing can be stored', 0, 2000, ['1', '2', '3', '4', '5']],
])('keeps %s', (_, maxMessages, limit, expected) => {
  const history = open(storeOf(maxMessages), limit);
  for (const text of ['1', '2', '3', '4', '5']) history.add(buildUserTextMessage(text));
  expect(history.list().map(textOf)).toEqual(expected);
  expect(history.list()[0]?.date).toBeInstanceOf(Date);
});

it('adds to messages stored by other tabs, and starts over if the stored data is damaged', () => {
  const store = storeOf(10);
  // Two histories with one store stand for two tabs.
  const [first, second] = [open(store), open(store)];
  for (const [history, text] of [
    [first, '1'],
    [second, '2'],
    [first, '3'],
  ] as const)
    history.add(buildUserTextMessage(text));
  expect(second.list().map(textOf)).toEqual(['1', '2', '3']);
  second.clear();
  expect(first.list()).toEqual([]);

  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Cut-off JSON under the key that `first` uses. It's read as an empty history, and the next
  // message replaces it.
  store.set('yelt-chat-ann-messages', '[{"half');
  first.add(buildUserTextMessage('4'));
  expect(first.list().map(textOf)).toEqual(['4']);
  log.mockRestore();
});
