/*
 * Tests the assistant's server from outside, over real sockets and HTTP requests, and its language
 * functions directly. The server tests start their own server through `start`, which closes it
 * when the test ends, and collect all that happens on a socket in one list, in order. Since
 * answers arrive at some later time, they poll that list instead of reading it once. The language
 * tests use a fixed moment and the names of the sample data, and take most of their sentences from
 * the README.
 */
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { expect, onTestFinished, test } from 'vitest';
import { type ServerOptions, SocketClient, sampleSeed, startServer } from './index.ts';
import { addMeanings } from './language/meanings.ts';
import { understand } from './language/understand.ts';
import { collectNames } from './language/values/names.ts';
import { UserTime } from './language/values/userTime.ts';

const socketPath = '/chat/v1/socket?channelId=c1&userId=u1';
const textFrame = (text: string) => JSON.stringify({ messagePayload: { type: 'text', text } });
/**
 * An ordinary text message of the chat protocol, not a ping frame of WebSocket itself.
 */
const ping = '{"state":{"type":"ping"}}';

/**
 * Options replace whole entries of the defaults. A test that passes its own `seed` therefore loses
 * the table of answers below.
 */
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

/**
 * Takes the most telling part of a message: its suggestions, else its text, else its type. A
 * message without a text, such as the raw answer, is thus read as "raw".
 */
const textOf = (frame: unknown) => {
  const { messagePayload, suggestions } = JSON.parse(`${frame}`);
  return suggestions ?? messagePayload.text ?? messagePayload.type;
};

// Runs once with the direct path and once through the gateway, which must make no difference.
test.each(['', '/gateway/assistant.test'])('the assistant answers from its table on a socket at "%s"', async (host) => {
  const { server, openSocket } = await start();
  const { socket, events } = openSocket(host + socketPath);
  await once(socket, 'open');
  const suggest = '{"messagePayload":{"type":"suggest","query":"hel","threshold":30}}';
  const end = '{"messagePayload":{"type":"closeSession"}}';
  // "hello " differs from the table in case and by a space but still matches, and "x" matches
  // nothing. Five frames give six messages, because "Hello" has two answers.
  for (const frame of [textFrame('hello '), textFrame('Can we meet?'), textFrame('x'), suggest, end])
    socket.send(frame);
  await expect
    .poll(() => events.map(textOf))
    .toEqual(['Good morning', 'raw', 'When?', 'Sorry, I did not understand that.', ['Hello'], 'sessionClosed']);
  server.assistant.say('Anybody there?', 'AGENT');
  await expect.poll(() => textOf(events.at(-1))).toBe('Anybody there?');

  socket.close(1000);
  await once(socket, 'close');
  // The server notices the end of a connection on its own side, so its count may lag behind the
  // client's event.
  await expect.poll(() => server.assistant.clientCount).toBe(0);
  expect(server.requests.to('SEND /chat/v1/socket')).toHaveLength(5);
});

test('tests can make sockets and single frames fail', async () => {
  const { server, openSocket } = await start();
  // Each rule is used up by one connection, in the order of registration. The first socket gets
  // the status, the second is dropped, and the third, further below, opens normally.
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
  // This is the longest delay that a timer in Node.js accepts, almost 25 days, so the first ping
  // gets no answer during the test. The second ping does, which leaves two events: one pong and
  // the broken answer to "meet".
  server.fail({ on: 'PING /chat/v1/socket', delay: 2 ** 31 - 1 });
  server.fail({ on: 'SEND /chat/v1/socket', asks: 'meet', malformed: true });
  for (const frame of [ping, ping, textFrame('meet')]) socket.send(frame);
  await expect.poll(() => events).toHaveLength(2);
  expect(events[0]).toBe('{"state":{"type":"pong"}}');
  expect(() => JSON.parse(`${events[1]}`)).toThrow();
  // On an open socket, the status serves as the close code, here the one for an internal error.
  server.fail({ on: 'SEND /chat/v1/socket', status: 1011 });
  socket.send(textFrame('Hello'));
  await expect.poll(() => events.at(-1)).toBe(1011);
});

