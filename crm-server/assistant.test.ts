import { once } from 'node:events';
import { expect, onTestFinished, test } from 'vitest';
import { Assistant } from './assistant.ts';
import { type ServerOptions, SocketClient, startServer } from './index.ts';
import { correctNames, withNewJob } from './language/spokenNames.ts';
import { UserTime } from './language/spokenTimes.ts';
import { isAboutPast, understand } from './language/understanding.ts';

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

test('short questions after one about the past are about the past, too', async () => {
  const { openSocket } = await start({ seed: { users: [], resources: {} } });
  const { socket, events } = openSocket();
  await once(socket, 'open');
  const questions = ['deals won last month', 'and in January', 'what about June?', 'and December'];
  for (const question of questions) socket.send(textFrame(question));
  await expect.poll(() => events).toHaveLength(questions.length);
  const isOver = events.map((data) => {
    const { DURATION } = JSON.parse(JSON.parse(`${data}`).messagePayload.channelExtensions.payload).entityMatches;
    return DURATION[0].startDate < Date.now();
  });
  expect(isOver).toEqual(questions.map(() => true));
  expect(isAboutPast('and remind me on Monday to call Mary', true)).toBe(false);
  expect(isAboutPast('met Mary, she wants a quote, remind me to send it on Monday')).toBe(false);
  const [, , november] = readPeriods(['deals won last month', 'how much is that altogether', 'and in November']);
  expect(november).toBeLessThan(Date.now());
});

/** Returns the first moment of the period in each utterance of a conversation. */
function readPeriods(utterances: readonly string[]): readonly (number | undefined)[] {
  const assistant = new Assistant([]);
  const connection = {};
  return utterances.map((text) => {
    const [answer] = assistant.answer({ messagePayload: { type: 'text', text } }, connection);
    const { entityMatches } = JSON.parse(Object(answer).messagePayload.channelExtensions.payload);
    return [entityMatches.DATE, entityMatches.DURATION].flat().find(Boolean)?.startDate;
  });
}

test('periods in short questions refer to the one in the last question', () => {
  const [monday = 0, friday = 0] = readPeriods(["what's on next week", 'and on Friday']);
  expect(Math.round((friday - monday) / (24 * 60 * 60 * 1000))).toBe(4);
  const [saturday, , nextSaturday] = readPeriods([
    'on saturday',
    'move the site visit to the 28th',
    'and the one on saturday',
  ]);
  expect(nextSaturday).toBe(saturday);
  const date = new Date();
  date.setMonth(date.getMonth() + 1, 1);
  const nextMonth = date.toLocaleString('en', { month: 'long' });
  const [next, , again] = readPeriods([
    'deals closing next month',
    'and the month after',
    `how many was it in ${nextMonth}`,
  ]);
  expect(again).toBe(next);
});

test.each([
  ["what meetings do I have tomorrow and when's my next visit to Adare", 2],
  ['who works with Mary Byrne', 2],
  ['who works with John Smith', 1],
])('"%s" gets %i answers', (text, count) => {
  const assistant = new Assistant([], () => ({ people: ['Mary Byrne'], companies: [] }));
  expect(assistant.answer({ messagePayload: { type: 'text', text } }, {})).toHaveLength(count);
});

test('"the day after" and "then" refer to the day of the last question', () => {
  const [thursday = 0, friday, again] = readPeriods(['am I free next Thursday', 'and the day after', 'am I free then']);
  expect([friday, again]).toEqual([thursday + 24 * 60 * 60 * 1000, thursday + 24 * 60 * 60 * 1000]);
});

test('"the Friday after" and "the Tuesday before" count from the day of the last question', () => {
  const day = 24 * 60 * 60 * 1000;
  const [friday = 0, next, tuesday] = readPeriods(['next Friday', 'and the Friday after', 'and the Tuesday before']);
  expect([next, tuesday]).toEqual([friday + 7 * day, friday + 4 * day]);
});

test('"the 3rd" is in the month of the last question', () => {
  const [second = 0, third, first] = readPeriods(["what's on the 2nd of February", 'and the 3rd', 'and the 1st']);
  const day = 24 * 60 * 60 * 1000;
  expect([third, first]).toEqual([second + day, second - day]);
});

