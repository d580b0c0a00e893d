/*
 * Tests the way from microphone samples to recognized text: first the resampler alone, then the
 * whole service on a simulated phone whose sockets play the voice server. The service tests share
 * `start`, which connects one service to one phone and collects what the server and the callbacks
 * receive in a single list, so an expected array also fixes the order of events. `take` empties
 * that list, so an assertion sees just what happened since the previous call.
 */
import { type ServerSocket, SimulatedPhone } from 'platform/simulated';
import { expect, it, vi } from 'vitest';
import type { RecognitionCallbacks, RecognitionResult } from '../services.ts';
import { AuthTokenService } from '../token.ts';
import { SpeechRecognitionService } from './recognitionService.ts';
import { Resampler } from './resampler.ts';

const blockSize = 4096;
/**
 * `start` is the position of the block in the whole recording, so that the sine continues from one
 * block to the next without a jump.
 */
const tone = (hertz: number, rate: number, start = 0) =>
  Float32Array.from({ length: blockSize }, (_, at) => 0.5 * Math.sin((2 * Math.PI * hertz * (start + at)) / rate));

// The third column is the filter's delay in output samples: half the filter's length.
it.each([
  [48_000, [1305, 1365, 1366, 1365, 1365, 1366, 1365], 90.5 / 3],
  [44_100, [1414, 1486, 1486, 1486], 99.5 / 2.75625],
  [16_000, [4096, 4096], 0],
])('keeps speech and removes higher frequencies across blocks, at %i Hz', (rate, sizes, delay) => {
  const record = (hertz: number) => {
    const resampler = new Resampler();
    return sizes.map((_, block) => resampler.resampleTo16k(tone(hertz, rate, block * blockSize), rate));
  };
  const speech = record(1000);
  // At 48,000 Hz, the sizes fit a filter of 180 taps: (4096 - 180) / 3 gives 1305 and leaves one
  // sample over, then 4097 / 3 gives 1365 and leaves two, then 4098 / 3 gives 1366.
  expect(speech.map(({ length }) => length)).toEqual(sizes);
  const samples = speech.flatMap((frame) => [...frame]);
  // At 44,100 Hz, a fraction of a sample is lost between two blocks.
  const continuousSamples = rate === 44_100 ? samples.slice(0, sizes[0]) : samples;
  // An amplitude of 0.5 becomes about 16,383 of 32,767. The first output sample lies `delay`
  // samples into the tone, so the expected sine is shifted by as much.
  const errors = continuousSamples.map(
    (sample, index) => sample - 16_383 * Math.sin((2 * Math.PI * 1000 * (index + delay)) / 16_000),
  );
  expect(Math.max(...errors.map(Math.abs))).toBeLessThan(150);
  // 16,000 samples per second can't represent 9000 Hz, which would come back as an audible 7000 Hz
  // if the filter let it through. At 16,000 Hz, blocks aren't filtered, so there is nothing to
  // check.
  if (rate > 16_000) expect(Math.max(...record(9000).flatMap((frame) => [...frame]))).toBeLessThan(20);
});

it('clips samples, and rejects an unsupported sample rate', () => {
  const samples = Float32Array.from([1.5, -1, 0.99999, -0.99999, 0]);
  // 1.5 is limited to 1, and -1 becomes -32,767 rather than -32,768. 0.99999 * 32,767 is about
  // 32,766.7, and the conversion to integers cuts off the fraction.
  expect([...new Resampler().resampleTo16k(samples, 16_000)]).toEqual([32_767, -32_767, 32_766, -32_766, 0]);
  expect(() => new Resampler().resampleTo16k(samples, 22_050)).toThrow();
});

async function start({ isTokenNeeded = false, answer = (socket: ServerSocket) => socket.accept() } = {}) {
  const phone = new SimulatedPhone();
  const sockets: ServerSocket[] = [];
  /** Everything that the server and the callbacks receive, in this order. Sound appears as its number of samples. */
  const events: unknown[] = [];
  phone.sockets.answer((socket) => {
    sockets.push(socket);
    // Sound arrives as 16-bit samples, so half the number of bytes is the number of samples.
    socket.onMessage = (data) => events.push(typeof data === 'string' ? data : data.byteLength / 2);
    answer(socket);
  });
  const tokens = new AuthTokenService();
  // The times are in seconds, so the token is far from expiring.
  const claims = { iat: 0, exp: 1e10, channelId: 'c1', userId: 'ann' };
  tokens.setFetch(() => `a.${btoa(JSON.stringify(claims))}.b`);
  const service = new SpeechRecognitionService(await phone.start(), isTokenNeeded ? tokens : undefined);
  service.setAddress({ URI: 'assistant.test', channelId: 'c1', userId: 'ann', isTLS: true });
  const callbacks: RecognitionCallbacks = {
    // The suffix shows whether the microphone was still open at the moment of the callback.
    onRecognitionText: ({ type, text }: RecognitionResult) =>
      events.push(`${type} ${text}${phone.microphone.isOpen ? ', listening' : ''}`),
    onSpeechNetworkChange: (state) => events.push({ state }),
  };
  /** Starts listening, and lets the user speak. */
  const speak = async (passedCallbacks = callbacks) => {
    // This promise can't be awaited yet: it resolves with the first recorded sound, which is
    // produced two lines below.
    const started = service.startRecognition(passedCallbacks);
    await vi.waitFor(() => expect(phone.microphone.isOpen).toBe(true));
    phone.microphone.record();
    await started;
  };
  // Strings are sent as they are, so that a test can also send invalid JSON.
  const say = (message: object | string) =>
    sockets.at(-1)?.send(typeof message === 'string' ? message : JSON.stringify(message));
  return { phone, service, sockets, callbacks, speak, say, take: () => events.splice(0) };
}