// The slash in the upward path is encoded because a URL parser would otherwise resolve the dots
// before the request is sent.
test.each([
  ['another origin', '/gateway/assistant.test', 'http://evil.test', 'Unexpected server response: 403'],
  ['an unlisted host', '/gateway/other.test', undefined, 'Unexpected server response: 403'],
  ['a path that leads upwards', '/gateway/assistant.test/a/..%2f..', undefined, 'Unexpected server response: 400'],
  ['a host that refuses', '/gateway/assistant.test/no', undefined, 'Unexpected server response: 404'],
  ['a host that does not answer', '/gateway/closed.test', undefined, 'socket hang up'],
])('the gateway refuses sockets for %s', async (_, host, origin, message) => {
  const { server, openSocket } = await start();
  // Rows with an undefined origin get the default of the parameter, which is the server's own URL.
  // Code 1006 means that the connection ended without a close frame.
  const { events } = openSocket(host + socketPath, origin);
  await expect.poll(() => events).toEqual([message, 1006]);
  expect(server.assistant.clientCount).toBe(0);
});

test('speech is recognized word by word', async () => {
  const { server, openSocket } = await start();
  // The recognized words come from here. The audio frames below contain nothing but zeros.
  server.assistant.spokenText = 'My accounts';
  const { socket, events } = openSocket(
    '/voice/stream/recognize/en-us/generic?channelId=c1&userId=u1&encoding=audio%2Fraw',
  );
  await once(socket, 'open');
  // The order matters: first the token, then the audio, and finally "Done", after which the final
  // result is expected.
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
  // The name contains a literal "%20", so the test also covers a URL whose file name needs
  // escaping. The URL from the response must lead back to the same content.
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
  // Takes the pong out of the queue. If it stayed there, the next request would return it instead
  // of waiting for the answers to "Hello".
  await (await fetch(url)).text(); // the pong
  // Not awaited yet, so that the request is already under way when the message is sent.
  const nextMessages = fetch(url);
  await send(textFrame('Hello'));
  expect((await (await nextMessages).json()).map(textOf)).toEqual(['Good morning', 'raw']);
});

test.each(['Asia/Tokyo', 'America/Los_Angeles', 'Nowhere/Land'])(
  '"tomorrow" begins at midnight in %s',
  async (timeZone) => {
    // Without a table of answers, the reply to "tomorrow" carries the analysis that is checked
    // below.
    const { openSocket } = await start({ seed: { users: [], resources: {} } });
    const { socket, events } = openSocket();
    await once(socket, 'open');
    socket.send(JSON.stringify({ profile: { timeZone } }));
    socket.send(textFrame('tomorrow'));
    // Two frames were sent, but the profile gets no reply, so a single message is expected.
    await expect.poll(() => events).toHaveLength(1);
    const { messagePayload } = JSON.parse(`${events[0]}`);
    // The payload is JSON text inside a JSON message, so it has to be parsed a second time.
    const [{ startDate }] = JSON.parse(messagePayload.channelExtensions.payload).entityMatches.DATE;
    // In an unknown time zone, the server's own applies.
    const zone = timeZone.startsWith('Nowhere') ? undefined : timeZone;
    // The Swedish locale writes times with 24 hours and leading zeros, which gives a text that is
    // easy to compare.
    expect(new Date(startDate).toLocaleTimeString('sv', { timeZone: zone })).toBe('00:00:00');
  },
);

/** An entity in an analysis. */
interface Match {
  readonly entityName: string;
  readonly beginOffset: number;
  readonly originalString: string;
  /**
   * Some entities have a plain string as their value and others an object with numbers. This type
   * lets each reader use the form it expects.
   */
  readonly value: string & Readonly<Record<string, number>>;
}

const isoOf = (moment = 0) => new Date(moment).toISOString();
/**
 * A period within one day is written as one date, because the set drops the duplicate. Otherwise,
 * the result looks like "2026-12-29 to 2027-01-04".
 */
const daysOf = ({ startDate, endDate }: Match['value']) =>
  [...new Set([startDate, endDate].map((moment) => isoOf(moment).slice(0, 10)))].join(' to ');
const readers: Readonly<Record<string, (value: Match['value']) => unknown>> = {
  DATE: daysOf,
  DURATION: daysOf,
  TIME: ({ date }) => isoOf(date).slice(11, 16),
  VK_Text: (text) => `"${text}"`,
  VK_Shift: ({ count, unit }) => `${count} ${unit}`,
};

