/*
 * Checks whole conversations through tabs opened with `openTab`, by comparing what each tab shows
 * and which events its host gets. The first two tests cover tabs that share messages and must show
 * each one once. The others cover the automatic responses over time and the influence of a
 * `beforeSend` delegate.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { MessageInput } from '../core/messages.ts';
import type { ChatDelegate } from '../sdk/settings.ts';
import { englishStrings } from '../sdk/strings.ts';
import { closeTabs, openTab } from './tab.testing.ts';

afterEach(closeTabs);
// Two tests replace the clock. Without this, it would stay replaced in the tests after them.
afterEach(() => void vi.useRealTimers());

it('shows the same conversation in all tabs of a user', async () => {
  const channelId = 'tabs';
  const [first, second] = [await openTab({ channelId }), await openTab({ channelId })];
  // Same channel ID but another user. The name of the tab channel contains both, so this tab must
  // stay untouched until the end.
  const stranger = await openTab({ channelId, userId: 'bob' });
  await first.conversation.send('Hello');
  await first.conversation.send('Psst', { hidden: true });
  // The server sends its messages to every tab.
  for (const tab of [first, second]) tab.say('Good morning', { msgId: 'm1' });
  // Reaches the second tab only as a record from the first one.
  first.say('Only here', { msgId: 'm2' });
  await expect.poll(() => second.shown).toHaveLength(3);
  // Sorted, because the second tab gets messages from its own socket and from the other tab, in no
  // fixed order.
  expect(second.shown.toSorted()).toEqual(['Good morning', 'Hello', 'Only here']);
  expect(second.messages.filter((event) => event === 'sent Hello')).toHaveLength(1);
  expect(first.shown).toEqual(['Hello', 'Good morning', 'Only here']);

  first.conversation.clear();
  await expect.poll(() => second.shown).toEqual([]);
  // Only the first tab's socket gets this, so the second tab learns of the end from the first.
  first.sockets[0]?.send('{"source":"BOT","messagePayload":{"type":"sessionClosed"}}');
  await expect.poll(second.take).toEqual([['onSessionEnd']]);
  expect([stranger.messages, stranger.shown]).toEqual([[], []]);
});

it('shows repeated answers, even if the messages have no IDs', async () => {
  // Replaces only `Date`, so the time stands still while the timers behind `expect.poll` keep
  // running.
  vi.useFakeTimers({ toFake: ['Date'] });
  const channelId = 'repeated';
  const tabs = [await openTab({ channelId }), await openTab({ channelId })];
  for (const text of ['I found no visits', 'I found no leads', 'I found no leads']) {
    for (const { say } of tabs) say(text);
  }
  // Tabs receive each other's messages in order. When these two have arrived, so have all copies of the answers.
  await tabs[0]?.conversation.send('Thanks');
  await tabs[1]?.conversation.send('Bye');
  // Three answers plus "Thanks" and "Bye".
  await expect.poll(() => tabs.map(({ shown }) => shown.length)).toEqual([5, 5]);
  for (const { shown } of tabs) {
    expect(shown.slice(0, 3)).toEqual(['I found no visits', 'I found no leads', 'I found no leads']);
  }
});

it('answers automatically while the assistant is slow, but never in place of a human agent', async () => {
  vi.useFakeTimers();
  const { conversation, say, shown } = await openTab({ enableDefaultClientResponse: true, enableTabsSync: false });
  const { defaultGreetingMessage: greeting, defaultWaitMessage: wait, defaultSorryMessage: sorry } = englishStrings;
  await conversation.send('Hello');
  await vi.advanceTimersByTimeAsync(5_000);
  expect(shown.splice(0)).toEqual(['Hello', greeting]);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(shown.splice(0)).toEqual([wait, wait, wait, wait, wait, sorry]);

  // The conversation is already under way, so no greeting appears this time.
  await conversation.send('Well?');
  await vi.advanceTimersByTimeAsync(12_000);
  say('Here I am', { source: 'AGENT' });
  // The agent's message has turned automatic responses off, so this one doesn't start them.
  await conversation.send('At last');
  await vi.advanceTimersByTimeAsync(100_000);
  expect(shown).toEqual(['Well?', wait, 'Here I am', 'At last']);
});

const text = { type: 'text', text: 'changed' } as const;

// The last column is the text that must be sent, or undefined if the delegate cancels the message.
it.each<[string, ChatDelegate, MessageInput, string | undefined]>([
  ['can change a text', { beforeSend: () => ({ messagePayload: text }) }, 'Hello', 'changed'],
  ['can cancel a text', { beforeSend: () => undefined }, 'Hello', undefined],
  [
    'is not called for a postback',
    { beforeSend: () => undefined },
    { type: 'postback', text: 'Yes', postback: 1 },
    'Yes',
  ],
  [
    'cannot make a message invalid',
    { beforeSend: () => ({ messagePayload: { ...text, text: '' } }) },
    'Hello',
    'Hello',
  ],
  [
    'cannot block a message by throwing',
    {
      beforeSend: () => {
        throw new Error('A broken delegate');
      },
    },
    'Hello',
    'Hello',
  ],
])('a `beforeSend` delegate %s', async (_, delegate, input, expected) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { conversation, messages } = await openTab({ delegate });
  // Undefined if the message was sent, otherwise the error's message.
  const failure = await conversation.send(input).catch((error: Error) => error.message);
  expect([failure, messages]).toEqual(expected ? [undefined, [`sent ${expected}`]] : ['MessageInvalid', []]);
  log.mockRestore();
});
