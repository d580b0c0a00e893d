import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import type { ConversationMessage, MessageInput } from '../core/messages.ts';
import { generateEventDispatcher } from '../events.ts';
import { createCore } from '../sdk/createCore.ts';
import { mergeSettings } from '../sdk/mergeSettings.ts';
import type { ChatDelegate, ChatSettings } from '../sdk/settings.ts';
import { englishStrings } from '../sdk/strings.ts';
import { Conversation } from './conversation.ts';
import { ConversationHistory } from './history.ts';
import type { ConversationRenderer } from './renderer.ts';

afterEach(() => void vi.useRealTimers());

const textOf = ({ messagePayload: payload }: ConversationMessage) => ('text' in payload ? payload.text : payload.type);

/** A tab in which Ann talks to the assistant. */
async function openTab(given: Partial<ChatSettings> = {}, phone = new SimulatedPhone()) {
  const sockets: ServerSocket[] = [];
  phone.sockets.answer((socket) => {
    sockets.push(socket);
    socket.accept();
  });
  const platform = await phone.start();
  const settings = mergeSettings({ URI: 'assistant.test', channelId: 'tabs', userId: 'ann', ...given }, ['en']);
  const core = createCore(settings, platform, {});
  const events = generateEventDispatcher(() => {});
  const told: string[] = [];
  events.bind('message:sent', (message) => told.push(`sent ${textOf(message)}`));
  events.bind('message:received', (message) => told.push(`received ${textOf(message)}`));
  const shown: string[] = [];
  const renderer: ConversationRenderer = {
    showMessages: (messages) => shown.push(...messages.map((message) => `${textOf(message)}`)),
    clear: () => shown.splice(0),
    setTyping: () => {},
    setConnectionState: () => {},
    showConnectionError: () => {},
    prepareToSend: () => {},
    showNotice: () => {},
    showUpload: () => {},
    endUpload: () => {},
    setLocating: () => {},
    setRecording: () => {},
    setRecognizedText: () => {},
    showFrequencies: () => {},
    setStrings: () => {},
  };
  const { name, userId, messageCacheSizeLimit: limit } = settings;
  const history = new ConversationHistory({ name, userId, limit, store: platform.localStore });
  const onSessionEnd = vi.fn();
  const conversation = new Conversation({ settings, core, events, history, renderer, onSessionEnd }, englishStrings);
  onTestFinished(async () => {
    conversation.destroy();
    await core.destroy();
  });
  await core.connect();
  const say = (text: string, more: object = {}) =>
    sockets.at(-1)?.send(JSON.stringify({ source: 'BOT', messagePayload: { type: 'text', text }, ...more }));
  return { conversation, core, history, onSessionEnd, say, shown, sockets, told };
}

it('shows the same conversation in all tabs of a user', async () => {
  const [first, second] = [await openTab(), await openTab()];
  const stranger = await openTab({ userId: 'bob' });
  await first.conversation.send('Hello');
  await first.conversation.send('Psst', { hidden: true });
  // The server sends its messages to every tab.
  for (const tab of [first, second]) tab.say('Good morning', { msgId: 'm1' });
  first.say('Only here', { msgId: 'm2' });
  await expect.poll(() => second.shown).toHaveLength(3);
  expect(second.shown.toSorted()).toEqual(['Good morning', 'Hello', 'Only here']);
  expect(second.told.filter((event) => event === 'sent Hello')).toHaveLength(1);
  expect(first.shown).toEqual(['Hello', 'Good morning', 'Only here']);

  first.conversation.clear();
  await expect.poll(() => second.shown).toEqual([]);
  first.sockets[0]?.send('{"source":"BOT","messagePayload":{"type":"sessionClosed"}}');
  await expect.poll(() => second.onSessionEnd.mock.calls).toHaveLength(1);
  expect([stranger.told, stranger.shown]).toEqual([[], []]);
});

it('answers by itself while the assistant is slow, but never for a person', async () => {
  vi.useFakeTimers();
  const { conversation, say, shown } = await openTab({ enableDefaultClientResponse: true, enableTabsSync: false });
  const { defaultGreetingMessage: greeting, defaultWaitMessage: wait, defaultSorryMessage: sorry } = englishStrings;
  await conversation.send('Hello');
  await vi.advanceTimersByTimeAsync(5_000);
  expect(shown.splice(0)).toEqual(['Hello', greeting]);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(shown.splice(0)).toEqual([wait, wait, wait, wait, wait, sorry]);

  await conversation.send('Well?');
  await vi.advanceTimersByTimeAsync(12_000);
  say('Here I am', { source: 'AGENT' });
  await conversation.send('At last');
  await vi.advanceTimersByTimeAsync(100_000);
  expect(shown).toEqual(['Well?', wait, 'Here I am', 'At last']);
});

const text = { type: 'text', text: 'changed' } as const;

it.each<[string, ChatDelegate, MessageInput, string | undefined]>([
  ['may change a text', { beforeSend: () => ({ messagePayload: text }) }, 'Hello', 'changed'],
  ['may stop a text', { beforeSend: () => undefined }, 'Hello', undefined],
  ['has no say in a postback', { beforeSend: () => undefined }, { type: 'postback', text: 'Yes', postback: 1 }, 'Yes'],
  ['cannot break a message', { beforeSend: () => ({ messagePayload: { ...text, text: '' } }) }, 'Hello', 'Hello'],
  [
    'may fail',
    {
      beforeSend: () => {
        throw new Error('A broken delegate');
      },
    },
    'Hello',
    'Hello',
  ],
])('a delegate %s', async (_, delegate, input, expected) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { conversation, told } = await openTab({ delegate });
  const failure = await conversation.send(input).catch((error: Error) => error.message);
  expect([failure, told]).toEqual(expected ? [undefined, [`sent ${expected}`]] : ['MessageInvalid', []]);
  log.mockRestore();
});