const names = collectNames((resource) => sampleSeed.resources[resource]?.records ?? []);
/**
 * A Tuesday shortly before the new year. As the moment is fixed, the expected dates don't depend
 * on the day of the test run, and "next week" falls into another year.
 */
const userTime = new UserTime(new Date('2026-12-29T10:00:00Z'), 'UTC');

/** Describes the analysis of a sentence as in the service's README. */
function read(sentence: string): string {
  // The round trip through JSON leaves what a client would receive: dates become text and
  // undefined properties disappear.
  const { unknownWords, ...analysis } = JSON.parse(JSON.stringify(understand(sentence, userTime, names)));
  if (unknownWords) return `unknown: ${unknownWords}`;
  const matches: Match[] = Object.values<Match[]>(analysis.fullEntityMatches).flat();
  // Sorting by offset puts the values in the order of the sentence, although the analysis groups
  // them by entity. Entities without a reader show their number, else their address, else the
  // value itself.
  const values = matches
    .filter(({ entityName }) => !['STOPWORDS', 'VK_RequestType', 'VK_NewValue'].includes(entityName))
    .sort((one, other) => one.beginOffset - other.beginOffset)
    .map(({ entityName, value, originalString }) =>
      entityName === 'VK_Pronouns'
        ? originalString.toLowerCase()
        : (readers[entityName]?.(value) ?? value.number ?? value.address ?? value),
    );
  // A sentence without values gives the intent alone, without a colon after it.
  return [analysis.intentMatches.summary[0].intent, values.join(', ')].filter(Boolean).join(': ');
}

const guide = readFileSync(new URL('language/README.md', import.meta.url), 'utf8');
/**
 * Each table row with a sentence and its reading becomes a test, so an edit to the README changes
 * what is tested. Header rows that start with "Sentence" and separator rows are skipped.
 */
const forms = [...guide.matchAll(/^\| (?!Sentence|-)(.+?) +\| (.+?) +\|$/gm)].map(([, ...row]) => row);

test.each(forms)('understands "%s"', (sentence, reading) => {
  expect(read(sentence ?? '')).toBe(reading);
});

// In Dublin, Sunday, 28 March 2027 has only 23 hours. Going back 24 hours from midnight on Monday
// would end at 23:00 on Saturday, so days can't be counted as fixed numbers of hours here.
test.each([
  ['remind me before Monday to order ice', '2027-03-26'],
  ['remind me at the end of the week to order ice', '2027-03-26'],
  ['remind me on Sunday to order ice', '2027-03-28'],
])('"%s" is right in the week when the clocks change', (sentence, date) => {
  const timeZone = 'Europe/Dublin';
  const { entityMatches } = JSON.parse(
    JSON.stringify(understand(sentence, new UserTime(new Date('2027-03-24T10:00:00Z'), timeZone))),
  );
  expect(new Date(entityMatches.DATE[0].startDate).toLocaleString('sv', { timeZone })).toBe(`${date} 00:00:00`);
});

// The same sentence is read for two situations at once. An undefined entry means that the sentence
// fits no record type there, and the last one fits neither.
test.each([
  ['She wants a new quote', 'callReports', 'Note'],
  ['He can do Friday at ten', 'appointments', undefined],
  ['They’re not interested, close the lead', undefined, undefined],
])('after a call, "%s" is about %s, and after a saved record, about %s', (sentence, type, child) => {
  const { afterCall, afterSave } = JSON.parse(JSON.stringify(understand(sentence, userTime, names)));
  expect([afterCall?.entityMatches.VK_StandardObjects?.[0], afterSave?.entityMatches.VK_StandardChild?.[0]]).toEqual([
    type,
    child,
  ]);
});

// Each meaning is paired with the words that express it. Words can count for more than one, such
// as "And", which is also part of "And another". A sentence without any has no `meanings`.
test.each([
  ['Seamus can’t make it', { absent: 'can’t make it' }],
  ['And another one with Helen', { also: 'And', another: 'And another' }],
  ['No, not with Seamus, Tomasz', { former: 'Seamus' }],
  ['Ana is coming instead', { instead: 'instead' }],
  ['How many visits are there?', { onlyKind: 'visits', there: 'there' }],
  ['Open deals', undefined],
])('"%s" has the meanings %o', (query, meanings) => {
  expect(addMeanings({ query }).meanings).toEqual(meanings);
});
