/*
 * Checks from which message on the buttons still work, for conversations written as words such as
 * "user bot". The words become messages in order, and the expected number is an index into them.
 */
import { expect, test } from 'vitest';
import { bot } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { findFirstOpenMessage } from './openQuestion.ts';

useOfflineApp();
const kinds: Readonly<Record<string, Partial<bot.BotMessage>>> = {
  user: {},
  bot: { isBot: true },
  form: { isBot: true, userAction: new bot.MessageUserAction('message') },
  error: { isBot: true, errorCode: 'VK-2501' },
  unknown: {
    isBot: true,
    userAction: Object.assign(new bot.MessageUserAction(bot.BotUserActionType.DISPLAY_MESSAGE), {
      message: 'not_understood',
    }),
  },
};

// In the fifth row, both "unknown" replies and the user messages before them are skipped, which
// leaves "user bot" and so index 1.
test.each([
  ['user bot bot', 1],
  ['bot user', 2],
  ['user bot form bot', 2],
  ['user bot user error', 3],
  ['user bot user unknown user unknown', 1],
  ['bot', 0],
  ['', 0],
])('in the conversation "%s", accepts answers to messages from index %i on', (conversation, from) => {
  // Splitting an empty text still yields one empty word, which has to be dropped to get an empty
  // conversation.
  const messages = conversation
    .split(' ')
    .flatMap((kind) => (kind ? [Object.assign(new bot.BotMessage(), kinds[kind])] : []));
  expect(findFirstOpenMessage(messages, 0, false)).toBe(from);
  // After a restart, the core has forgotten its questions.
  expect(findFirstOpenMessage(messages, Number(bot.newMessageId()), false)).toBe(messages.length);
});

test('lets the user answer an open question again after an error', () => {
  const messages = ['user', 'bot', 'user', 'error'].map((kind) => Object.assign(new bot.BotMessage(), kinds[kind]));
  expect(findFirstOpenMessage(messages, 0, true)).toBe(1);
});

// The first visit is later than all four messages, yet the last one, at index 3, stays open.
test('lets the user answer a question that the core has reopened after a restart', () => {
  const messages = ['user', 'bot', 'user', 'bot'].map((kind) => Object.assign(new bot.BotMessage(), kinds[kind]));
  expect(findFirstOpenMessage(messages, Number(bot.newMessageId()), true)).toBe(3);
});
