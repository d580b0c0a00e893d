/*
 * Runs `ChatConnection` over sockets against a simulated phone, with fake timers in place of real
 * waiting. `connect` builds the connection, records its events in order and has the server accept
 * sockets and answer pings; a test then changes the server's behaviour, advances the clock and
 * compares the events since the last `take`. Several tests also count sockets and timers, since a
 * leftover timer could reconnect after the caller has closed.
 */
import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ChatConnection, type ConnectionOptions } from './connection.ts';
import { buildUserTextMessage } from './messages.ts';
import { AuthTokenService } from './token.ts';

const address = { URI: 'assistant.test', channelId: 'c 1', userId: 'u1', isTLS: true };
const hello = buildUserTextMessage('Hello');
const ping = '{"state":{"type":"ping"}}';
const pong = '{"state":{"type":"pong"}}';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function connect(options: Partial<ConnectionOptions> = {}) {
  const phone = new SimulatedPhone();
  const connection = new ChatConnection(
    { address, retryInterval: 5000, retryMaxAttempts: 5, isLongPoll: false, ...options },
    await phone.start(),
  );
  /** Names of events, and states: 0 is connecting, 1 open, 2 closing and 3 closed. */
  const events: string[] = [];
  for (const name of ['open', 'close', 'error', 'message', 'message:received', 'message:sent'] as const) {
    connection.on(name, () => events.push(name));
  }
  connection.on('state', (state) => events.push(`${state}`));
  const sockets: ServerSocket[] = [];
  /** Accepts each socket and answers its pings. */
  const serve = (socket: ServerSocket) => {
    sockets.push(socket);
    socket.onMessage = (data) => data === ping && socket.send(pong);
    socket.accept();
  };
  phone.sockets.answer(serve);
  /** Returns the events since the last call. */
  const take = () => events.splice(0);
  return { phone, connection, sockets, serve, take };
}

/** Returns the name of the error, and the seconds until it occurred. */
async function failureOf(work: Promise<unknown>): Promise<[unknown, number]> {
  // The promise can't settle by itself while the clock stands still, so time advances in steps of
  // 500 ms until it does. The elapsed time is rounded down to whole seconds.
  const start = Date.now();
  const failure = work.then(
    () => 'none',
    (error: unknown) => (error instanceof Error ? error.message : error),
  );
  let name: unknown;
  void failure.then((found) => {
    name = found;
  });
  while (name === undefined) await vi.advanceTimersByTimeAsync(500);
  return [name, Math.floor((Date.now() - start) / 1000)];
}

it("replaces the socket when a ping isn't answered", async () => {
  const { connection, sockets, take } = await connect();
  await connection.open();
  expect(take()).toEqual(['0', '1', 'open']);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(take()).toEqual([]);

  const onEvent = vi.fn();
  // The server still gets pings but no longer answers them, while the socket itself stays open.
  if (sockets[0]) sockets[0].onMessage = onEvent;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(onEvent).toHaveBeenCalledWith(ping);
  await vi.advanceTimersByTimeAsync(9_900);
  expect(take()).toEqual([]);
  // The ping arrives within the 30 s, and the limit for its answer runs out between 9.9 and 10 s
  // later: 60 + 30 + 10 = 100 s after opening.
  await vi.advanceTimersByTimeAsync(100);
  expect(take()).toEqual(['2', '3', 'close', '0', '1', 'open']);
  expect(sockets).toHaveLength(2);
});

it('renews the socket after 50 minutes, unless the connection is closed in the meantime', async () => {
  const { phone, connection, sockets } = await connect();
  await connection.open();
  await vi.advanceTimersByTimeAsync(50 * 60_000);
  expect([sockets.length, connection.isOpen()]).toEqual([2, true]);

  const [, second] = sockets;
  if (second) second.onClose = () => {}; // a dead connection never answers the closing handshake
  await vi.advanceTimersByTimeAsync(50 * 60_000);
  const closed = connection.close();
  // The second socket is due for renewal but can't finish closing. Closing the connection must
  // still complete, and must cancel the renewal: there are still two sockets, not three.
  await vi.advanceTimersByTimeAsync(60_000);
  await closed;
  expect([sockets.length, connection.isClosed(), vi.getTimerCount()]).toEqual([2, true, 0]);
  second?.cut();
  expect(phone.sockets.count).toBe(0);
});

it('tries to connect six times if the server refuses', async () => {
  const { phone, connection, take } = await connect();
  const refuse = vi.fn((socket: ServerSocket) => socket.cut());
  phone.sockets.answer(refuse);
  // One attempt and five retries make six, with five pauses of 5 s between them: 25 s.
  expect(await failureOf(connection.open())).toEqual(['NetworkFailure', 25]);
  expect(refuse).toHaveBeenCalledTimes(6);
  // The state stays at connecting during the retries, so it is reported once and not for each
  // attempt.
  expect(take().filter((event) => event !== 'error')).toEqual(['0', '3', 'close']);
  expect(vi.getTimerCount()).toBe(0);
});

