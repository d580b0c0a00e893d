/*
 * Tests the client through the methods and events that a host uses, with a simulated phone in
 * place of the network, storage and speech. Most tests call `start`, which creates a client
 * without connecting it, answers its sockets and records frames and events. They then act as the
 * host, the assistant or the network, and compare what was recorded. Time is fake, so pending work
 * runs when a test awaits it or advances the timers, often by 0 ms.
 */
import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { ConversationMessage } from '../core/messages.ts';
import { createTestRecognition } from '../core/recognition.testing.ts';
import type { ChatServices } from './createCore.ts';
import { mergeSettings } from './mergeSettings.ts';
import type { ChatSettings } from './settings.ts';
import { WebSDK } from './webSdk.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Falls back to the type, so a text message without a text shows up as "text" in the expected
 * lists.
 */
const textOf = ({ messagePayload: payload }: ConversationMessage) => ('text' in payload ? payload.text : payload.type);
const skillMessage = (text: string, more: object = {}) =>
  JSON.stringify({ source: 'BOT', messagePayload: { type: 'text', text }, ...more });

/**
 * Tests that need several clients on one phone call this once and pass the promise to each
 * `start`. Those clients then share storage, voices and network.
 */
async function startPhone() {
  const phone = new SimulatedPhone();
  return { phone, platform: await phone.start() };
}

/**
 * The default for `device` is evaluated on each call, so tests that don't pass one get a phone of
 * their own. `settings` are spread last and can override the defaults below, such as
 * `enableTabsSync`.
 */
async function start(settings: Partial<ChatSettings> = {}, services?: ChatServices, device = startPhone()) {
  const { phone, platform } = await device;
  const sockets: ServerSocket[] = [];
  const sent: unknown[] = [];
  phone.sockets.answer((socket) => {
    sockets.push(socket);
    socket.onMessage = (data) => sent.push(JSON.parse(`${data}`));
    socket.accept();
  });
  const client = new WebSDK(
    {
      URI: 'assistant.test',
      channelId: 'c1',
      enableHeadless: true,
      enableSpeech: true,
      enableTabsSync: false,
      ...settings,
    },
    platform,
    services,
  );
  /** Names of events, and states: 0 is connecting, 1 open, 2 closing and 3 closed. */
  const events: string[] = [];
  // The listeners are added before a test can connect, so the first connection is recorded from
  // its start.
  client.on('ready', () => events.push('ready'));
  client.on('networkstatuschange', (state) => events.push(`${state}`));
  client.on('message:sent', (message) => events.push(`sent ${textOf(message)}`));
  client.on('message:received', (message) => events.push(`received ${textOf(message)}`));
  client.on('chatend', () => events.push('chatend'));
  /** Returns the events since the last call. */
  const take = () => events.splice(0);
  /** Sends a frame through the assistant's latest socket. */
  const say = (frame: string) => sockets.at(-1)?.send(frame);
  return { client, phone, platform, sockets, sent, take, say };
}

// The columns are the conversation's language, the user's locale and the expected result. The
// user's region counts if the language matches, as with "en-IN". Otherwise the language's own
// default is used, even for "ES" in upper case. With null there is no language to look up, and the
// result comes from the default settings.
it.each([
  ['en', 'en-IN', 'en-in'],
  ['en', 'de-DE', 'en-us'],
  ['ES', 'en-GB', 'es-es'],
  [null, 'de-DE', 'en-us'],
])('for a conversation in %s and a user from %s, the speech locale is %s', (primary, home, speechLocale) => {
  expect(mergeSettings({ URI: 'assistant.test', multiLangChat: { primary } }, [home])).toMatchObject({ speechLocale });
});

