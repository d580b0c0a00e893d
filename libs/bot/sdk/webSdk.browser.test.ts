/*
 * Checks against the page's own document that a headless client hands markup from the assistant to
 * the host as plain data, without rendering it.
 */
import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import { expect, test } from 'vitest';
import { WebSDK } from './webSdk.ts';

test('a headless client neither changes the page nor runs received scripts', async () => {
  const phone = new SimulatedPhone();
  const sockets: ServerSocket[] = [];
  phone.sockets.answer((socket) => {
    sockets.push(socket);
    socket.accept();
  });
  const states: number[] = [];
  const received: unknown[] = [];
  // Counted before the client is created, so that a style sheet added by its constructor would
  // show.
  const sheetCount = document.adoptedStyleSheets.length;
  const client = new WebSDK(
    { URI: 'assistant.test', channelId: 'page', enableHeadless: true, enableBotAudioResponse: true },
    await phone.start(),
  );
  client.on('networkstatuschange', (state) => states.push(state));
  client.on('message:received', ({ messagePayload }) => received.push(messagePayload));
  await client.connect();

  // Scripts inserted through `innerHTML` don't run, but the `onerror` of an image does, so the
  // text contains both.
  const text = '<img src="x" onerror="document.title = \'broken into\'"><script>document.title = "too"</script>';
  const card = { type: 'card', layout: 'vertical', cards: [{ title: text, url: 'javascript:alert(1)' }] };
  for (const messagePayload of [{ type: 'text', text }, card]) {
    sockets[0]?.send(JSON.stringify({ source: 'BOT', messagePayload }));
  }
  // Lets tasks that are already queued run before the checks.
  await new Promise((resolve) => setTimeout(resolve));
  expect(received).toEqual([{ type: 'text', text }, card]);
  expect(document.title).not.toMatch(/broken|too/);
  expect(document.adoptedStyleSheets).toHaveLength(sheetCount);
  await client.destroy();
  expect(states).toEqual([0, 1, 2]);
});
