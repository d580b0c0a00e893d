/*
 * Decides which voice preferences the core's text-to-speech gets, and leaves the speaking to the
 * core. Preferences come from the settings, from the host's calls or, as a fallback, from the
 * speech locale. Methods that change the voice, the service or the locale pass the list through
 * one private method, which keeps it or replaces it with the user's language. That choice depends
 * on shared state, so the order of calls matters.
 */
import { isFunction } from '../core/dispatcher.ts';
import { isObject } from '../core/messages.ts';
import { isValidLocale } from '../core/recognitionLocale.ts';
import type { SpeechOutput, SpeechVoice, VoicePreference } from '../core/services.ts';
import type { WebCore } from '../core/webCore.ts';
import type { MergedSettings } from './settings.ts';

const operations = ['speak', 'cancel', 'getVoice', 'getVoices', 'setVoice'] as const;

const isSpeechOutput = (service: unknown): service is SpeechOutput =>
  isObject(service) && operations.every((name) => isFunction(service[name]));

const notAvailable = (cause?: unknown) => new Error('Text-to-speech is not available.', { cause });

export async function isAnyVoiceAvailable(
  service: Pick<SpeechOutput, 'getVoices'>,
  preferences: readonly VoicePreference[] | VoicePreference = [],
): Promise<boolean> {
  // `flat` accepts a single preference as well as a list. Whole tags are compared without regard
  // to case, so "de-DE" finds "de-de", but "de" doesn't.
  const requestedLanguages = new Set([preferences].flat().map(({ lang = '' }) => lang.toLowerCase()));
  return (
    requestedLanguages.size > 0 &&
    (await service.getVoices()).some(({ lang }) => requestedLanguages.has(lang.toLowerCase()))
  );
}

/** Selects the voice that reads answers aloud. If the host has no preference, uses a voice for the user's language. */
export class SpokenAnswers {
  readonly #core: WebCore;
  readonly #isSpeechEnabled: boolean;
  #isOn: boolean;
  #preferences: readonly VoicePreference[];
  #locale: string;
  /** True after switching to a voice for the user's language, until a voice preferred by the host is available. */
  #usesUserLanguage = false;

  constructor(core: WebCore, settings: MergedSettings) {
    const { enableBotAudioResponse, enableSpeech, skillVoices = [], speechLocale } = settings;
    this.#core = core;
    this.#isSpeechEnabled = enableSpeech;
    this.#isOn = enableBotAudioResponse;
    this.#locale = speechLocale.toLowerCase();
    this.#preferences = skillVoices;
    if (enableBotAudioResponse && skillVoices.length > 0) this.#useVoices(skillVoices);
  }

  async setTTSService(service: SpeechOutput | undefined): Promise<void> {
    // Must come before the switch, so that it reaches the service that may still be reading.
    this.#core.cancelTTS();
    const isUsable = isSpeechOutput(service);
    this.#core.setTTSService(isUsable ? service : undefined);
    if (!isUsable) return;
    // A usable service turns speech on even if the settings left it off.
    this.#isOn = true;
    const isPreferredVoiceAvailable = await isAnyVoiceAvailable(service, this.#preferences);
    this.#preferences = this.#syncTTSLocaleIfUnavailable(isPreferredVoiceAvailable ? this.#preferences : []);
    await service.setVoice(this.#preferences);
  }

  getTTSVoices(): Promise<readonly SpeechVoice[]> {
    return this.#core.getTTSVoices();
  }

  getTTSVoice(): SpeechVoice | undefined {
    try {
      return this.#core.getTTSVoice();
    } catch (error) {
      // The core's error stays available as the cause.
      throw notAvailable(error);
    }
  }

  async setTTSVoice(preferences: readonly VoicePreference[]): Promise<void> {
    try {
      const service = { getVoices: () => this.#core.getTTSVoices() };
      if (await isAnyVoiceAvailable(service, this.#preferences)) this.#usesUserLanguage = false;
      this.#preferences = this.#syncTTSLocaleIfUnavailable(preferences);
      await this.#core.setTTSVoice(preferences);
    } catch (error) {
      throw notAvailable(error);
    }
  }

  followSpeechLocale(locale: string): void {
    // Kept even while speech is off, because `setTTSService` may need it later.
    this.#locale = locale;
    if (!this.#isOn || !isValidLocale(locale)) return;
    const previous = this.#preferences;
    this.#preferences = this.#syncTTSLocaleIfUnavailable(previous);
    // The same array comes back if nothing was replaced, so comparing references is enough.
    if (this.#preferences !== previous && this.#preferences.length > 0) this.#useVoices(this.#preferences);
  }

  /** Returns the preferences, or a voice for the user's language if the host prefers none. */
  #syncTTSLocaleIfUnavailable(preferences: readonly VoicePreference[]): readonly VoicePreference[] {
    if (!this.#isSpeechEnabled || !this.#isOn || !this.#locale) return preferences;
    if (!this.#usesUserLanguage && preferences.length > 0) return preferences;
    // Stays set, so that the next locale replaces this entry instead of treating it as the host's
    // preference. After "de-de", a call with "fr-fr" gives [{ lang: 'fr-fr' }].
    this.#usesUserLanguage = true;
    return [{ lang: this.#locale }];
  }

  #useVoices(preferences: readonly VoicePreference[]): void {
    // If the voice isn't available, the phone's default voice is used.
    this.#core.setTTSVoice(preferences).catch(() => {});
  }
}