it('reports "ready" only once, and reconnects with the network until the host disconnects', async () => {
  const { client, phone, take } = await start();
  phone.network.goOffline();
  phone.network.goOnline();
  // Before the first `connect`, a returning network must not open a connection.
  expect(take()).toEqual([]);
  await client.connect();
  expect(take()).toEqual(['0', '1', 'ready']);

  phone.network.goOffline();
  await vi.advanceTimersByTimeAsync(0);
  // Just the last state is compared, so the test doesn't fix which states come before it when the
  // network fails.
  expect(take().slice(-1)).toEqual(['3']);
  phone.network.goOnline();
  await vi.advanceTimersByTimeAsync(0);
  // The client reconnects by itself, and "ready" isn't repeated.
  expect(take()).toEqual(['0', '1']);

  await client.disconnect();
  phone.network.goOffline();
  phone.network.goOnline();
  await vi.advanceTimersByTimeAsync(0);
  // No "0" follows, so the returning network doesn't undo the host's `disconnect`.
  expect(take()).toEqual(['2', '3']);
});

it('rejects while offline, and connects when the network is back', async () => {
  const { client, phone, take } = await start();
  phone.network.goOffline();
  await expect(client.connect()).rejects.toThrow('NetworkOffline');
  // "ready" is reported although the attempt failed, so hosts can't take it as a sign of an open
  // connection.
  expect(take()).toEqual(['ready']);
  phone.network.goOnline();
  await vi.advanceTimersByTimeAsync(0);
  // The rejected call is still remembered: the client connects without another call once the
  // network is back.
  expect(take()).toEqual(['0', '1']);
});

it('closes the old connection immediately when another user connects', async () => {
  const { client, sockets, phone } = await start({ userId: 'ann' });
  await client.connect();
  await client.connect({ userId: 'ann' });
  // Connecting again as the same user keeps the open socket.
  expect(sockets).toHaveLength(1);
  await client.connect({ userId: 'bob' });
  // A count of 1 after two sockets were created shows that the first one is already closed.
  expect([phone.sockets.count, new URL(sockets[1]?.url ?? '').searchParams.get('userId')]).toEqual([1, 'bob']);

  const opened = client.connect({ userId: 'cyd' });
  // Both start in the same turn, so the rejection of `opened` has a handler before it happens.
  // Awaiting `disconnect` first could leave it unhandled.
  await Promise.all([client.disconnect(), expect(opened).rejects.toThrow('ConnectionExplicitClose')]);
  expect(phone.sockets.count).toBe(0);
});

it("exchanges messages, and sends the user's profile", async () => {
  const { client, sent, take, say } = await start({ userId: 'ann' });
  await expect(client.sendMessage('Too early')).rejects.toThrow('ConnectionNone');
  await client.connect();
  await client.updateUser({ profile: { webChannelType: 'vkmobile' } });
  // Drops the events of connecting, so that the list below starts with the messages.
  take();
  await client.sendMessage('Hello');
  await expect(client.sendMessage('')).rejects.toThrow('MessageInvalid');
  // A hidden message is sent and reported like others, but the history below doesn't contain it.
  await client.sendMessage('Psst', { hidden: true });
  say(skillMessage('Good morning'));
  // A frame without a message payload is ignored, while the next one, a text message that lacks
  // its text, is still reported.
  say('{"error":"no message"}');
  say(JSON.stringify({ source: 'BOT', messagePayload: { type: 'text' } }));
  expect(take()).toEqual(['sent Hello', 'sent Psst', 'received Good morning', 'received text']);
  // The rejected messages are absent: neither the early one nor the empty one reached the socket.
  expect(sent).toEqual([
    { profile: { webChannelType: 'vkmobile' }, sdkMetadata: { version: '22.06' } },
    { messagePayload: { type: 'text', text: 'Hello' }, sdkMetadata: { version: '22.06' }, userId: 'ann' },
    { messagePayload: { type: 'text', text: 'Psst' }, sdkMetadata: { version: '22.06' }, userId: 'ann' },
  ]);
  expect(client.getConversationHistory().messages.map(textOf)).toEqual(['Hello', 'Good morning', 'text']);
});