test('"the week after" begins after the period of the last question', () => {
  const [, first = 0, second = 0] = readPeriods(["what's on tomorrow", 'the week after?', 'and the week after that']);
  const tomorrow = new Date();
  tomorrow.setDate(tomorrow.getDate() + 1);
  const monday = new Date(tomorrow);
  monday.setDate(tomorrow.getDate() - ((tomorrow.getDay() + 6) % 7) + 7);
  expect(new Date(first).toDateString()).toBe(monday.toDateString());
  expect(Math.round((second - first) / (24 * 60 * 60 * 1000))).toBe(7);
});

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
  ['a visit for January the fourteenth at noon', '2027-01-14 12:00'],
  ['a reminder for the 20. January: send offer', '2027-01-20'],
  ['a visit on the second of January', '2027-01-02'],
  ['a visit on January the twenty-first', '2027-01-21'],
  ['remind me on the second', '2027-01-02'],
  ['a visit on Thursday the 7th', '2027-01-07'],
  ['call the second', ''],
  ['tasks due by 2027-01-04', '2027-01-04'],
  ['what did I do on 5 December', '2026-12-05'],
  ['deals closed in October', '2026-10-01 to 2026-10-31'],
  ['remind me on Monday to ask what was agreed', '2027-01-04'],
  ['the day after tomorrow', '2026-12-31'],
  ["what's my day looking like tomorrow", '2026-12-30'],
  ['in two weeks', '2027-01-12'],
  ['closing mid February', '2027-02-15'],
  ['due Wednesday week', '2027-01-06'],
  ['make it this Monday', '2027-01-04'],
  ['deals closing between February and April', '2027-02-01 to 2027-04-30'],
  ['leads from November', '2026-11-01 to 2026-11-30'],
  // In reports, other days belong to what was said.
  ['met Mary yesterday, she wants it by Friday, log a visit report', '2026-12-28'],
  ['I just visited Mary she wants a quote by the end of January', ''],
  ["what's on next week with Mary, on Wednesday", '2027-01-06'],
  ['remind me on Wednesday the week after next', '2027-01-13'],
  ['training on the twelfth in Limerick', '2027-01-12'],
  ['anything on tomorrow afternoon', '2026-12-30'],
  ['make it Monday', '2027-01-04'],
  ["move it to Friday, I won't be in tomorrow", '2027-01-01 2026-12-30'],
  ['move it to Friday, they were closed', '2027-01-01'],
  ["I won't be in on Friday", '2027-01-01'],
  ['what did I have on Monday', '2026-12-28'],
  ['next week', '2027-01-04 to 2027-01-10'],
  ['and the week after?', '2027-01-11 to 2027-01-17'],
  ['and the week before?', '2026-12-14 to 2026-12-20'],
  ['make it 2 to 3', '14:00 15:00'],
  ['from Monday to Wednesday', '2027-01-04 to 2027-01-06'],
  ['between 4 and 8 January', '2027-01-04 to 2027-01-08'],
  ['deals closing in January', '2027-01-01 to 2027-01-31'],
  ["what's on in the first week of January", '2027-01-01 to 2027-01-07'],
  ["what's on in the second half of January", '2027-01-16 to 2027-01-31'],
  ['deals closing by the end of the month', '2026-12-31'],
  ['set it to the last day of January', '2027-01-31'],
  ['a visit tomorrow from 2 to 4pm', '2026-12-30 14:00 16:00'],
  ['a visit from 10 to 2pm', '10:00 14:00'],
  ['a visit tomorrow from two to four', '2026-12-30 14:00 16:00'],
  ['a visit tomorrow from ten to eleven thirty', '2026-12-30 10:00 11:30'],
  ['a visit tomorrow at eleven to one', '2026-12-30 11:00 13:00'],
  ['a visit tomorrow half nine till eleven', '2026-12-30 09:30 11:00'],
  ['book Mary for eleven tomorrow', '2026-12-30 11:00'],
  ['a visit tomorrow at ten to eleven', '2026-12-30 10:50'],
  ['a visit on Monday from ten for the audit', '2027-01-04 10:00'],
  ['a visit tomorrow at sixteen thirty', '2026-12-30 16:30'],
  ['a visit tonight at seven', '2026-12-29 19:00'],
  ['a visit on the last Friday of January at ten', '2027-01-29 10:00'],
  ['a visit this day week at three p m', '2027-01-05 15:00'],
  ['order two to four pallets tomorrow', '2026-12-30'],
  ['a visit on Monday at half past two', '2027-01-04 14:30'],
  ["task for New Year's Eve next year to send cards", '2027-12-31'],
  ['a visit with Mary at half past two on Monday', '2027-01-04 14:30'],
  ['a visit on Monday at half two', '2027-01-04 14:30'],
  ['deals closing this week or next', '2026-12-28 to 2027-01-10'],
  ['deals closing in Q1', '2027-01-01 to 2027-03-31'],
  ['deals closing in q3 2027', '2027-07-01 to 2027-09-30'],
  ["what's on for New Year's Eve", '2026-12-31'],
  ['deals closing before Easter', '2027-03-28'],
  ['anything on between two and four today', '2026-12-29 14:00 16:00'],
  ["what's on the week of the 11th", '2027-01-11 to 2027-01-17'],
  ['and the 9th?', '2027-01-09'],
  ['deals lost in January or March', '2026-01-01 to 2026-01-31 2026-03-01 to 2026-03-31'],
  ["customers I haven't seen in three months", '2026-09-29 to 2026-12-29'],
  ['wat meetings hav i nxt wk', '2027-01-04 to 2027-01-10'],
  ['tasks due b4 fri', '2027-01-01'],
  ['deals over a hundred thousand', '100000'],
  ['deals over 100.000', '100000'],
  ['deals between 50k and 100k', '50000 100000'],
  ['deals over a quarter of a million', '250000'],
  ['deals over one and a half million', '1500000'],
  ['deals between a hundred and two hundred thousand', '100000 200000'],
  ['deals between 1 and 2 million', '1000000 2000000'],
  ['deals over €1.5 million', '1500000'],
  ['deals over €1,234.50', '1234.5'],
  ['change the subject to Call Mary on Friday', ''],
  ['new deal worth around thirty five thousand', '35000'],
  ['a deal worth a hundred and twenty thousand', '120000'],
  ['a deal worth one point two million', '1200000'],
  ['book a visit on 7 January at 10 hour', '2027-01-07 10:00'],
  ['schedule Mary, 6 January, 1400 to 1530', '2027-01-06 14:00 15:30'],
  ['move that to next Monday around 11 please', '2027-01-04 11:00'],
  ['book a visit on Monday 2 til 4', '2027-01-04 14:00 16:00'],
  ['am I free Thursday afternoon next week', '2027-01-07'],
  ['make it 65', '65'],
  ['I rang Mary about ten minutes ago, no answer', '09:50'],
])('understands the dates, times and amounts in "%s"', (utterance, values) => {
  expect(readValues(utterance)).toBe(values);
});

test.each([
  ['log a visit report', 'Create Sales Records callReports'],
  ['task: prepare the visit to Cork', 'Create Sales Records tasks'],
  ['schedule a visit', 'Create Sales Records appointments'],
  ['I met Mary yesterday, log a call', 'Create Sales Records callReports'],
  ['phone call with Mary on Monday at ten', 'Create Sales Records appointments'],
  ['call Mary in an hour', 'Create Sales Records tasks'],
  ['call the one we met on Tuesday', 'None undefined'],
  ['I need to see Gerard on Friday from 2 to 4', 'Create Sales Records appointments'],
  ["I'm meeting Mary on Friday at half two", 'Create Sales Records appointments'],
  ['I just got off the phone with Mary, log that', 'Create Sales Records callReports'],
  ['we got a new lead at the fair', 'Create Sales Records leads'],
  ["I've a new contact, Mary Keane", 'Create Sales Records contacts'],
  ['put Mary down for coffee on Friday at 10', 'Create Sales Records appointments'],
  ['where do I need to be next', 'Get Sales Records appointments'],
  ['can we make that Thursday', 'Update Sales Records undefined'],
  ['add them up', 'Get Sales Records undefined'],
  ['meetings with Aoife', 'Get Sales Records appointments'],
  ['the traffic is terrible', 'None undefined'],
  ["so I'm at the food show and ran into Declan Roche from Adare and he wants a demo", 'None appointments'],
  ["what's the biggest one in proposal", 'Get Sales Records opportunities'],
  ['move on, what is due on Friday', 'Get Sales Records tasks'],
  ['deals we lost', 'Get Sales Records opportunities'],
  ['whats my schedule this week', 'Get Sales Records appointments'],
  ['how many calls did I log this month', 'Get Sales Records callReports'],
  ['who is the Adare job with', 'Get Fields opportunities'],
  // The app can't do these. A search for their words would mislead.
  ['swap the site visit and the demo', 'Delete Sales Records appointments'],
  ['set Adare Dairies to inactive', 'Delete Sales Records undefined'],
])('understands "%s" as "%s"', (utterance, expected) => {
  const { intentMatches, entityMatches } = JSON.parse(JSON.stringify(understand(utterance, userTime)));
  expect(`${intentMatches.summary[0].intent} ${entityMatches.VK_StandardObjects}`).toBe(expected);
});

