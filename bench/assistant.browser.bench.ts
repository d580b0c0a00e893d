import view from 'app/screens/chatbot/view.html?raw';
import ChatbotViewModel from 'app/screens/chatbot/viewModel.ts';
import { VkRouter } from 'app/shell/router.ts';
import { screenLoader } from 'app/shell/screens.ts';
import { bindNodes } from 'kxs/kxbinding';
import { SimulatedPhone } from 'platform/simulated';
import { bot, startCore, state } from 'vkcore';
import { measure } from './harness.ts';
import 'app/theme/index.css';
import 'kxs/kxmodule';

const { store } = state;

class EmptyViewModel {
  dispose(): void {}
}

function message(index: number): bot.BotMessage {
  if (index % 2 === 0) return Object.assign(new bot.BotMessage(), { payload: { text: `Show me account ${index}` } });
  const userAction = Object.assign(new bot.MessageUserAction(bot.BotUserActionType.DISPLAY_MESSAGE), {
    message: 'greeting',
  });
  return Object.assign(new bot.BotMessage(), { isBot: true, userAction, payload: { text: `Here is ${index}.` } });
}

interface Conversation {
  readonly host: HTMLElement;
  end(): void;
}

/** Counts the messages whose text is on the page. Their entries appear a moment earlier. */
const countIn = (host: HTMLElement) => host.getElementsByClassName('bot-bubble').length;

/**
 * Resolves when this many messages are visible. Uses an observer, because browsers delay timers for longer than a
 * message may take.
 */
function untilShown(host: HTMLElement, count: number): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (countIn(host) < count) return;
      observer.disconnect();
      resolve();
    };
    const observer = new MutationObserver(check);
    observer.observe(host, { childList: true, subtree: true });
    check();
  });
}

async function openChat(length: number): Promise<Conversation> {
  const runtime = startCore(await new SimulatedPhone().start());
  runtime.provide(screenLoader, async () => ({ view: '', ViewModel: EmptyViewModel }));
  const router = VkRouter.getInstance();
  await router.navigate('chatbot');
  for (let index = 0; index < length; index++) store.dispatch(bot.addBotMessageSuccess(message(index)));
  const host = document.createElement('main');
  host.innerHTML = '<kx-module config="[[config]]"></kx-module>';
  document.body.append(host);
  const viewModel = new ChatbotViewModel({ router, localStore: router.localStore });
  const unbind = bindNodes(host, { $data: { config: { view, viewModel } } });
  await untilShown(host, length);
  // Waits for the layout of the whole conversation, which isn't part of the measurement.
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  return {
    host,
    end() {
      unbind();
      host.remove();
      runtime.end();
    },
  };
}

const addedCount = 10;

/** Adds messages one by one, each after the layout of the previous one. */
async function addMessages({ host }: Conversation): Promise<number> {
  let height = 0;
  for (let index = 0; index < addedCount; index++) {
    const count = countIn(host);
    store.dispatch(bot.addBotMessageSuccess(message(index)));
    await untilShown(host, count + 1);
    height += host.offsetHeight;
  }
  return height;
}

// The limit is 4 ms for each message, since a phone that is four times as slow has 16 ms for a frame. Baseline: a
// conversation that has just begun.
measure({
  name: 'assistant/10 new messages in a conversation of 500',
  rounds: 7,
  prepare: (side) => openChat(side === 'work' ? 500 : 10),
  work: addMessages,
  baseline: addMessages,
  cleanUp: (conversation) => conversation.end(),
  limit: addedCount * 4,
});