it('stores messages on the phone only for users with a permanent id', async () => {
  const device = startPhone();
  const { client, platform, say } = await start({}, undefined, device);
  await client.connect();
  say(skillMessage('The budget of Creamery is 5 M'));
  expect(client.getConversationHistory().messagesCount).toBe(1);
  // Without a `userId` from the host, the client makes up an id, so the message is in its history
  // but not in the phone's storage.
  expect(platform.localStore.keys()).toEqual([]);

  const signedIn = await start({ userId: 'ann' }, undefined, device);
  await signedIn.client.connect();
  signedIn.say(skillMessage('Hello Ann'));
  // Stands for a page that was loaded again. It reads the stored history without connecting.
  const restarted = await start({ userId: 'ann' }, undefined, device);
  expect(restarted.client.getConversationHistory().messages.map(textOf)).toEqual(['Hello Ann']);
  client.clearAllConversationsHistory();
  // The first client, whose user is another one, clears Ann's messages too. The running client of
  // Ann notices it, as its count drops to 0.
  expect([platform.localStore.keys(), restarted.client.getConversationHistory().messagesCount]).toEqual([[], 0]);
});

it('ends the conversation when the server does', async () => {
  const { client, sent, take, say } = await start();
  await client.connect();
  take();
  await client.endChat();
  // `endChat` resolves once the request is sent. The connection stays open until the assistant
  // confirms with "sessionClosed".
  expect(sent).toMatchObject([{ messagePayload: { type: 'closeSession' } }]);
  say(JSON.stringify({ source: 'BOT', messagePayload: { type: 'sessionClosed' } }));
  await vi.advanceTimersByTimeAsync(0);
  // "chatend" comes after closing has begun and before the socket is closed.
  expect(take()).toEqual(['sent closeSession', 'received sessionClosed', '2', 'chatend', '3']);
  expect(client.isConnected()).toBe(false);
});

it('reports recognized speech, and adds the id of the recording to the message', async () => {
  const { recognition, emitResult } = createTestRecognition();
  // Spied on before the client exists, so that no call is missed.
  const setAddress = vi.spyOn(recognition, 'setAddress');
  const { client, sent } = await start({}, { recognition });
  const onEvent = vi.fn();
  await expect(client.startVoiceRecording(onEvent, vi.fn())).rejects.toThrow('ConnectionNone');
  await client.connect({ userId: 'ann' });
  // The user comes from `connect` and the channel from the settings, so speech recognition follows
  // a change of user.
  expect(setAddress).toHaveBeenCalledWith(expect.objectContaining({ channelId: 'c1', userId: 'ann' }));
  await client.startVoiceRecording(onEvent, vi.fn());
  const message = { event: 'finalResult', nbest: [{ utterance: 'Hello', score: 1 }] } as const;
  emitResult({ requestId: 'r1', type: 'final', text: 'Hello', message });
  emitResult({ requestId: '', type: 'error', text: 'RecognitionNoAPI' });
  // The error result carries no `message`, so the callback receives undefined for it.
  expect(onEvent.mock.calls).toEqual([[message], [undefined]]);
  await client.sendMessage('Hello');
  // The same text again shows that the id belongs to one message and is used up by the first.
  await client.sendMessage('Hello');
  expect(sent).toMatchObject([{ sdkMetadata: { speechId: 'r1' } }, { sdkMetadata: { version: '22.06' } }]);
  // Needed in addition, because `toMatchObject` ignores extra properties.
  expect(sent[1]).not.toHaveProperty('sdkMetadata.speechId');
});