test.each([
  ['I was wondering if you could possibly book a visit to Adare', 'book a visit to Adare'],
  ['would you mind reminding me to call Mary?', 'remind me to call Mary'],
  ['throw in a meeting with Mary tomorrow', 'Create a meeting with Mary tomorrow'],
  ['lunch w mary fri 12.30', 'Create a lunch with mary fri 12.30'],
  ["I've to order ice, don't let me forget", 'Remind me to order ice'],
  ['ring Mary, remind me on Thursday', 'Remind me on Thursday to ring Mary'],
  ['I need to call Mary tomorrow', 'Remind me to call Mary tomorrow'],
  ['remind me to call Aoife, no sorry, Gerard Hanley on Thursday', 'remind me to call Gerard Hanley on Thursday'],
  ['call aoife no wait ronan kerrigan', 'call ronan kerrigan'],
  ['book Eoin for tomorrow at 2, no wait 4', 'book Eoin for tomorrow at 4'],
  ['a visit on Monday at half two, no, three', 'Create a visit on Monday at three'],
  ['a deal worth 30k, sorry, 35k', 'a deal worth 35k'],
  ['book Mary Monday 10 sorry Tuesday 10', 'book Mary Tuesday 10'],
  ['put in a meeting on monday no tuesday at half ten', 'Create a meeting on tuesday at half ten'],
  ['schedule a meeting with liam daly at four no sorry liam barry', 'schedule a meeting with liam barry at four'],
  ['call aoife no call ciara', 'call ciara'],
  ['rang mary byrne no answer, log it', 'rang mary byrne, no answer, log a call'],
  ['log call Mary Byrne they need it before easter', 'Log a call with Mary Byrne, they need it before easter'],
  [
    "rang Jim Dolan, he'll decide soon, so log that and remind me on Friday to call him",
    "rang Jim Dolan, he'll decide soon, log a call and remind me on Friday to call him",
  ],
  [
    'the meeting with Mary went well she wants a cold room log it',
    'Log a visit report for Mary, the meeting went well she wants a cold room',
  ],
  ['make a task no actually an appointment with mary on friday', 'Create an appointment with mary on friday'],
  ['book mary at nine on monday no at ten', 'book mary at ten on monday'],
  ['make it a meeting', 'No, a meeting'],
  ['try her mobile', 'Call her mobile'],
  ['show me her deals instead', 'show me her deals'],
  ['remind me to call Mary tomorrow at ten about the door', 'remind me to call Mary tomorrow at ten about the door'],
  ['remind me to ask about the visit on Monday with Mary', 'remind me to ask about the visit on Monday with Mary'],
  ['move the cold room deal to April 2027', 'Change the close date of the cold room deal to April 2027'],
  ['Mary Byrne rang on Friday they need a door log it', 'Mary Byrne rang last Friday, they need a door, log a call'],
  ['lead from adare dairies for a cold room', 'Create a new lead for Adare Dairies, cold room'],
  ['the task to order seals can wait until Friday', 'Push the order seals task to Friday'],
  ["the cold room deal won't close until March", 'Change the close date of the cold room deal to March'],
  ['how many bakeries have we', 'how many companies in the bakery industry'],
  ['text Mary Byrne the address is 12 Main Street', 'Text Mary Byrne saying the address is 12 Main Street'],
  ['email Mary Byrne the price list', 'email Mary Byrne the price list'],
  ['and her email to mary@example.com', 'Change the email to mary@example.com'],
  ['email from Mary Byrne she accepts the quote', 'Log an email report for Mary Byrne, she accepts the quote'],
  ['add a photo to the cold room deal', 'Attach a photo to the cold room deal'],
  ['new account: Blackrock Foods, Cork', 'new account Blackrock Foods in Cork'],
  ['good morning could you please tell me how many deals we have thank you', 'how many deals we have'],
  ["I'm sorry could you make that eleven o'clock instead please", "make that eleven o'clock instead"],
  ['please send Mary Byrne a text message to say that I am late', 'Text Mary Byrne saying I am late'],
  ['text Mary Byrne please call me thank you', 'Text Mary Byrne saying please call me thank you'],
  ['remind me when I last met Mary Byrne', 'when was I last met Mary Byrne'],
  // "Anyway" and "instead" are no subjects.
  ['book it anyway on Wednesday at ten', 'book it on Wednesday at ten'],
  ['remind me to ring Mary on Wednesday instead', 'remind me to ring Mary on Wednesday'],
  ['set that deal to ninety percent', 'Change the win probability of the deal to 90%'],
  ["Mary cancelled our two o'clock", "Mark our two o'clock meeting with Mary as canceled"],
  ['keep Friday morning free for paperwork', 'Create an appointment called paperwork Friday from 9:00 to 12:00'],
  ['try again tomorrow', 'Remind me tomorrow to call them'],
  ['thanks a million', 'thanks'],
  ["that's sent mark the task done", 'Mark the task as completed'],
  ['can I make the team call', 'when is the team call'],
  ['visit with Mary Byrne the twentieth half two to four', 'Create a visit with Mary Byrne the 20th from 2:30 to 4'],
  ['mary byrnes job title is buyer', 'Change the job title of mary byrne to buyer'],
  [
    'set the next step of Dunmore Bakery to call back on Monday',
    'Change the next step of Dunmore Bakery to call back on Monday',
  ],
  ['the Adare visit will be two hours', 'Make the Adare visit two hours'],
  ['lunch on Friday with Mary not Saturday', 'Create a lunch on Friday with Mary'],
  ['add ten percent to all deals', 'Change the amount by ten percent of all deals'],
  ['we won Adare Dairies', 'Mark the deal with Adare Dairies as won'],
  ['deal with Adare Dairies closed yesterday for 40k', 'deal with Adare Dairies closed yesterday for 40k'],
  [
    'log a call with Mary they are closed so on Friday I call again',
    'Log a call with Mary, they are closed so on Friday I call again',
  ],
  ['the Adare deal is in the bag', 'Mark the Adare deal as won'],
  ["I'm after losing the cold room deal", 'Change the status of the cold room deal to lost'],
  ['drop the price on the cold room to thirty nine', 'Change the price of the cold room to 39'],
  ['who called me today', 'call reports today'],
  // "He" can be somebody else than the recipient.
  ["tell Mary she's late", "Text Mary saying she's late"],
  ["I need to leave early tomorrow what's my last meeting", "what's my last meeting tomorrow"],
  ['I need to know when my next meeting is', 'when is my next meeting'],
  ['make a list of customers in Clare', 'show me customers in Clare'],
  ['book off the eighth of January', 'Create an appointment called off at 9:00 for 8 hours the eighth of January'],
  ['put the dentist in for three on Monday', 'Create an appointment called the dentist at three on Monday'],
  ["we're meeting Mary for lunch on Friday", 'Create a lunch with Mary on Friday'],
  ['cut the cold room price by ten percent', 'Change the amount of the cold room to 10% less'],
  ['mary asked for a discount', 'Add a note for mary: mary asked for a discount'],
  ["I won't be seeing Mary today", 'Mark the meeting with Mary today as canceled'],
  ['Adare Dairies want us to call them back on Monday', 'Remind me on Monday to call Adare Dairies'],
  ['appointment tomorrow 11 am dentist', 'Create an appointment, dentist tomorrow 11 am'],
  ["it's a prospect in Ennis", 'change the location to Ennis'],
  ['no I mean a meeting at three with the team', 'Create a meeting at three with the team'],
  ["I can't make it ask him for the twelfth", 'Text him saying does the 12th suit'],
  ['and call her after', 'Remind me to call her later'],
  ['I spoke to Mary', 'I spoke to Mary, log a call'],
  ['mary byrne at adare dairies dot ie', 'the email is marybyrne@adaredairies.ie'],
  ['increase it to eighty', 'Change the amount of it to 80'],
  ['around seventeen thousand', 'Make it seventeen thousand'],
  ['try the office then', 'Call them on the office number'],
  ['top three', 'the top 3'],
  ['show me everyone called Byrne', 'contacts called Byrne'],
  ['Mary wants to meet on Tuesday instead', 'Move the meeting with Mary to Tuesday'],
  ['just book it for ten', 'book it at ten'],
  ["I've to be in Cork on the seventh from two to five", 'Create an appointment called in Cork on the 7th from 2 to 5'],
  ['first thing Monday send the quote to Mary', 'Remind me Monday to send the quote to Mary'],
  ['is she a buyer', "what's her job title"],
  ['cancel fridays meeting', "Mark friday's meeting as canceled"],
  ["I'm at the Adare visit now", 'show me the Adare visit'],
  ['what did we quote him', 'deals with him'],
  ['set a reminder the day before the fair to order ice', 'Remind me the day before the fair to order ice'],
  ['put that in as a deal', 'Create a new deal for them'],
  ['a deal from it, service plan, 4000', 'Create a new deal for them, service plan, 4000'],
  ['create an account for Adare Salmon its in Adare', 'new account called Adare Salmon in Adare'],

  ['I need to see Mary Byrne before Friday', 'Remind me to see Mary Byrne by Friday'],
  ['he says eleven is better move it', 'Move it to eleven'],
  ['text Mary Byrne and ask her if ten still suits', 'Text Mary Byrne saying does ten still suit'],
  ['how much do we have in the pipeline with Adare Dairies', 'how much are my open deals with Adare Dairies'],
  ['I want to visit someone in Adare next week who should I see', 'customers in Adare next week'],
  ['I need ten minutes with Mary Friday at two', 'Create a meeting with Mary Friday at two for ten minutes'],
  ['he can be reached on 022 66 110', 'Change their office number to 022 66 110'],
  ["I won't make the team call", 'Mark the team call as canceled'],
  ['any leads older than a month', 'any leads created before a month ago'],
  ['call Mary no wait call Jim', 'call Jim'],
  ['no wait eleven', 'no eleven'],
  ['had lunch with Mary Byrne she says yes', 'I met Mary Byrne, she says yes, log a visit report'],
  ['the Adare visit is in Dublin now not Cork', 'Change the location of the Adare visit to Dublin'],
  ['cold room for Adare slipped to March', 'Change the close date of the cold room for Adare deal to March'],
  ['spoke to Mary Byrne about the racks', 'spoke to Mary Byrne about the racks, log a call'],
  ["what's closing soon", "what's closing in the next 30 days"],
  ['my pipeline in Cork', 'my open deals in Cork'],
  ['mark hot the lead for Adare Dairies', 'Change the rank of the lead for Adare Dairies to hot'],
  ['make the Adare visit a site visit', 'Change the type of the Adare visit to site visit'],
  ['the credit limit for Adare Dairies is now 9000', 'Change the credit limit of Adare Dairies to 9000'],
  ['please to create visit at Adare Dairies on monday 14h', 'Create a visit at Adare Dairies on monday 14:00'],
  ['Mary wants to move the site visit to ten', 'Move the site visit with Mary to ten'],
  ['put me down as busy on Friday from two to five', 'Create an appointment called busy on Friday from 2 to 5'],
  ['order panels and seals is done', 'Mark the order panels and seals task as completed'],
  ['new lead company Adare Salmon interested for ice machine', 'Create a new lead for Adare Salmon, ice machine'],
  ['text him nice to meet you', 'Text him saying nice to meet you'],
  ['do I have anything for Adare Dairies today', 'do I have anything with Adare Dairies today'],
  ['I need to ring Mary about the door put it in for Monday', 'Remind me Monday to ring Mary about the door'],
  ['any I have not met this year', 'the ones I have not met this year'],
  ['set a task to order ice high priority due Friday', 'create a high priority task to order ice due Friday'],
  ['leave the first one till Monday', 'Move the first one to Monday'],
  ['change the name to cold room two', 'call it cold room two'],
  ['no sixty', 'Make it 60'],
  // Messages are for the person who reads them.
  ['ask Mary does Tuesday suit', 'Text Mary saying does Tuesday suit'],
  ['ask Mary if she got the quote', 'Text Mary saying did you get the quote'],
  ['ask him can he send his number', 'Text him saying can you send your number'],
  ['ask Mary if the door is ready', 'Text Mary saying is the door ready'],
  ['tell Mary that her order is ready', 'Text Mary saying your order is ready'],
  ["tell him she's late", "Text him saying she's late"],
  ['and eighty percent', 'Change the win probability to 80%'],
  ['do them all on Monday', 'Move them to Monday'],
  ['put a comment on the Adare visit that we need hats', 'Add a note for the Adare visit: we need hats'],
  ['lunch with Mary eleven tomorrow', 'Create a lunch with Mary at eleven tomorrow'],
  ['new customer Moran Foods Lahinch Co Clare', 'new customer Moran Foods in Lahinch, Co Clare'],
  [
    'john joe moran from moran meats in ballina wants a price for a blast chiller',
    'Create a new lead for Moran Meats in Ballina, contact John Joe Moran, blast chiller',
  ],
  ['add Jim Dolan driver at Adare Dairies', 'Create a new contact Jim Dolan, driver at Adare Dairies'],
  ['tomorrow I have to drop off samples', 'Remind me tomorrow to drop off samples'],
  ['tried calling Mary Byrne no answer', 'tried calling Mary Byrne, no answer, log a call'],
  ['and up it to two fifty', 'Change the amount of it to two fifty'],
  ['change the amount to two fifty', 'change the amount to 250'],
  ['move the deal review to two thirty', 'Push the deal review to 2:30'],
  ["it's from the trade fair", 'Change the source to trade show'],
  ['we signed the contract with Adare Dairies', 'Mark the deal with Adare Dairies as won'],
  ['and tell him to call me', 'Text him saying call me'],
  ['is Mary Byrne still the plant manager', "what's Mary Byrne's job title"],
  ['add a task for the cold room deal call Mary', 'Create a task for the cold room deal: call Mary'],
  ['put a reminder in for Friday to order ice', 'Create a task for Friday to order ice'],
  ['any new leads from the web', 'any latest leads from the web'],
  ['let Mary Byrne know by email that the quote is ready', 'email Mary Byrne saying the quote is ready'],
  ['please make a lead out of Adare Dairies they want a cold room', 'Create a new lead for Adare Dairies, cold room'],
  ['we have unfortunately lost the cold room deal', 'Change the status of the cold room deal to lost'],
  ['can the team meeting be moved to Monday', 'Push the team meeting to Monday'],
  ['please book an extra hour for the site visit', 'Move the site visit by an hour longer'],
  ['remind Mary Byrne that the meeting is on Monday', 'Text Mary Byrne saying the meeting is on Monday'],
  ['put two hours in the diary on Friday for reports', 'Create an appointment called reports on Friday for two hours'],
  // Facts about a customer become notes.
  ['Adare Dairies are closed until Monday', 'Add a note for Adare Dairies: Adare Dairies are closed until Monday'],
  ['Adare Dairies has which deals', 'Adare Dairies has which deals'],
  ["Mary can't make Tuesday at ten", "Mary can't make Tuesday at ten"],
  ['Mary Byrne signed the contract', 'Mark the deal with Mary Byrne as won'],
  ["check if I'm free on Thursday at two", 'am I free on Thursday at two'],
  [
    'just left Adare Dairies log a visit they want a quote by Tuesday',
    'just left Adare Dairies, they want a quote by Tuesday, log a visit report',
  ],
  // A person, or something else. Only the app knows the contacts.
  ['put in lunch with mary at one', 'Create an appointment, lunch with mary at one'],
  ['put in a haircut tomorrow at six', 'Create an appointment, haircut tomorrow at six'],
  ['order sample panels is done', 'Mark the order sample panels task as completed'],
  ['adare dairies want a cold room for 12k', 'Create a new deal for Adare Dairies, cold room, 12k'],
  ['does adare dairies want a cold room', 'does adare dairies want a cold room'],
  ['see mary not monday tuesday at nine', 'Create an appointment, mary tuesday at nine'],
  ["I'm going to see Mary on Friday at like three", 'Create a visit with Mary on Friday at three'],
  ['we had tea this morning, write that up as a visit', 'we had tea this morning, log a visit report'],
  ['jot this down: they moved', 'Add a note: they moved'],
  ['Reminder 0800 tomorrow, check the tires', 'Remind me 08:00 tomorrow to check the tires'],
  ["I'm supposed to tell Mary, can you remind me later today", 'Remind me later today to tell Mary'],
  ['remind me 2 order 5 filters', 'remind me to order 5 filters'],
  ["she can't, make it 12", 'make it 12'],
  ['the cold room is up 5k', 'Change the amount of the cold room to 5k more'],
  ['the cold room is up to 50k', 'Change the amount of the cold room to 50k'],
  ['actually put Eoin instead of Marta', 'No, Eoin'],
  ["Gerard can't do Tuesday, can we say Wednesday", 'Move the meeting with Gerard Tuesday to Wednesday'],
  ["I've a meeting with Mary Monday, half nine", 'Create a meeting with Mary Monday, half nine'],
  ['Mary Byrne Thursday 2pm', 'Create an appointment, Mary Byrne Thursday 2pm'],
  ["a visit on Tuesday, no hang on, I've the dentist, Wednesday week at 3", 'Create a visit on Wednesday week at 3'],
  [
    'there is a deal in Mallow worth forty, no, forty five thousand, log it',
    'create a new deal in Mallow worth forty five thousand',
  ],
  ["cancel my 2 o'clock", "Mark my 2 o'clock meeting as canceled"],
  ['I need to talk to Mary Byrne, put a call in for Friday 3pm', 'Create a call with Mary Byrne on Friday 3pm'],
  [
    'met a lad at the fair, Jim Dolan, buyer with Adare Dairies. save him as a contact',
    'Create a new contact Jim Dolan, buyer at Adare Dairies, fair',
  ],
  [
    'new contact rita o shea sales director at Adare Dairies oh eight six double five one two three four',
    'Create a new contact Rita O’Shea, sales director at Adare Dairies, 086551234',
  ],
  [
    'call Mary Byrne about the invoice on Thursday, put that down as a task',
    'Remind me to call Mary Byrne about the invoice on Thursday',
  ],
  ["remind me Mary's on leave til the 11th", "Remind me that Mary's on leave until the 11th"],
  ['can you take a note that Adare Dairies close early', 'Add a note that Adare Dairies close early'],
  [
    'email from Mary Byrne, she accepts the price, log that',
    'email from Mary Byrne, she accepts the price, log an email report',
  ],
  [
    "saw Mary Byrne at the show, she's interested in a cold room. new lead, warm, 40k",
    'Create a new warm lead for Mary Byrne, cold room, from the trade fair, 40k',
  ],
  ['add a note to it ronan wants a discount', 'Add a note for it: ronan wants a discount'],
  ['add a note to the heat recovery deal eoin agrees', 'Add a note for the heat recovery deal: eoin agrees'],
  ['add a note to the deal in Adare', 'add a note to the deal in Adare'],
  ['add another note, ask for Mick at the gate', 'Add a note: ask for Mick at the gate'],
  ['put the cold room up by ten thousand', 'Change the amount of the cold room to ten thousand more'],
  ['no show at Adare Dairies this morning, log that', 'no show at Adare Dairies this morning, log a visit report'],
  ['move Mary Byrne from Tuesday to Wednesday', 'Move the meeting with Mary Byrne Tuesday to Wednesday'],
  [
    "I've to collect the kids at 3 on Thursday, block out an hour",
    'Create an appointment called collect the kids at 3 on Thursday for an hour',
  ],
  ['dinner with Mary on Thursday at eight', 'Create a dinner with Mary on Thursday at 8 pm'],
  ['sorry its 65', "sorry it's 65"],
  [
    'visited Adare Dairies yesterday mary showed me the bay',
    'visited Adare Dairies yesterday, mary showed me the bay, log a visit report',
  ],
  ['new prospect in cobh called great island seafood', 'new prospect called great island seafood in cobh'],
  ["Mary Byrne's email is now mary@adare.ie", "Change Mary Byrne's email to mary@adare.ie"],
  [
    'mary referred me to doyle ice in cobh they want a cold room add them as a lead',
    'Create a new lead for Doyle Ice in Cobh, cold room',
  ],
  ['text Mary Byrne the visit is off', 'Text Mary Byrne saying the visit is off'],
  ["text Mary I'm late for the visit", "Text Mary saying I'm late for the visit"],
  ['text Mary Byrne about the visit', 'text Mary Byrne about the visit'],
  ["she's not answering text her to ring me back", 'Text her saying ring me back'],
  ['lead for adare dairies they need two tanks', 'Create a new lead for Adare Dairies, two tanks'],
  ['which of my deals close this month', 'my deals that close this month'],
  ['the site visit is moved to the fifteenth', 'Push the site visit to the 15th'],
  ['tell mary the quote is ready', 'Text mary saying the quote is ready'],
  ["rang Mary she'll sign on Monday log that", "rang Mary, she'll sign on Monday, log a call"],
  ['Mary Byrne has a new mobile, 086 222 3344', 'Change the mobile of Mary Byrne to 086 222 3344'],
  ['make the budget 70k', 'Change the budget to 70k'],
  ['Mary Byrne, shes the owner, and its budget', "Mary Byrne, she's the owner, and its budget"],
  ['put prepare my numbers in for Friday', 'Create an appointment called prepare my numbers on Friday'],
  ['what did I talk to Mary about last time', 'visit reports with Mary'],
  ['anything I need to do for her', 'open tasks for her'],
  ['where are we with the cold room in Adare', 'show me the cold room in Adare'],
  ['morning, who am I seeing first today', 'What is my next appointment today'],
  ['start a deal for Adare Dairies', 'Create a new deal for Adare Dairies'],
  ['I need a new lead for Adare Dairies', 'Create a new lead for Adare Dairies'],
  ['I need a contact at Adare Dairies', 'I need a contact at Adare Dairies'],
  ['the cold room deal in Adare is now 125k', 'Change the amount of the cold room deal in Adare to 125k'],
  ['they knocked the cold room in Adare down to 35k', 'Change the amount of the cold room deal in Adare to 35k'],
  ['the Adare Dairies lead is warm now', 'Change the rank of the Adare Dairies lead to warm'],
  ['lost the Adare deal, too expensive', 'Change the status of the Adare deal to lost, too expensive'],
  ["my 2 o'clock has to move to monday same time", "Push my 2 o'clock to monday"],
  ['the site drawings are sorted, tick it off', 'Mark the site drawings as completed'],
  ["Adare Dairies aren't interested anymore, close the lead", 'Change the status of the Adare Dairies lead to retired'],
  ['the deal closing in march', 'the deal closing in march'],
  ["Mary Byrne can't make Monday, move our visit to Tuesday at 10", 'Push the visit with Mary Byrne to Tuesday at 10'],
  ['log it, he was busy', 'Log a call with them, he was busy'],
  ['can we do Friday instead?', 'Make it Friday instead?'],
  ['had a meeting with Mary on Monday, all good', 'I met Mary last Monday, all good, log a visit report'],
  ['Mary Byrne: she wants a quote, note that down', 'Add a note for Mary Byrne: she wants a quote'],
  ['tomorrow at 10 coffee with Mary', 'Create a coffee with Mary tomorrow at 10'],
  ['I need to book the forklift on Friday', 'Remind me to book the forklift on Friday'],
  [
    "met a new guy at Adare Dairies, Jim Dolan, he's the plant manager, 087 222 3344",
    'Create a new contact Jim Dolan, plant manager at Adare Dairies, 087 222 3344',
  ],
  [
    "I want to add a new hot lead. It's Adare Dairies. They need a cold room, budget 35k.",
    'Create a new hot lead for Adare Dairies, cold room, 35k',
  ],
  [
    'create a lead for castle foods in adare the contact is noel burke budget 60000',
    'Create a new lead for Castle Foods in Adare, contact Noel Burke, 60000',
  ],
  [
    'new lead anna kelly, kelly bakery in adare, interested in a cold room',
    'Create a new lead for Kelly Bakery in Adare, contact Anna Kelly, cold room',
  ],
  [
    'Adare Dairies are looking for a cold room, put it in as a hot lead',
    'Create a new hot lead for Adare Dairies, cold room',
  ],
  ['just out of Adare Dairies, they want a PDF, note that down', 'Add a note for Adare Dairies: they want a PDF'],
  ['Adare Dairies are closed on Fridays, make a note of that', 'Add a note for Adare Dairies: are closed on Fridays'],
  ['deal with Adare Dairies is now 75k', 'deal with Adare Dairies is now 75k'],
  ['new deal for adare heat recovery 45k', 'Create a new deal for Adare, heat recovery, 45k'],
  [
    "new lead tom carey carey's deli athlone 087 123 4567",
    "Create a new lead for Carey's Deli in Athlone, contact Tom Carey, 087 123 4567",
  ],
  ['add lead for New Ross Oysters cold room warm', 'Create a new lead for New Ross Oysters, cold room, warm'],
  ['how much is in negotiation', 'how much are my deals in negotiation'],
  ['add 3 doors to the Adare deal', 'Change the Adare deal to add 3 doors'],
  ['change the time of the Adare visit to 3', 'Push the Adare visit to 3'],
  ['add a visit on the 14th to Adare Dairies at two', 'Create a visit on the 14th to Adare Dairies at two'],
  [
    "change Mary Byrne's email to mary at adare dairies dot ie",
    'Change the email of Mary Byrne to mary@adaredairies.ie',
  ],
  ["log yesterday's visit to Adare Dairies", 'Log a visit report for Adare Dairies yesterday'],
  ["Mary Byrne can't make 9.30, move it to 11", 'Move the meeting with Mary Byrne to 11'],
  [
    'Mary Byrne is the new buyer at Adare Dairies, 066 915 1234',
    'Create a new contact Mary Byrne, buyer at Adare Dairies, office 066 915 1234',
  ],
  ['I rang Mary back, tick that off', 'Mark the task for Mary as completed'],
  ['remind me Friday to order seals then', 'remind me Friday to order seals'],
  ['tell Mary sorry, Friday is off', 'Text Mary saying sorry, Friday is off'],
  ['remind me on Monday that there is no Friday delivery', 'remind me on Monday that there is no Friday delivery'],
  ['call Aoife, no rush', 'call Aoife, no rush'],
  ['do I have a call with Aoife tomorrow', 'do I have a call with Aoife tomorrow'],
  ['what did I ask you to remind me', 'what did I ask you to remind me'],
  // The request after some news counts.
  ["Una's back on the 14th, remind me to ring her then", "Una's back on the 14th, remind me on the 14th to ring her"],
  ['Eoin rang, push the site visit to the 20th', 'Push the site visit to the 20th'],
  ['Eoin rang, he wants to move the site visit to the 20th', 'Move the site visit with Eoin to the 20th'],
  ['Eoin rang, remind me to send him the quote', 'remind me to send Eoin the quote'],
  ['Eoin is away text him happy new year', 'Text Eoin saying happy new year'],
  ["I'm in Adare on Friday remind me to bring the drill", "I'm in Adare on Friday, remind me to bring the drill"],
  [
    'make a task to call Eoin tomorrow at 8 and put it under the cold room deal',
    'create a task for the cold room deal to call Eoin tomorrow at 8',
  ],
  [
    'make a note on the cold room deal for Adare Dairies that Eoin wants it white',
    'Add a note for the cold room deal of Adare Dairies: Eoin wants it white',
  ],
  ['have I got time for a call on Monday at 11', 'am I free on Monday at 11'],
  [
    "add a contact for Adare Dairies first name Jim last name Dolan he's the buyer",
    'Create a new contact Jim Dolan, buyer at Adare Dairies',
  ],
  ['now add a lead for them for two cold rooms', 'Create a new lead for them, two cold rooms'],
  ["invite Eoin to lunch after that at one o'clock", "Create a lunch with Eoin that day at one o'clock"],
  ['put Adare cold room deal to proposal', 'Change the stage of the Adare cold room deal to proposal'],
  ['what have I got on Saturday then', 'what have I got on Saturday'],
  ['move it to Monday instead of Friday', 'move it to Monday'],
  ["actually don't, text her instead that I'm late", "Text her saying I'm late"],
  ["don't call her", "don't call her"],
  ["her mobile is wrong, it's 087 222 3344", 'Change the mobile to 087 222 3344'],
  ['Eoin might cancel the visit', 'Eoin might cancel the visit'],
  ['did Eoin cancel the visit', 'did Eoin cancel the visit'],
  ["cancel that, he can't make it", "cancel it, he can't make it"],
  [
    'Adare cold room deal is lost, too expensive',
    'Change the status of the Adare cold room deal to lost, too expensive',
  ],
  ["Mary Byrne's email is wrong, it's mary@adare.ie", 'Change the email of Mary Byrne to mary@adare.ie'],
  ['take a note for Adare Dairies the pier is closed', 'Add a note for Adare Dairies: the pier is closed'],
  ['add that she prefers email', 'Add a note that she prefers email'],
  ['remind me to call Eoin tomorrow and make it urgent', 'create a high priority task to call Eoin tomorrow'],
  [
    'remind me to order seals by Friday low priority use the old part number',
    'create a low priority task to order seals by Friday, use the old part number',
  ],
  [
    'new task order seals high priority call the depot first',
    'create a high priority task to order seals, call the depot first',
  ],
  ['remind me to check the high priority orders on Friday', 'remind me to check the high priority orders on Friday'],
  ["I've sent Mary the revised quote, tick that off", 'Mark the revised quote as completed'],
  ['Cork freezer has gone up to 31,500', 'Change the amount of the Cork freezer to 31,500'],
  ['For the file on Adare Dairies: they pay late', 'Add a note for Adare Dairies: they pay late'],
  ["drop the reference visit, he's sick", "Mark the reference visit as canceled, he's sick"],
  [
    'lead for Castletown Butter Siobhan Casey wants an ice machine',
    'Create a new lead for Castletown Butter, contact Siobhan Casey, ice machine',
  ],
  ['new lead, they want a cold room for apples', 'Create a new lead for them, cold room for apples'],
  ['okay, what about Tuam', 'what about Tuam'],
  ['what else have I for tomorrow', "what's on tomorrow"],
  ['need a word with Mary Byrne, got a number for her?', 'phone number of Mary Byrne'],
  ['put me down to phone Mary on Monday', 'remind me to phone Mary on Monday'],
  ['order ice before the 8th - task', 'create a task to order ice before the 8th'],
  ['leave out the ones under fifty thousand', 'only the ones over fifty thousand'],
  ['remind me to check if the job is urgent', 'remind me to check if the job is urgent'],
  ["Wrong name, it's Ardmore Sea Foods", 'call it Ardmore Sea Foods'],
  ['call with Mary an hour ago', 'Log a call with Mary an hour ago'],
  [
    'got chatting to a fella from Adare Dairies at the mart he might want a cold room put it in as a lead',
    'Create a new lead for Adare Dairies, cold room, at the mart',
  ],
  [
    "Someone from Adare Dairies rang, Joan Tierney, they're after evaporators. Lead please",
    'Create a new lead for Adare Dairies, contact Joan Tierney, evaporators',
  ],
  [
    'Adare Dairies are up for a glycol chiller, 64k. Set up the deal',
    'Create a new deal for Adare Dairies, glycol chiller, 64k',
  ],
  ['cancel the meeting that I have with Eoin', 'Mark the meeting with Eoin as canceled'],
  ['Adare Dairies closes at five on Friday', 'Add a note for Adare Dairies: Adare Dairies closes at five on Friday'],
  ['they have twenty five employees', 'Change the number of employees to 25'],
  ['the site visit is at the Mallow plant', 'Change the location of the site visit to the Mallow plant'],
  ['move Cork freezer to proposal', 'Change the stage of the Cork freezer to proposal'],
  ['Mary Byrne left the company', 'Add a note for Mary Byrne: Mary Byrne left the company'],
  ['we are out of ice so I need to order more today', 'we are out of ice, remind me to order more today'],
  ["since it's sunny book a lunch with Mary on Friday", "it's sunny, book a lunch with Mary on Friday"],
  ['I won the Cork freezer for 115', 'Change the status of the Cork freezer to won and the amount to 115k'],
  ['make tomorrow’s demo online', 'Change the location of tomorrow’s demo to online'],
  ['task for next week Thursday ring Mary', 'Create a task for next week Thursday to ring Mary'],
  ['call off the site visit', 'Mark the site visit as canceled'],
  ["update the Cork deal, it's 45k now", 'Change the amount of the Cork deal to 45k'],
  ['complete order ice', 'Mark the order ice task as completed'],
  [
    'new deal for Adare Dairies cold room 75k June',
    'Create a new deal for Adare Dairies, cold room, 75k, closing in June',
  ],
  ['put her down for a call on Tuesday at noon', 'Create a call with her on Tuesday at noon'],
  ['new account Cork Cheese its a dairy in Cork', 'new account Cork Cheese in Cork, dairy industry'],
  ['I want to sell a cold room to Adare Dairies for 9000', 'Create a new deal for Adare Dairies, cold room, 9000'],
  [
    "move Mary's quote task to Monday and make it high priority",
    "Change the due date of Mary's quote task to Monday and the priority to high",
  ],
  ['ask Mary for the drawings', 'Text Mary saying can you send me the drawings'],
  ['task: order ice, 14th', 'Create a task to order ice on the 14th'],
  ['push the visit to quarter to four', 'Push the visit to quarter to four'],
  ['ok save that task for tomorrow', 'ok save it for tomorrow'],
  ['mark the quote as sent', 'Mark the quote as completed'],
  ['drop the Adare deal to a hundred and forty', 'Change the amount of the Adare deal to 140'],
  [
    'get me thirty minutes with Mary on Friday at two',
    'Create a meeting with Mary on Friday at two for thirty minutes',
  ],
  [
    "new contact Jim Dolan, he's the lead engineer at Adare Dairies",
    'Create a new contact Jim Dolan, lead engineer at Adare Dairies',
  ],
  ['Add Jim Dolan, works manager at Adare Dairies', 'Create a new contact Jim Dolan, works manager at Adare Dairies'],
  [
    "Jim Dolan, Adare Dairies, he's head of quality and safety. Add him as a contact",
    'Create a new contact Jim Dolan, head of quality and safety at Adare Dairies',
  ],
  ['add customer burren smokehouse lisdoonvarna', 'new customer burren smokehouse in lisdoonvarna'],
  [
    'the Tralee Distillery service plan is in proposal now',
    'Change the stage of the Tralee Distillery service plan to proposal',
  ],
  ['new contact una lead at adare dairies', 'Create a new contact Una Lead at adare dairies'],
  ['rang mary byrne she wants a quote log that call', 'rang mary byrne, she wants a quote, log a call'],
  [
    'jot down on the dryer deal for Adare Dairies that they need it soon',
    'Add a note for the dryer deal of Adare Dairies: they need it soon',
  ],
  ["wrong day, it's Tuesday", "it's Tuesday"],
  ['that should have been a deal', 'No, a deal'],
  ['remind me when I get back to ring the bank', 'remind me to ring the bank when I get back'],
  ["move Friday's meeting with Una to Monday and tell her", "Push Friday's meeting with Una to Monday and tell her"],
  ['his plant is closed so push the site visit to the 20th', 'Push the site visit to the 20th, his plant is closed'],
])('understands "%s" as the plain request "%s"', (utterance, query) => {
  expect(understand(utterance, userTime)).toMatchObject({ query });
});