it('rejects messages while it reconnects, and can be closed without waiting for the next attempt', async () => {
  const { phone, connection, serve, take } = await connect();
  await connection.open();
  await connection.send(hello);
  take();
  phone.sockets.answer((socket) => socket.cut());
  phone.sockets.cut();
  // Losing an open socket leads straight back to connecting. There is no `close` event, because
  // the connection hasn't given up.
  expect(take()).toEqual(['0', 'error']);
  await expect(connection.send(hello)).rejects.toThrow('ConnectionNone');
  await connection.close();
  expect([take(), vi.getTimerCount()]).toEqual([['2', '3', 'close'], 0]);

  // Opening it during a pending retry connects immediately.
  phone.sockets.answer(serve);
  await connection.open();
  // A retry is now due in 5 s, but the clock doesn't move, so the next `open` can only resolve if
  // it connects by itself. The count of 1 shows that it leaves no second socket.
  phone.sockets.cut();
  await connection.open();
  expect([connection.isOpen(), phone.sockets.count]).toEqual([true, 1]);
});

it('passes on valid frames unchanged, and reports invalid ones as errors', async () => {
  const { connection, sockets, take } = await connect();
  await connection.open();
  take();
  const received = vi.fn();
  connection.on('message:received', () => {
    throw new Error('A broken listener');
  });
  connection.on('message:received', received);
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The first text is valid and yields two events. The cut-off JSON and `null` yield an error
  // each, and the pong yields nothing.
  for (const text of ['{"source":"BOT","messagePayload":{"type":"new"}}', '{"half', 'null', pong]) {
    sockets[0]?.send(text);
  }
  expect(received.mock.calls).toEqual([[{ source: 'BOT', messagePayload: { type: 'new' } }]]);
  expect(take()).toEqual(['message', 'message:received', 'error', 'error']);
  expect(log).toHaveBeenCalledWith('message:received listener error', expect.any(Error));
  log.mockRestore();
});

/**
 * The claims are the middle of three parts separated by dots, as JSON in base64.
 */
const tokenOf = (claims: object) => `h.${btoa(JSON.stringify(claims))}.s`;

// A normal close (1000) soon after the token was sent ends the connection, while a later one is
// retried. An abnormal close (1006) is retried even at 9 s.
it.each([
  [1000, 9, false],
  [1000, 11, true],
  [1006, 9, true],
])('reconnects after close code %i, %i s after the token was sent: %s', async (code, seconds, isRetried) => {
  const authService = new AuthTokenService();
  const token = tokenOf({ iat: 1, exp: Date.now() / 1000 + 3600, channelId: 'c', userId: 'u' });
  authService.setFetch(() => token);
  const { connection, sockets } = await connect({ authService });
  const reported: unknown[] = [];
  connection.on('message:sent', (frame) => reported.push(frame));
  await connection.open();
  expect(reported).toEqual([{ state: { token, tokenType: 'jwt', type: 'auth' } }]);
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  sockets[0]?.close(code);
  // Longer than the retry interval of 5 s, so a retry would have happened by now.
  await vi.advanceTimersByTimeAsync(6000);
  expect(connection.isOpen()).toBe(isRetried);
});

it('leaves no sockets or timers behind, whenever it is closed', async () => {
  const { phone, connection, sockets, serve } = await connect();
  let closesOnError = false;
  connection.on('error', () => closesOnError && connection.close());
  // The remainders by 4, 3 and 5 repeat after 60 rounds, so 100 rounds cover each combination. In
  // round 25 the server refuses, the error listener closes the connection, 2.5 s pass, and it is
  // closed again.
  for (let round = 0; round < 100; round++) {
    closesOnError = round % 4 === 1;
    phone.sockets.answer(round % 3 === 1 ? (socket) => socket.cut() : serve);
    // Closing early may reject this promise. The error becomes a value, so that `Promise.all`
    // below still resolves.
    const opened = connection.open().catch((error: unknown) => error);
    // Even rounds close without letting time pass, odd ones after 0.1 to 9.9 s, which can fall
    // into a pause between retries.
    if (round % 2) await vi.advanceTimersByTimeAsync(round * 100);
    const closed = connection.close();
    if (round % 5 === 0) sockets.at(-1)?.cut();
    await vi.advanceTimersByTimeAsync(0);
    await Promise.all([opened, closed]);
    expect([phone.sockets.count, vi.getTimerCount(), connection.getState()]).toEqual([0, 0, 3]);
  }
});
