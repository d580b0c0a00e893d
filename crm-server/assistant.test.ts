import { once } from 'node:events';
import { expect, onTestFinished, test } from 'vitest';
import { type ServerOptions, SocketClient, startServer } from './index.ts';
import { UserTime } from './spokenTimes.ts';
import { understand } from './understanding.ts';

const socketPath = '/chat/v1/socket?channelId=c1&userId=u1';
const textFrame = (text: string) => JSON.stringify({ messagePayload: { type: 'text', text } });
const ping = '{"state":{"type":"ping"}}';

async function start(options: ServerOptions = {}) {
  const server = await startServer({
    seed: {
      users: [],
      resources: {},
      assistant: [
        { says: 'Hello', answers: ['Good morning', { type: 'raw', payload: 1 }] },
        { says: /meet/, answers: ['When?'] },
      ],
    },
    gateway: { hosts: { 'assistant.test': 'here', 'closed.test': 'http://127.0.0.1:1' } },
    ...options,
  });
  onTestFinished(() => server.close());

  /** Opens a socket and records its messages, errors and close code. */
  const openSocket = (path = socketPath, origin = server.url) => {
    const events: unknown[] = [];
    const socket = new SocketClient(server.url.replace('http', 'ws') + path, { origin });
    socket.on('message', (data) => events.push(`${data}`));
    socket.on('error', ({ message }) => events.push(message));
    socket.on('close', (code) => events.push(code));
    return { socket, events };
  };
  return { server, openSocket };
}

const textOf = (frame: unknown) => {
  const { messagePayload, suggestions } = JSON.parse(`${frame}`);
  return suggestions ?? messagePayload.text ?? messagePayload.type;
};

test.each(['', '/gateway/assistant.test'])('the assistant answers from its table on a socket at "%s"', async (host) => {
  const { server, openSocket } = await start();
  const { socket, events } = openSocket(host + socketPath);
  await once(socket, 'open');
  const suggest = '{"messagePayload":{"type":"suggest","query":"hel","threshold":30}}';
  const end = '{"messagePayload":{"type":"closeSession"}}';
  for (const frame of [textFrame('hello '), textFrame('Can we meet?'), textFrame('x'), suggest, end])
    socket.send(frame);
  await expect
    .poll(() => events.map(textOf))
    .toEqual(['Good morning', 'raw', 'When?', 'Sorry, I did not understand that.', ['Hello'], 'sessionClosed']);
  server.assistant.say('Anybody there?', 'AGENT');
  await expect.poll(() => textOf(events.at(-1))).toBe('Anybody there?');

  socket.close(1000);
  await once(socket, 'close');
  await expect.poll(() => server.assistant.clientCount).toBe(0);
  expect(server.requests.to('SEND /chat/v1/socket')).toHaveLength(5);
});

test('tests can make sockets and single frames fail', async () => {
  const { server, openSocket } = await start();
  server.fail({ on: 'GET /chat/v1/socket', status: 503 });
  server.fail({ on: 'GET /chat/v1/socket', drop: 'before the work' });
  const [refused, dropped] = [openSocket(), openSocket()];
  await expect
    .poll(() => [refused.events, dropped.events])
    .toEqual([
      ['Unexpected server response: 503', 1006],
      ['socket hang up', 1006],
    ]);

  const { socket, events } = openSocket();
  await once(socket, 'open');
  server.fail({ on: 'PING /chat/v1/socket', delay: 2 ** 31 - 1 });
  server.fail({ on: 'SEND /chat/v1/socket', asks: 'meet', malformed: true });
  for (const frame of [ping, ping, textFrame('meet')]) socket.send(frame);
  await expect.poll(() => events).toHaveLength(2);
  expect(events[0]).toBe('{"state":{"type":"pong"}}');
  expect(() => JSON.parse(`${events[1]}`)).toThrow();
  server.fail({ on: 'SEND /chat/v1/socket', status: 1011 });
  socket.send(textFrame('Hello'));
  await expect.poll(() => events.at(-1)).toBe(1011);
});

test.each([
  ['another origin', '/gateway/assistant.test', 'http://evil.test', 'Unexpected server response: 403'],
  ['an unlisted host', '/gateway/other.test', undefined, 'Unexpected server response: 403'],
  ['a path that leads upwards', '/gateway/assistant.test/a/..%2f..', undefined, 'Unexpected server response: 400'],
  ['a host that refuses', '/gateway/assistant.test/no', undefined, 'Unexpected server response: 404'],
  ['a host that does not answer', '/gateway/closed.test', undefined, 'socket hang up'],
])('the gateway refuses sockets for %s', async (_, host, origin, message) => {
  const { server, openSocket } = await start();
  const { events } = openSocket(host + socketPath, origin);
  await expect.poll(() => events).toEqual([message, 1006]);
  expect(server.assistant.clientCount).toBe(0);
});

test('speech is recognized word by word', async () => {
  const { server, openSocket } = await start();
  server.assistant.spokenText = 'My accounts';
  const { socket, events } = openSocket(
    '/voice/stream/recognize/en-us/generic?channelId=c1&userId=u1&encoding=audio%2Fraw',
  );
  await once(socket, 'open');
  socket.send('Bearer a.b.c');
  for (let frame = 0; frame < 20; frame++) socket.send(new Uint8Array(2730));
  socket.send('Done');
  const results = () =>
    events.map((data) => JSON.parse(`${data}`)).map(({ event, nbest }) => [event, nbest[0].utterance]);
  await expect.poll(results).toEqual([
    ['partialResult', 'My'],
    ['partialResult', 'My accounts'],
    ['finalResult', 'My accounts'],
  ]);
});

