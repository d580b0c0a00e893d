/*
 * Runs every conversation in the table and compares all outcomes at once, so a failure shows each
 * difference together.
 */
import { expect, test } from 'vitest';
import { bot, state } from 'vkcore';
import { conversations } from './conversations.ts';
import { outcomeOf, signInBeforeEachTest, skipToEvening, writes } from './fixture.ts';

signInBeforeEachTest();

test('utterances lead to the expected result or to a question, and never write anything', async () => {
  skipToEvening();
  const outcomes: Record<string, string> = {};
  for (const conversation of Object.keys(conversations)) {
    // Keeps a conversation from continuing the one before it.
    await state.store.dispatch(bot.deleteChat());
    // Each utterance overwrites the entry, so the outcome of the last one remains.
    for (const utterance of conversation.split(' > ')) outcomes[conversation] = await outcomeOf(utterance);
  }
  expect(outcomes).toEqual(conversations);
  expect(writes()).toEqual([]);
});