test.each([
  ['order ice and assign it to Orla', 'remind me to order ice', ['assign it to Orla']],
  ['call Mary and flag it, thanks a million', 'remind me to call Mary', ['flag it']],
  ['order ice, a visit to Mary on Friday at 2', 'remind me to order ice', ['a visit to Mary on Friday at 2']],
  [
    'order ice on Monday and print the list on Friday',
    'remind me to order ice on Monday',
    ['print the list on Friday'],
  ],
  ['call Mary about the oven, if that’s ok', 'remind me to call Mary about the oven', undefined],
  ['tell Mary it’s urgent', 'remind me to tell Mary it’s urgent', undefined],
])('keeps instructions such as "%s" out of a new task', (text, query, omittedWords) => {
  expect(understand(`remind me to ${text}`, userTime)).toMatchObject({ query, ...(omittedWords && { omittedWords }) });
});

test('only phone numbers become a new phone number', () => {
  const fieldsOf = (value: string) =>
    Object(understand(`change her mobile number to ${value}`, userTime).entityMatches).VK_StandardFields;
  expect([fieldsOf('087 555 1234'), fieldsOf('45'), fieldsOf('the office one')]).toEqual([
    ['MobileNumber'],
    undefined,
    undefined,
  ]);
});

test('names in the text of a note don’t say for whom it is', () => {
  const { entityMatches } = understand('add a note for Mary Byrne: Eoin Gleeson is away', userTime);
  expect(entityMatches).toMatchObject({ VK_RecordName: ['Mary Byrne'] });
});

