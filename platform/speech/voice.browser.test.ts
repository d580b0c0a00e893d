/*
 * Tests the microphone and speech of the browser platform with the browser's own audio. A
 * generated tone takes the place of the microphone, and `speak` is replaced so that its calls can
 * be read without a sound.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createBrowserPlatform } from '../browser.ts';

afterEach(() => void vi.restoreAllMocks());

it('delivers sound from the microphone in blocks until it is stopped', async () => {
  // Browsers keep a page silent until the user has interacted with it.
  await userEvent.keyboard('a');
  const source = new AudioContext();
  const tone = source.createOscillator();
  const output = source.createMediaStreamDestination();
  tone.connect(output);
  tone.start();
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(output.stream);
  const { microphone } = await createBrowserPlatform();
  const end = new AbortController();
  const blocks: Float32Array[] = [];
  const opened = await microphone?.open(end.signal);
  opened?.listen({ sound: (samples) => blocks.push(samples), lost: () => {} });
  // The tone swings between -1 and 1, so a peak above 0.5 can't come from silence. Blocks arrive
  // asynchronously, hence the polling.
  await expect.poll(() => blocks.some((block) => Math.max(...block) > 0.5)).toBe(true);
  expect([blocks[0]?.length, opened?.analyser.frequencyBinCount]).toEqual([4096, 128]);
  end.abort();
  // The abort listener stops the tracks synchronously, so there is nothing to wait for.
  expect(output.stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended']);
  await source.close();
});

it('speaks with the requested voice, and enables speech with the first click', async () => {
  const speak = vi.spyOn(speechSynthesis, 'speak').mockImplementation(() => {});
  const cancel = vi.spyOn(speechSynthesis, 'cancel');
  const end = new AbortController();
  const speaker = await (await createBrowserPlatform()).speech?.start(end.signal);
  // The second click shows that the blank text is spoken only once.
  for (let clicks = 0; clicks < 2; clicks++) document.body.click();
  expect(speak.mock.calls.map(([{ text }]) => text)).toEqual([' ']);
  const voice = { lang: 'de-DE', name: 'Anna', default: true, localService: true };
  speaker?.speak({ text: 'Hallo', voice, pitch: 1, rate: 1.5, volume: 1 });
  expect(speak.mock.lastCall?.[0]).toMatchObject({ text: 'Hallo', lang: 'de-DE', rate: 1.5 });
  // The first click has already called `cancel`, so the count restarts to cover only the abort.
  cancel.mockClear();
  end.abort();
  expect(cancel).toHaveBeenCalledOnce();
});
