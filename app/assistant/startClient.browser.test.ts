/*
 * Runs the assistant's client against a simulated phone whose server side is scripted here. Before
 * each test, a new phone and runtime are set up, and the server's sockets and the texts it
 * receives are collected in shared lists. The tests then send, cut the network or log out, and
 * check those lists and the store.
 */
import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { bot, type Runtime, services, startCore, state } from 'vkcore';
import { EVENTS } from '../shell/lifeCycleEvents.ts';
import { BotInitializationService } from './startClient.ts';

let phone: SimulatedPhone;
let runtime: Runtime;
let sockets: ServerSocket[];
let messages: string[];

const textIn = (data: unknown): string | undefined => JSON.parse(`${data}`).messagePayload?.text;
const getMessages = () => state.store.getState().bot.messages;

beforeEach(async () => {
  [sockets, messages] = [[], []];
  phone = new SimulatedPhone();
  phone.sockets.answer((socket) => {
    sockets.push(socket);
    socket.onMessage = (data) => {
      const text = textIn(data);
      if (text) messages.push(text);
    };
    // Accepted only after `onMessage` is set, because pending messages are sent as soon as the
    // connection opens.
    socket.accept();
  });
  runtime = startCore(await phone.start());
  // Without a `serverUrl`, `initSdk` throws before it creates a client.
  vi.spyOn(services.AppSettingsProvider.prototype, 'getBotChannelIdAndServerUrl').mockResolvedValue({
    serverUrl: 'assistant.test',
    channelId: 'sales',
  });
});

afterEach(() => {
  vi.restoreAllMocks();
  runtime.end();
});

it('sends all messages that were written while disconnected', async () => {
  const client = BotInitializationService.getInstance();
  // Not awaited here: both promises stay pending until the connection opens, so awaiting them
  // would block the test.
  const [first, last] = [client.sendMessage('accounts'), client.sendMessage('tasks')];
  // The first call sets the state to Connecting before it first waits, so the second returns at
  // once and only one socket opens.
  await Promise.all([client.ensureConnected(), client.ensureConnected()]);
  expect(await Promise.all([first, last])).toEqual([true, true]);
  expect(messages).toEqual(['accounts', 'tasks']);
  expect(sockets).toHaveLength(1);
  expect(getMessages()?.isInitialized).toBe(true);
});

it('stops waiting for an answer when the connection is lost', async () => {
  const client = BotInitializationService.getInstance();
  await client.ensureConnected();
  await state.store.dispatch(bot.addUserMessage({ payload: 'accounts' }, client));
  expect(getMessages()).toMatchObject({ waitingForResponse: true });
  phone.network.goOffline();
  await vi.waitFor(() => expect(getMessages()).toMatchObject({ waitingForResponse: false, isInitialized: false }));
  await vi.waitFor(() => expect(getMessages()?.data?.at(-1)).toMatchObject({ errorCode: 'REMOTE_FETCH_FAILED' }));
  phone.network.goOnline();
  // Nothing calls `ensureConnected` again; the existing client reconnects by itself.
  await vi.waitFor(() => expect(getMessages()?.isInitialized).toBe(true));
});

it("disconnects when the user logs out, and drops answers that it hasn't processed yet", async () => {
  const client = BotInitializationService.getInstance();
  await client.ensureConnected();
  const saveHistory = vi.spyOn(bot.BotProvider.prototype, 'saveChatHistory');
  const extensions = { payload: JSON.stringify({ query: 'hello', entityMatches: {} }) };
  const payload = { type: 'text', text: '', channelExtensions: extensions };
  sockets[0]?.send(JSON.stringify({ source: 'BOT', messagePayload: payload }));
  // Follows the answer without an `await`, so the session's signal is aborted before the queued
  // `#answer` checks it.
  document.dispatchEvent(new CustomEvent(EVENTS.LOGOUT_COMPLETE));
  await vi.waitFor(() => expect(phone.sockets.count).toBe(0));
  expect(saveHistory).not.toHaveBeenCalled();
  await client.ensureConnected();
  expect(sockets).toHaveLength(2);
});