const final = { event: 'finalResult', requestId: 'r1', nbest: [{ utterance: 'Show my accounts', score: 0.9 }] };

it("streams the user's speech, and stops listening before it reports the final result", async () => {
  const { phone, service, sockets, speak, say, take, callbacks } = await start();
  service.setLocale('de-de');
  // An unsupported locale is ignored, so the URL below still contains "de-de".
  service.setLocale('xx-xx');
  await speak();
  expect(sockets[0]?.url).toBe(
    'wss://assistant.test/voice/stream/recognize/de-de/generic?channelId=c1&encoding=audio%2Fraw&userId=ann',
  );
  await vi.waitFor(() => expect(take()).toEqual([{ state: 1 }, 1305]));
  phone.microphone.record();
  // A recording is in progress, so this replaces its callbacks without opening another socket.
  // That's why no further state is reported below.
  await service.startRecognition(callbacks);
  say({ event: 'partialResult', nbest: [{ utterance: 'Show', score: 0.5 }] });
  say(final);
  // "Done" comes before the final text, which lacks ", listening", because the recording is
  // stopped before the callback runs.
  expect(take()).toEqual([1365, 'partial Show, listening', 'Done', 'final Show my accounts']);
  await service.stopRecognition();
  // The recording has already been stopped, so this call just waits until the socket is closed.
  expect(take()).toEqual([{ state: 3 }]);
  await speak();
  // A new recording has a new resampler, so its first block yields 1305 samples again.
  await vi.waitFor(() => expect(take()).toEqual([{ state: 1 }, 1305]));
  await service.stopRecognition();
  expect([take(), phone.microphone.isOpen, phone.sockets.count]).toEqual([['Done', { state: 3 }], false, 0]);
});

it('sends the token first, and then everything recorded before the socket opened', async () => {
  // This `answer` leaves the socket unopened until the test accepts it, so the sound has to be
  // queued.
  const { phone, speak, sockets, take, service, callbacks } = await start({ isTokenNeeded: true, answer: () => {} });
  await speak();
  phone.microphone.record();
  await vi.waitFor(() => expect(sockets).toHaveLength(1));
  // The first recording isn't listening yet, but isn't closed either, so it can neither take new
  // callbacks nor be replaced.
  await expect(service.startRecognition(callbacks)).rejects.toThrow('RecognitionMultipleConnection');
  sockets[0]?.accept();
  expect(sockets[0]?.url).toContain('jwtInBody=true');
  expect(take()).toEqual([expect.stringMatching(/^Bearer a\./), { state: 1 }, 1305, 1365]);
  await service.stopRecognition();
});

it.each([
  ['{"event":"finalResult","nbest":[],"resultCode":0}', 'RecognitionNoSpeechTimeout'],
  ['{"event":"finalResult","resultCode":3}', 'RecognitionTooMuchSpeechTimeout'],
  ['{"event":"partialResult","nbest":[]}', 'RecognitionProcessingFailure'],
  ['{"code":500}', 'RecognitionProcessingFailure'],
  ['no JSON', 'RecognitionProcessingFailure'],
])('stops listening when the server answers %s', async (answer, error) => {
  const { speak, say, take, phone } = await start();
  await speak();
  await vi.waitFor(() => expect(take()).toContain(1305));
  say(answer);
  // The first two answers are final results without text. The other three can't be read as
  // results, so they end the recording as a processing failure.
  expect(take()).toEqual(['Done', `error ${error}`]);
  await vi.waitFor(() => expect(phone.sockets.count).toBe(0));
});

it('never leaves the microphone on', async () => {
  const { phone, service, callbacks, speak, take, sockets } = await start();
  // There is no filter for this rate. `speak` still succeeds, because `start` resolves before the
  // first block is converted, so the error goes to the callback.
  phone.microphone.sampleRate = 22_050;
  await speak();
  expect([take().at(-1), phone.microphone.isOpen]).toEqual(['error RecognitionProcessingFailure', false]);
  await service.stopRecognition();
  phone.microphone.sampleRate = 48_000;

  await speak();
  phone.sockets.cut();
  // A lost connection is reported as an error, unlike the regular close by the server further
  // down, which only changes the state.
  expect([take().slice(-2), phone.microphone.isOpen]).toEqual([
    ['error RecognitionProcessingFailure', { state: 3 }],
    false,
  ]);
  await speak();
  await vi.waitFor(() => expect(take()).toContain(1305));
  sockets.at(-1)?.close();
  expect([take(), phone.microphone.isOpen]).toEqual([[{ state: 3 }], false]);

  // Stopped before anything was heard.
  const stopped = service.startRecognition(callbacks);
  // The rejection is expected before the stop is requested, so that it is handled when it occurs.
  await Promise.all([expect(stopped).rejects.toThrow('ConnectionExplicitClose'), service.stopRecognition()]);
  phone.sockets.answer((socket) => socket.cut());
  await expect(service.startRecognition(callbacks)).rejects.toThrow('NetworkFailure');
  phone.permissions.set('microphone', 'denied');
  await expect(service.startRecognition(callbacks)).rejects.toThrow('RecognitionNoAPI');
  // Without a channel, building the URL fails before a recording is created, so neither microphone
  // nor socket is opened.
  service.setAddress({ URI: 'assistant.test', channelId: '', userId: 'ann', isTLS: true });
  await expect(service.startRecognition(callbacks)).rejects.toThrow('RecognitionNotReady');
  expect([phone.microphone.isOpen, phone.sockets.count]).toEqual([false, 0]);
});