it("speaks the user's language until the host selects an available voice", async () => {
  const device = startPhone();
  const { speech } = (await device).phone;
  const voice = (lang: string, name: string) => ({ lang, name, default: false, localService: true });
  speech.setVoices([voice('en-US', 'Sam'), voice('de-DE', 'Anna'), voice('fr-FR', 'Luc')]);
  // Audio responses aren't enabled here, so the voice methods fail although the phone has voices.
  const silent = await start({}, undefined, device);
  await expect(silent.client.setTTSVoice([{ lang: 'de-DE' }])).rejects.toThrow('Text-to-speech is not available.');
  expect(() => silent.client.getTTSVoice()).toThrow('Text-to-speech is not available.');

  const { client } = await start({ enableBotAudioResponse: true }, undefined, device);
  await vi.advanceTimersByTimeAsync(0);
  expect(client.getTTSVoice()?.name).toBe('Sam');
  client.setSpeechLocale('de-DE');
  await vi.advanceTimersByTimeAsync(0);
  expect(client.getTTSVoice()?.name).toBe('Anna');
  // A single preference is accepted as well as a list.
  await client.setSkillVoices({ lang: 'fr-FR' });
  client.speakTTS('Bonjour');
  expect(speech.latest).toMatchObject({ text: 'Bonjour', voice: { name: 'Luc' } });
  expect(await client.getTTSVoices()).toHaveLength(3);

  // Has all five functions that `isSpeechOutput` looks for. Without one of them, the service would
  // be treated like undefined.
  const customService = {
    speak: vi.fn(),
    cancel: vi.fn(),
    getVoice: () => undefined,
    getVoices: async () => [voice('es-ES', 'Eva')],
    setVoice: vi.fn(),
  };
  await client.setTTSService(customService);
  // The preferred "fr-FR" isn't among this service's voices, so the preferences fall back to the
  // speech locale set above, in lower case. The service gets it even though its one voice is
  // Spanish.
  expect(customService.setVoice).toHaveBeenCalledWith([{ lang: 'de-de' }]);
  client.speakTTS('Hola');
  expect(customService.speak).toHaveBeenCalledWith('Hola');
  await client.setTTSService(undefined);
  await expect(client.getTTSVoices()).rejects.toThrow('TtsNotAvailable');
});

it('reads answers aloud in the selected language, and is silent while the language is unknown', async () => {
  const device = startPhone();
  const { speech } = (await device).phone;
  const voice = (lang: string, name: string) => ({ lang, name, default: false, localService: true });
  // Luc comes before Zoé, so choosing the first French voice would fail the test.
  speech.setVoices([voice('en-US', 'Sam'), voice('fr-FR', 'Luc'), voice('fr-FR', 'Zoé'), voice('de-DE', 'Anna')]);
  const skillVoices = [{ lang: 'fr-FR', name: 'Zoé' }];
  const { client, say } = await start(
    { enableBotAudioResponse: true, initBotAudioMuted: false, skillVoices },
    undefined,
    device,
  );
  await client.connect();
  for (const language of ['fr', 'de', null]) {
    client.setPrimaryChatLanguage(language);
    await vi.advanceTimersByTimeAsync(0);
    say(skillMessage(`In ${language}`));
    // For null, the latest utterance is still the one from the round before: "In null" arrives but
    // isn't spoken.
    const expected = language === 'fr' ? ['In fr', 'Zoé'] : ['In de', 'Anna'];
    expect([speech.latest?.text, speech.latest?.voice.name]).toEqual(expected);
  }
  await client.destroy();
});

