import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import type { ChatServices } from '../sdk/createCore.ts';
import type { ChatSettings } from '../sdk/settings.ts';
import { ChatWidget } from './chatWidget.ts';

const openWidgets = new Set<ChatWidget>();

/** Call this after each test. */
export async function closeWidgets(): Promise<void> {
  for (const widget of openWidgets) await widget.destroy();
  openWidgets.clear();
}

/** Creates a chat window in the page, with the test as its server. */
export async function createWidget(
  settings: Partial<ChatSettings> = {},
  services: ChatServices = {},
  phone = new SimulatedPhone(),
) {
  const sent: Record<string, unknown>[] = [];
  const sockets: ServerSocket[] = [];
  phone.sockets.answer((socket) => {
    sockets.push(socket);
    socket.onMessage = (data) => void sent.push(JSON.parse(`${data}`));
    socket.accept();
  });
  const allSettings = {
    URI: 'assistant.test',
    channelId: 'page',
    contentHosts: [],
    enableTabsSync: false,
    ...settings,
  };
  const widget = new ChatWidget(allSettings, await phone.start(), services);
  openWidgets.add(widget);
  const answer = (payload: { readonly type: string; readonly [member: string]: unknown } | string) => {
    const messagePayload = typeof payload === 'string' ? { type: 'text', text: payload } : payload;
    sockets.at(-1)?.send(JSON.stringify({ source: 'BOT', msgId: crypto.randomUUID(), messagePayload }));
  };
  return { answer, phone, sent, sockets, widget };
}
