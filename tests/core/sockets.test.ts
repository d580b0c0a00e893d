/*
 * Checks the simulated phone's WebSockets against a real server: a message gets its answer, and
 * going offline ends the connection for both the app and the server.
 */
import { SocketClient, startServer } from 'crm-server';
import type { SocketClose } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { expect, onTestFinished, test } from 'vitest';

test('a simulated phone connects to a real server by WebSocket, until it goes offline', async () => {
  const server = await startServer();
  onTestFinished(() => server.close());
  const phone = new SimulatedPhone();
  phone.sockets.connectServer('wss://assistant.test', server.url, SocketClient);
  const { sockets } = await phone.start();

  const events: (string | SocketClose)[] = [];
  const socket = sockets.open('wss://assistant.test/chat/v1/socket?channelId=c&userId=u', {
    open: () => socket.send('{"state":{"type":"ping"}}'),
    message: (data) => events.push(`${data}`),
    close: (close) => events.push(close),
  });
  await expect.poll(() => events).toEqual(['{"state":{"type":"pong"}}']);
  phone.network.goOffline();
  // The close event has to be there as soon as `goOffline` returns, so nothing is polled here.
  // 1006 is the WebSocket code for a connection that ended without a closing handshake.
  expect(events.slice(1)).toEqual([{ code: 1006, reason: '' }]);
  expect(() => socket.send('')).toThrow();
  // The server learns of the end later than the phone, hence the polling.
  await expect.poll(() => server.assistant.clientCount).toBe(0);
  expect(phone.sockets.count).toBe(0);
});