test('users can send files to the assistant', async () => {
  const { server } = await start();
  const form = new FormData();
  form.append('attachment', new File(['pixels'], 'a%20b.png', { type: 'image/png' }));
  const url = `${server.url}/chat/v1/attachments?channelId=c1&userId=u1`;
  const { type, url: stored } = await (await fetch(url, { method: 'POST', body: form })).json();
  expect([type, await (await fetch(stored)).text()]).toEqual(['image/png', 'pixels']);
  expect((await fetch(url, { method: 'POST', body: 'no form' })).status).toBe(400);
});

test('clients without a socket can poll for messages', async () => {
  const { server } = await start();
  const url = `${server.url}/chat/v1/messages?channelId=c1&userId=u1`;
  const send = (body: string) => fetch(url, { method: 'POST', body, headers: { 'content-type': 'application/json' } });
  expect((await send(ping)).status).toBe(202);
  await (await fetch(url)).text(); // the pong
  const nextMessages = fetch(url);
  await send(textFrame('Hello'));
  expect((await (await nextMessages).json()).map(textOf)).toEqual(['Good morning', 'raw']);
});

test.each(['Asia/Tokyo', 'America/Los_Angeles', 'Nowhere/Land'])(
  '"tomorrow" begins at midnight in %s',
  async (timeZone) => {
    const { openSocket } = await start({ seed: { users: [], resources: {} } });
    const { socket, events } = openSocket();
    await once(socket, 'open');
    socket.send(JSON.stringify({ profile: { timeZone } }));
    socket.send(textFrame('tomorrow'));
    await expect.poll(() => events).toHaveLength(1);
    const { messagePayload } = JSON.parse(`${events[0]}`);
    const [{ startDate }] = JSON.parse(messagePayload.channelExtensions.payload).entityMatches.DATE;
    // In an unknown time zone, the server's own applies.
    const zone = timeZone.startsWith('Nowhere') ? undefined : timeZone;
    expect(new Date(startDate).toLocaleTimeString('sv', { timeZone: zone })).toBe('00:00:00');
  },
);

// Tuesday
const userTime = new UserTime(new Date('2026-12-29T10:00:00Z'), 'UTC');

/** Returns the first and last day or the time of each date in an utterance, and its numbers. */
function readValues(utterance: string): string {
  const { entityMatches } = JSON.parse(JSON.stringify(understand(utterance, userTime)));
  const isoOf = (moment: number) => new Date(moment).toISOString();
  const daysOf = ({ startDate, endDate }: Record<string, number>) =>
    [...new Set([startDate, endDate].map((moment) => isoOf(moment ?? 0).slice(0, 10)))].join(' to ');
  const { DATE = [], DURATION = [], TIME = [], NUMBER = [] } = entityMatches;
  const times = TIME.map(({ date }: { date: number }) => isoOf(date).slice(11, 16));
  return [
    ...[...DATE, ...DURATION].map(daysOf),
    ...times,
    ...NUMBER.map(({ number }: { number: number }) => number),
  ].join(' ');
}

test.each([
  ['meet Mary on 8 January', '2027-01-08'],
  ['January 5th at noon', '2027-01-05 12:00'],
  ['a visit on the second of January', '2027-01-02'],
  ['a visit on January the twenty-first', '2027-01-21'],
  ['remind me on the second', '2027-01-02'],
  ['call the second', ''],
  ['tasks due by 2027-01-04', '2027-01-04'],
  ['what did I do on 5 December', '2026-12-05'],
  ['the day after tomorrow', '2026-12-31'],
  ['in two weeks', '2027-01-12'],
  ['make it Monday', '2027-01-04'],
  ['what did I have on Monday', '2026-12-28'],
  ['next week', '2027-01-04 to 2027-01-10'],
  ['and the week after?', '2027-01-11 to 2027-01-17'],
  ['from Monday to Wednesday', '2027-01-04 to 2027-01-06'],
  ['between 4 and 8 January', '2027-01-04 to 2027-01-08'],
  ['deals closing in January', '2027-01-01 to 2027-01-31'],
  ['deals closing by the end of the month', '2026-12-31'],
  ['set it to the last day of January', '2027-01-31'],
  ['a visit tomorrow from 2 to 4pm', '2026-12-30 14:00 16:00'],
  ['a visit from 10 to 2pm', '10:00 14:00'],
  ['a visit on Monday at half past two', '2027-01-04 14:30'],
  ['deals over 100.000', '100000'],
  ['deals between 50k and 100k', '50000 100000'],
  ['deals between 1 and 2 million', '1000000 2000000'],
  ['deals over €1.5 million', '1500000'],
  ['deals over €1,234.50', '1234.5'],
  ['change the subject to Call Mary on Friday', ''],
])('understands the dates, times and amounts in "%s"', (utterance, values) => {
  expect(readValues(utterance)).toBe(values);
});

test.each([
  ['log a visit report', 'Create Sales Records callReports'],
  ['schedule a visit', 'Create Sales Records appointments'],
  ['I need to see Gerard on Friday from 2 to 4', 'Create Sales Records appointments'],
  ['meetings with Aoife', 'Get Sales Records appointments'],
])('understands "%s" as "%s"', (utterance, expected) => {
  const { intentMatches, entityMatches } = JSON.parse(JSON.stringify(understand(utterance, userTime)));
  expect(`${intentMatches.summary[0].intent} ${entityMatches.VK_StandardObjects}`).toBe(expected);
});
