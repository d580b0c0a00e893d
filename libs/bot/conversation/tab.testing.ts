/*
 * Builds a working client on a simulated phone for tests: core, history, language selection and
 * conversation, joined to a window that only records. What the client transmits lands parsed in
 * `sent`, and `say` answers through the latest socket. Effects are read from `shown`, `messages`
 * and `take`. Each tab adds its teardown to a set shared by the module, which `closeTabs` works
 * through and empties.
 */
import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import type { ConversationMessage } from '../core/messages.ts';
import { generateEventDispatcher } from '../events.ts';
import { type ChatServices, createCore } from '../sdk/createCore.ts';
import { mergeSettings } from '../sdk/mergeSettings.ts';
import type { ChatSettings } from '../sdk/settings.ts';
import { Conversation } from './conversation.ts';
import { ConversationHistory } from './history.ts';
import { LanguageSelection } from './language.ts';
import type { ConversationRenderer } from './renderer.ts';

/**
 * Messages without text are represented by their type, so an uploaded file is recorded as "sent
 * attachment".
 */
const textOf = ({ messagePayload: payload }: ConversationMessage) => ('text' in payload ? payload.text : payload.type);

const openTabs = new Set<() => Promise<void>>();

/** Call this after each test. */
export async function closeTabs(): Promise<void> {
  for (const close of openTabs) await close();
  openTabs.clear();
}

/** Opens a tab in which the user "ann" talks to the assistant, with a window that records its calls. */
export async function openTab(overrides: Partial<ChatSettings> = {}, services: ChatServices = {}) {
  const phone = new SimulatedPhone();
  const sent: unknown[] = [];
  const sockets: ServerSocket[] = [];
  // This has to be in place before `core.connect()` below. Each accepted connection adds a socket,
  // so the last one is the current one.
  phone.sockets.answer((socket) => {
    sockets.push(socket);
    socket.onMessage = (data) => sent.push(JSON.parse(`${data}`));
    socket.accept();
  });
  const platform = await phone.start();
  // The random channel keeps tabs of different tests apart. A test whose tabs should reach each
  // other passes the same `channelId` to both.
  const settings = mergeSettings(
    { URI: 'assistant.test', channelId: crypto.randomUUID(), userId: 'ann', ...overrides },
    ['en'],
  );
  const core = createCore(settings, platform, services);
  const events = generateEventDispatcher(() => {});
  const messageEvents: string[] = [];
  events.bind('message:sent', (message) => messageEvents.push(`sent ${textOf(message)}`));
  events.bind('message:received', (message) => messageEvents.push(`received ${textOf(message)}`));
  const shown: string[] = [];
  /** Recorded calls to the window, with their arguments. Messages are in `shown`. */
  const calls: unknown[][] = [];
  // Puts the method's name before its arguments: `showNotice('x')` is recorded as `['showNotice',
  // 'x']`.
  const recordCall =
    (name: keyof ConversationRenderer | 'onSessionEnd') =>
    (...args: unknown[]) =>
      void calls.push([name, ...args]);
  const renderer: ConversationRenderer = {
    showMessages: (messages) => void shown.push(...messages.map((message) => `${textOf(message)}`)),
    // Empties the array in place, because the caller of `openTab` holds the same array.
    clear: () => void shown.splice(0),
    // Calls to this and the other empty methods leave no trace, so tests can compare the whole
    // result of `take` without listing them.
    setTyping: () => {},
    setConnectionState: () => {},
    showConnectionError: () => {},
    prepareToSend: () => {},
    showNotice: recordCall('showNotice'),
    showUpload: recordCall('showUpload'),
    endUpload: recordCall('endUpload'),
    setLocating: recordCall('setLocating'),
    setRecording: recordCall('setRecording'),
    setRecognizedText: recordCall('setRecognizedText'),
    showFrequencies: () => {},
    setStrings: recordCall('setStrings'),
  };
  const { name, userId, messageCacheSizeLimit: limit } = settings;
  const history = new ConversationHistory({ name, userId, limit, store: platform.localStore });
  const language = new LanguageSelection({ settings, core, events, store: platform.localStore, locales: ['en-GB'] });
  const conversation = new Conversation({
    settings,
    core,
    events,
    history,
    language,
    onSessionEnd: recordCall('onSessionEnd'),
  });
  conversation.showIn(renderer);
  // Registered before connecting, so that a tab whose connection fails is closed too. The
  // conversation is destroyed before the core that it uses.
  openTabs.add(async () => {
    conversation.destroy();
    await core.destroy();
  });
  await core.connect();
  /** Sends a message from the assistant. */
  const say = (text: string, more: object = {}) =>
    sockets.at(-1)?.send(JSON.stringify({ source: 'BOT', messagePayload: { type: 'text', text }, ...more }));
  // These names match the parts that `Uploads`, `SpeechInput`, `InitialMessages` and
  // `shareLocation` expect, so a test can pass the whole tab to them.
  const parts = { settings, core, events, conversation, language, renderer, geolocation: platform.geolocation };
  /** Returns the recorded calls since `take` was last called. */
  const take = () => calls.splice(0);
  return { ...parts, history, phone, say, sent, shown, sockets, take, messages: messageEvents };
}