test('people who weren’t there belong to no visit', () => {
  const { entityMatches } = understand("visited Adare Dairies. Mary Byrne wasn't there", userTime);
  expect(entityMatches).toMatchObject({ VK_RecordName: ['Adare Dairies'] });
});

test('an instruction after a topic or a name is no part of it', () => {
  const visit = understand(
    'book a visit with Mary on Friday at 2 about the oven and invite Eoin and make it urgent',
    userTime,
  );
  expect(visit.query).toBe('Create a visit with Mary on Friday at 2 and Eoin, urgent about the oven');
  const lead = understand('new lead for Adare Dairies for a cold room and let Orla know', userTime);
  expect(lead).toMatchObject({ query: expect.not.stringContaining('know'), omittedWords: ['let Orla know'] });
});

test.each([
  ['Mary Byrne is the new buyer at Adare Dairies', 'Change the job title of Mary Byrne to buyer'],
  ['Mary Byrne is the new buyer at Ballymore Creamery', 'Mary Byrne is the new buyer at Ballymore Creamery'],
  ['Jim Dolan is the new buyer at Adare Dairies', 'Jim Dolan is the new buyer at Adare Dairies'],
])('"%s" is about a known contact only if the company is hers', (text, request) => {
  const known = { people: ['Mary Byrne'], employers: ['Adare Dairies'], companies: [] };
  expect(withNewJob(text, known)).toBe(request);
});

