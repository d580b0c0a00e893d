/*
 * Runs voice selection and speech output against a simulated phone. A table of preferences goes
 * through `findVoice` alone, while the other tests drive a whole service. Fake timers let the
 * pause interval of ten seconds elapse at once, and make it possible to count the timers left
 * over.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { findVoice, SpeechSynthesisService } from './tts.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const voice = (lang: string, name: string, more = {}) => ({
  lang,
  name,
  default: false,
  localService: true,
  ...more,
});
const voices = [voice('de-DE', 'Anna'), voice('en-US', 'Sam', { default: true }), voice('en-GB', 'Kate')];

// A stricter condition is tried on the whole preference list before a looser one. In the third
// row, "en-US" alone would match Sam, but "de-DE" with "anna" matches in both language and name,
// so Anna wins.
it.each([
  [[{ lang: 'EN-gb' }], 'fr-FR', 'Kate'],
  [[{ lang: 'fr-FR' }, { lang: 'en-us', name: 'sam' }], 'de-DE', 'Sam'],
  [
    [
      { lang: 'en-US', name: 'Nobody' },
      { lang: 'de-DE', name: 'anna' },
    ],
    'de-DE',
    'Anna',
  ],
  [[{ lang: 'GB' }], 'de-DE', 'Kate'],
  [[{ name: 'Kate' }], 'en-GB', 'Anna'],
  [[{ lang: 'fr-FR' }], 'en-GB', 'Kate'],
  [[], 'it-IT', 'Sam'],
])('finds the best voice for %j on a phone in %s', (preferences, language, name) => {
  expect(findVoice(voices, preferences, language)?.name).toBe(name);
});

it('speaks only after the phone has loaded a voice, and pauses network voices regularly', async () => {
  const phone = new SimulatedPhone();
  const { speech } = phone;
  speech.setVoices([]);
  const service = new SpeechSynthesisService(await phone.start());
  // Lets the start of the speaker settle, so that the service is listening when the voices change
  // below.
  await vi.advanceTimersByTimeAsync(0);
  service.speak('Too early');
  speech.setVoices([voice('en-US', 'Cloud', { localService: false, rate: 1.2 })]);
  await vi.advanceTimersByTimeAsync(0);
  service.cancel();
  service.speak('A long answer');
  expect(speech.latest).toMatchObject({ pitch: 1, rate: 1.2, voice: { name: 'Cloud' } });
  // Pauses fall at 10 and 20 seconds, so 25 seconds contain two of them.
  await vi.advanceTimersByTimeAsync(25_000);
  expect(speech.spokenTexts).toEqual(['A long answer', '(pause)', '(resume)', '(pause)', '(resume)']);
  // The timer due at 30 seconds finds nothing being spoken and doesn't start another.
  speech.isSpeaking = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(vi.getTimerCount()).toBe(0);

  service.speak('Another one');
  service.destroy();
  expect([speech.spokenTexts.at(-1), vi.getTimerCount()]).toEqual(['(cancel)', 0]);
});

it('throws on a phone without speech output', async () => {
  const platform = await new SimulatedPhone().start();
  expect(() => new SpeechSynthesisService({ ...platform, speech: undefined })).toThrow('TTSNoWebAPI');
});
