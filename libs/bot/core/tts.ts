import type { Platform, Speaker, SpeechVoice } from 'platform';
import { coreError } from './errors.ts';
import type { SpeechOutput, VoicePreference } from './services.ts';
import { Timers } from './timers.ts';

/**
 * Maximum time without a pause, in milliseconds. In some browsers, network voices stop after 15 seconds without one.
 */
const pauseInterval = 10_000;

type RequestedVoice = Required<VoicePreference>;

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** Conditions for a matching voice, strictest first. */
const matches: readonly ((voice: SpeechVoice, preference: RequestedVoice) => boolean)[] = [
  (voice, { lang, name }) => isSame(voice.lang, lang) && isSame(voice.name, name),
  (voice, { lang }) => isSame(voice.lang, lang),
  (voice, { lang }) => voice.lang.includes(lang),
];

/** Returns the best voice for the preferences, which are sorted by priority. */
export function findVoice(
  voices: readonly SpeechVoice[],
  preferences: readonly VoicePreference[],
  language: string | undefined,
): SpeechVoice | undefined {
  const requestedVoices = preferences.map(({ lang = '', name = '' }) => ({ lang, name }));
  for (const isMatch of matches) {
    for (const requestedVoice of requestedVoices) {
      const found = voices.find((voice) => isMatch(voice, requestedVoice));
      if (found) return found;
    }
  }
  return voices.find(({ lang }) => lang === language) ?? voices.find((voice) => voice.default) ?? voices[0];
}

/** Reads texts aloud with the phone's voices. */
export class SpeechSynthesisService implements SpeechOutput {
  readonly #timers = new Timers<'pause'>();
  readonly #end = new AbortController();
  readonly #ready: Promise<Speaker>;
  readonly #language: string | undefined;
  #speaker: Speaker | undefined;
  #voice: SpeechVoice | undefined;

  /** Throws "TTSNoWebAPI" on a phone without speech output. */
  constructor({ device, speech }: Pick<Platform, 'device' | 'speech'>) {
    if (!speech) throw coreError('TTSNoWebAPI');
    this.#language = device.locales[0];
    this.#ready = speech.start(this.#end.signal);
    this.getVoices().then(
      (voices) => {
        this.#voice ??= findVoice(voices, [], this.#language);
      },
      // The service was destroyed before the phone had a voice.
      () => {},
    );
  }

  /** Does nothing until the phone has loaded its voices. */
  speak(text: string): void {
    const [speaker, voice] = [this.#speaker, this.#voice];
    if (!speaker || !voice) return;
    if (speaker.isPaused) speaker.resume();
    speaker.speak({ text, voice, pitch: voice.pitch || 1, rate: voice.rate || 1, volume: voice.volume || 1 });
    if (!voice.localService) this.#pauseRegularly(speaker);
  }

  cancel(): void {
    if (!this.#speaker?.isSpeaking) return;
    this.#speaker.cancel();
    this.#timers.stopAll();
  }

  /** Resolves when the phone has loaded its voices. */
  async getVoices(): Promise<readonly SpeechVoice[]> {
    const speaker = await this.#ready;
    this.#speaker = speaker;
    const voices = speaker.getVoices();
    if (voices.length > 0) return voices;
    return new Promise((resolve) => {
      const stopListening = speaker.onVoicesChange(() => {
        const newVoices = speaker.getVoices();
        if (newVoices.length === 0) return;
        stopListening();
        resolve(newVoices);
      });
      this.#end.signal.addEventListener('abort', stopListening);
    });
  }

  /** Uses a default voice if none matches the preferences. */
  async setVoice(preferences: readonly VoicePreference[]): Promise<void> {
    this.#voice = findVoice(await this.getVoices(), preferences, this.#language);
  }

  getVoice(): SpeechVoice | undefined {
    return this.#voice;
  }

  destroy(): void {
    this.cancel();
    this.#end.abort();
  }

  #pauseRegularly(speaker: Speaker): void {
    this.#timers.start('pause', pauseInterval, () => {
      if (!speaker.isSpeaking) return;
      speaker.pause();
      speaker.resume();
      this.#pauseRegularly(speaker);
    });
  }
}
