import type { KeyValueStore } from 'platform';
import { expect, it, vi } from 'vitest';
import { buildUserTextMessage, type ConversationMessage } from '../core/messages.ts';
import { ConversationHistory } from './history.ts';

const textOf = ({ messagePayload: payload }: ConversationMessage) => ('text' in payload ? payload.text : undefined);

/** A store with room for so many messages. */
function storeOf(room: number): KeyValueStore {
  const values = new Map<string, string>();
  return {
    get: (key) => values.get(key),
    set: (key, value) => {
      if ([...value.matchAll(/"date"/g)].length > room) throw new DOMException('Full', 'QuotaExceededError');
      values.set(key, value);
    },
    remove: (key) => void values.delete(key),
    keys: () => [...values.keys()],
    clear: () => values.clear(),
  };
}

const open = (store: KeyValueStore, limit = 2000) =>
  new ConversationHistory({ name: 'yelt-chat', userId: 'ann', limit, store });

it.each([
  ['the newest within the limit', 10, 3, ['3', '4', '5']],
  ['one at least', 10, 0, ['5']],
  ['what there is room for', 2, 2000, ['4', '5']],
  ['all in memory where nothing can be stored', 0, 2000, ['1', '2', '3', '4', '5']],
])('keeps %s', (_, room, limit, expected) => {
  const history = open(storeOf(room), limit);
  for (const text of ['1', '2', '3', '4', '5']) history.add(buildUserTextMessage(text));
  expect(history.list().map(textOf)).toEqual(expected);
  expect(history.list()[0]?.date).toBeInstanceOf(Date);
});

it('adds to what other tabs have stored, and starts anew after damage', () => {
  const store = storeOf(10);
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
  store.set('yelt-chat-ann-messages', '[{"half');
  first.add(buildUserTextMessage('4'));
  expect(first.list().map(textOf)).toEqual(['4']);
  log.mockRestore();
});
