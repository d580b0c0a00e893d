/*
 * Tests the fallback of `ChatConnection` to long polling, on a simulated phone whose sockets fail
 * at first. `connect` opens the connection and holds back the response to each GET request, so
 * that a test decides with `answer` when and how the server responds. POST requests are accepted
 * at once. Events are recorded in order, and fake timers drive the pauses.
 */
import type { HttpRequest, HttpResponse } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ChatConnection } from './connection.ts';
import { buildUserTextMessage } from './messages.ts';
import { AuthTokenService } from './token.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Answer = Partial<HttpResponse> | Error;

/** Connects in a network that blocks sockets. The test controls the server's responses to requests for messages. */
async function connect(authService?: AuthTokenService) {
  const phone = new SimulatedPhone();
  const connection = new ChatConnection(
    {
      address: { URI: 'assistant.test', channelId: 'c1', userId: 'u1', isTLS: true },
      retryInterval: 5000,
      retryMaxAttempts: 5,
      isLongPoll: true,
      authService,
    },
    await phone.start(),
  );
  const requests: HttpRequest[] = [];
  let answer: ((answer: Answer) => void) | undefined;
  phone.http.answer((request) => {
    requests.push(request);
    if (request.method === 'POST') return { status: 202 };
    return new Promise((resolve, reject) => {
      answer = (response) => (response instanceof Error ? reject(response) : resolve(response));
    });
  });
  /** Errors, messages and states: 0 is connecting, 1 open, 2 closing and 3 closed. */
  const events: string[] = [];
  connection.on('state', (state) => events.push(`${state}`));
  connection.on('error', () => events.push('error'));
  connection.on('message:received', (frame) => events.push(JSON.stringify(frame)));
  const opened = connection.open();
  // With long polling allowed, the socket gets six attempts with five pauses of 2 s, so the
  // fallback starts after 10 s. The `retryInterval` above doesn't apply.
  await vi.advanceTimersByTimeAsync(10_000);
  await opened;
  return {
    phone,
    connection,
    requests,
    take: () => events.splice(0),
    /** Answers the pending request, and waits for the pause after it. */
    answer: async (response: Answer, pause = 0) => {
      answer?.(response);
      // Cleared before time passes, so that a pending request found later is a new one.
      answer = undefined;
      await vi.advanceTimersByTimeAsync(pause);
    },
    hasPendingRequest: () => answer !== undefined,
  };
}

it('receives messages by long polling until a socket can be opened', async () => {
  const { phone, connection, requests, take, answer } = await connect();
  // The socket fails first (0, 3), then long polling connects (0, 1).
  expect(take().filter((event) => event !== 'error')).toEqual(['0', '3', '0', '1']);
  expect(requests.map(({ method = 'GET', url }) => `${method} ${url}`)).toEqual([
    'POST https://assistant.test/chat/v1/messages?channelId=c1&userId=u1',
    'GET https://assistant.test/chat/v1/messages?channelId=c1&userId=u1',
  ]);
  // The third entry is broken: the two before it are delivered, and the one after it is dropped
  // along with it.
  await answer({ status: 200, data: ['{"a":1}', '{"b":2}', '{', '{"c":3}'] });
  expect(take()).toEqual(['{"a":1}', '{"b":2}', 'error']);
  const hello = buildUserTextMessage('Hello');
  expect(await connection.send(hello)).toBe(hello);

  phone.sockets.answer((socket) => socket.accept());
  // After 5 minutes the socket is tried again. Listeners see no change of state, because events of
  // the transport that isn't current are held back, both while the socket opens and while long
  // polling closes.
  await vi.advanceTimersByTimeAsync(300_000);
  expect([phone.sockets.count, connection.isOpen(), take()]).toEqual([1, true, []]);
  await connection.close();
  expect([phone.sockets.count, vi.getTimerCount(), take()]).toEqual([0, 0, ['2', '3']]);
});

it('pauses after server errors, and closes after six unanswered requests', async () => {
  const { take, answer, hasPendingRequest } = await connect();
  take();
  await answer({ status: 500 }, 900);
  expect(hasPendingRequest()).toBe(false);
  await vi.advanceTimersByTimeAsync(100);
  expect(hasPendingRequest()).toBe(true);
  // Five failures in a row are tolerated. The 204 response resets the count, so five more are
  // tolerated too, and the sixth after it closes the connection.
  for (let failure = 0; failure < 5; failure++) await answer(new Error('No network'), 30_000);
  await answer({ status: 204 });
  for (let failure = 0; failure < 5; failure++) await answer(new Error('No network'), 30_000);
  expect([hasPendingRequest(), take().filter((event) => event !== 'error')]).toEqual([true, []]);
  await answer(new Error('No network'));
  expect([hasPendingRequest(), take()]).toEqual([false, ['2', '3']]);
});

it('sends a token with each request', async () => {
  const authService = new AuthTokenService();
  const claims = { iat: 1, exp: Date.now() / 1000 + 3600, channelId: 'c', userId: 'u' };
  authService.setFetch(() => `h.${btoa(JSON.stringify(claims))}.s`);
  const { connection, requests } = await connect(authService);
  await connection.send(buildUserTextMessage('Hello'));
  // The three requests are the POST and GET made on opening, and the POST of the message.
  expect(requests.map(({ headers }) => headers?.Authorization)).toEqual(
    Array(3).fill(expect.stringMatching(/^Bearer h\./)),
  );
  await connection.close();
});
