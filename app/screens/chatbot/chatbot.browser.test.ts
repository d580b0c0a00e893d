/*
 * Runs the chat's view model against the real core, on a simulated phone whose sockets are
 * accepted and with fixed bot settings. Before a test starts, the screen has finished loading and
 * its field accepts text. Tests act through the view model, the store or the phone, and read the
 * result from observables with `peek`. What passes through the store is built asynchronously, so
 * most expectations wait for it.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { bot, type Runtime, services, startCore, state } from 'vkcore';
import type { BotMessageItem } from '../../kestrix-composites/kx-vkm/bot-message/index.ts';
import { VkRouter } from '../../shell/router.ts';
import { screenLoader } from '../../shell/screens.ts';
import { assistantForm, setMessageToBot } from '../../templates/suggestions/assistantHandover.ts';

import ChatbotViewModel from './viewModel.ts';

let phone: SimulatedPhone;
let runtime: Runtime;
let screen: ChatbotViewModel;

/**
 * Stands in for the screens that the router loads, so that navigating creates no second chat next
 * to the one under test.
 */
class EmptyViewModel {
  dispose(): void {}
}

/**
 * A label wins over the payload, and an entry with neither gives a falsy value instead of a text.
 */
const textsOf = (entries: readonly BotMessageItem[]) =>
  entries.map(({ data }) => ('displayLabel' in data && data.displayLabel) || ('payload' in data && data.payload));
const getShownTexts = () => textsOf(screen.shownMessages.peek());

beforeEach(async () => {
  phone = new SimulatedPhone();
  phone.sockets.answer((socket) => socket.accept());
  runtime = startCore(await phone.start());
  runtime.provide(screenLoader, async () => ({ view: '', ViewModel: EmptyViewModel }));
  vi.spyOn(services.AppSettingsProvider.prototype, 'getBotChannelIdAndServerUrl').mockResolvedValue({
    serverUrl: 'assistant.test',
    channelId: 'sales',
  });
  // Navigation comes first because the constructor reads the id of the router's current state.
  const router = VkRouter.getInstance();
  await router.navigate('chatbot');
  screen = new ChatbotViewModel({ router, localStore: router.localStore });
  screen.connected();
  await vi.waitFor(() => expect([screen.loading.peek(), screen.canWrite.peek()]).toEqual([false, true]));
});

afterEach(() => {
  // Ends the visit while the core still runs, since its cleanup belongs to that core.
  screen.disconnected();
  vi.useRealTimers();
  vi.restoreAllMocks();
  runtime.end();
});

function answer(text: string): bot.BotMessage {
  const userAction = Object.assign(new bot.MessageUserAction(bot.BotUserActionType.DISPLAY_MESSAGE), {
    message: 'choose_one',
  });
  return Object.assign(new bot.BotMessage(), { isBot: true, userAction, payload: { text } });
}

it('shows a message when an answer is slow, and the answer when it arrives', async () => {
  // Has to precede the submission, so that the timeout for late answers is created on the fake
  // clock. Intervals stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  screen.submitMessage('`accounts` in `Cork`');
  await vi.waitFor(() => expect(screen.waitingForResponse.peek()).toBe(true));
  vi.advanceTimersByTime(30_000);
  expect(screen.waitingForResponse.peek()).toBe(false);
  expect(getShownTexts().slice(-2)).toEqual(['accounts` in `Cork`', expect.stringContaining('longer than usual')]);
  // One more message in the store removes the app's own notice, so the answer directly follows the
  // question.
  state.store.dispatch(bot.addBotMessageSuccess(answer('Two of them.')));
  await vi.waitFor(() => expect(getShownTexts().slice(-2)).toEqual(['accounts` in `Cork`', 'Two of them.']));
});

it('returns the focus to the text field after a lost connection, so that Enter sends the text', async () => {
  const page = document.createElement('div');
  page.innerHTML = '<div id="chat-container"></div><input id="chat-input-text">';
  document.body.append(page);
  const input = page.querySelector('input');
  // The screen was connected without a page, so it is connected again with one in which it can
  // find the field.
  screen.disconnected();
  screen.connected([page]);
  input?.focus();
  phone.network.goOffline();
  await vi.waitFor(() => expect(screen.canWrite.peek()).toBe(false));
  // The view disables the field, which then loses the focus.
  if (input) input.disabled = true;
  await vi.waitFor(() => expect(document.activeElement).toBe(document.body));
  phone.network.goOnline();
  // No view is bound here that could enable the field again, so the view model has to do that
  // before focusing it.
  await vi.waitFor(() => expect(document.activeElement).toBe(input));
  page.remove();
});

it("explains why the microphone doesn't work", async () => {
  phone.permissions.answer('microphone', 'denied');
  screen.toggleVoice();
  await vi.waitFor(() => expect(getShownTexts().at(-1)).toContain('can’t hear you'));
  expect(screen.voice.isRecording.peek()).toBe(false);
});

it('tells the assistant that a form was saved, even if the user returned to the chat before that', async () => {
  // The chat is already open, so this handover arrives through `follow` and not through `take`.
  assistantForm.put({ type: 'create', resource: 'tasks' }, 'edit-1');
  setMessageToBot(true, undefined, 'edit-1');
  const getMessages = () => state.store.getState().bot.messages?.data;
  await vi.waitFor(() => expect(getMessages()?.at(-1)).toMatchObject({ userAction: { message: 'create_save' } }));
});