test.each([
  ['call kieran o brien', 'call Ciarán O’Brien'],
  ['ashling mc carthys number', 'Aisling McCarthy’s number'],
  ['who is at bally more creamery', 'who is at Ballymore Creamery'],
  ['task for owen to bring the trailer back', 'task for owen to bring the trailer back'],
  ['give siobhan a ring', 'give Siobhán a ring'],
  ['the email is aisling@ballymorecreamery.ie', 'the email is aisling@ballymorecreamery.ie'],
  ['new contact kieran o brien at ballymore creamery', 'new contact kieran o brien at Ballymore Creamery'],
  ['call the creamery in mallow', 'call Ballymore Creamery'],
  ['ballymore creamery as a customer', 'Ballymore Creamery as a customer'],
  ['breweries in mallow', 'breweries in mallow'],
  ['just left ballymore creamery eoin wants a quote', 'just left Ballymore Creamery. Eoin Gleeson wants a quote'],
  ['was in ballymore creamery the pump is broken', 'was in Ballymore Creamery. the pump is broken'],
  ['move eoins visit to friday at two', 'move Eoin’s visit to friday at two'],
  ['visited ballymore creamery with eoin', 'visited Ballymore Creamery with eoin'],
])('reads the names in "%s" as a speech recognizer means them', (text, corrected) => {
  const people = ['Ciarán O’Brien', 'Aisling McCarthy', 'Eoin Gleeson', 'Siobhán Hayes'];
  const towns = [{ name: 'Ballymore Creamery', town: 'Mallow', industry: 'DAIRY' }];
  const employers = people.map(() => 'Ballymore Creamery');
  expect(correctNames(text, { people, employers, companies: ['Ballymore Creamery'], towns })).toBe(corrected);
});