it('leaves no sockets, timers or listeners behind, whenever it is destroyed', async () => {
  const device = startPhone();
  const { network } = (await device).platform;
  // Taken before the spy replaces the method, or the mock would call itself. It is bound because
  // it is later called without its object.
  const originalOnChange = network.onChange.bind(network);
  let listenerCount = 0;
  vi.spyOn(network, 'onChange').mockImplementation((listener) => {
    const stopListening = originalOnChange(listener);
    listenerCount++;
    return () => {
      listenerCount--;
      stopListening();
    };
  });
  const channels = new Set<BroadcastChannel>();
  class CountedChannel extends BroadcastChannel {
    constructor(name: string) {
      super(name);
      channels.add(this);
    }
    override close(): void {
      super.close();
      channels.delete(this);
    }
  }
  // The client looks up the global class when it opens a channel, so from here on its channels are
  // counted.
  vi.stubGlobal('BroadcastChannel', CountedChannel);
  // Runs even if an expectation fails, so other tests don't get the counting class.
  onTestFinished(() => void vi.unstubAllGlobals());
  const onDestroy = vi.fn();
  for (let round = 0; round < 100; round++) {
    const { client, phone, take } = await start(
      { enableDefaultClientResponse: true, enableTabsSync: true },
      undefined,
      device,
    );
    const opened = client.connect().catch(() => {});
    // The rounds alternate between three situations: even ones destroy the client while it is
    // connecting, rounds 1, 5, 9 and so on while a message is being sent, and rounds 3, 7, 11 and
    // so on while the connection is idle.
    if (round % 2) await opened;
    const sending = round % 4 === 1 ? client.sendMessage('Hello').catch(() => {}) : undefined;
    client.on('destroy', onDestroy);
    const ended = client.destroy();
    // Discards events up to this point. The empty list expected at the end of the round then means
    // that nothing was reported after `destroy` was called.
    take();
    await Promise.all([opened, sending, ended]);
    // A listener left on the network would start a new connection here.
    phone.network.goOffline();
    phone.network.goOnline();
    await vi.advanceTimersByTimeAsync(0);
    await expect(client.connect()).rejects.toThrow('ConnectionExplicitClose');
    expect([phone.sockets.count, vi.getTimerCount(), listenerCount, channels.size, take()]).toEqual([0, 0, 0, 0, []]);
  }
  // One call per round, so `destroy` is reported once for each client.
  expect(onDestroy).toHaveBeenCalledTimes(100);
});

it("uses older icon settings if `icons` doesn't contain the icon", () => {
  const settings = {
    URI: 'assistant.test',
    botIcon: 'old.png',
    closeIcon: 'minus.png',
    logoIcon: '',
    icons: { avatarBot: 'new.png' },
  };
  // `closeIcon` belongs to `collapse`, not to `close`. The empty `logoIcon` is kept, because
  // `mergeIcons` skips just undefined. `avatarBot` is in both, and the newer setting wins as it is
  // spread last.
  expect(mergeSettings(settings, ['en']).icons).toEqual({ avatarBot: 'new.png', collapse: 'minus.png', logo: '' });
});

it('warns about a missing argument, and does nothing', async () => {
  const { client, sent } = await start();
  const calls = vi.spyOn(console, 'warn').mockReturnValue();
  // The result is false itself, not a promise, so there is nothing to await.
  expect(client.sendMessage()).toBe(false);
  expect(calls).toHaveBeenCalledWith('Parameter message was not passed for sendMessage call. No action processed.');
  expect(sent).toEqual([]);
});

it('supports opening and closing the chat without a window', async () => {
  const { client } = await start();
  const reported: string[] = [];
  client.on('widget:opened', () => reported.push('opened'));
  client.on('widget:closed', () => reported.push('closed'));
  client.on('unreadCount', () => reported.push('unread'));
  client.openChat();
  client.setAllMessagesAsRead();
  // Without a window the chat doesn't count as opened, although "widget:opened" is still reported.
  expect([client.isChatOpened(), client.getUnreadMessagesCount()]).toEqual([false, 0]);
  client.closeChat();
  expect(reported).toEqual(['opened', 'closed']);
  // Methods that need a window throw.
  expect(() => client.showTypingIndicator()).toThrow('headless');
  expect(() => client.setUserInputMessage('Hello')).toThrow('headless');
  expect(() => client.setUserInputPlaceholder('Ask me')).toThrow('headless');
  expect(() => client.setWebViewConfig({})).toThrow('headless');
});

it("the client's class can't be changed by scripts of the page", () => {
  const { EVENT, THEME, SPEECH_LOCALE } = WebSDK;
  // Freezing is shallow, so the objects that the class holds are checked one by one.
  expect([WebSDK, EVENT, THEME, SPEECH_LOCALE].map((each) => Object.isFrozen(each))).toEqual([true, true, true, true]);
});
