import type { KeyValueStore } from 'platform';
import { SDK_VERSION } from '../constants.ts';
import { recognitionLocaleFor } from '../core/recognitionLocale.ts';
import { report } from '../core/report.ts';
import type { WebCore } from '../core/webCore.ts';
import type { ChatEventDispatcher } from '../events.ts';
import type { ChatLanguage, MergedSettings } from '../sdk/settings.ts';
import { type ChatStrings, englishStrings } from '../sdk/strings.ts';

export interface LanguageParts {
  readonly settings: MergedSettings;
  readonly core: WebCore;
  readonly events: ChatEventDispatcher;
  /** Undefined for users without a permanent id, whose choice couldn't be found again. */
  readonly store: KeyValueStore | undefined;
  /** The user's locales, in order of preference. */
  readonly locales: readonly string[];
}

const sdkMetadata = { version: SDK_VERSION };

/** Returns the languages that the host offers, in lower case. Empty if any language is allowed. */
const offeredLanguagesOf = ({ multiLangChat }: MergedSettings) =>
  (multiLangChat?.supportedLangs ?? []).map(({ lang }) => lang.toLowerCase());

/** The language in which the user and the assistant communicate. */
export class LanguageSelection {
  readonly #parts: LanguageParts;
  readonly #offeredLanguages: readonly string[];
  #strings: ChatStrings;
  /** Undefined until a language is selected. */
  #current: ChatLanguage | undefined;

  constructor(parts: LanguageParts) {
    const { settings } = parts;
    this.#parts = parts;
    this.#offeredLanguages = offeredLanguagesOf(settings);
    this.#strings = settings.i18n[settings.locale] ?? englishStrings;
  }

  get strings(): ChatStrings {
    return this.#strings;
  }

  /** False during automatic detection, when the right voice for the answers is unknown. */
  get isKnown(): boolean {
    return this.#current !== null;
  }

  /** The user's previous choice, or the host's preference. Undefined if there is neither. */
  get preferred(): ChatLanguage | undefined {
    const stored = this.#parts.store?.get(this.#key);
    if (stored) return stored === 'null' ? null : stored;
    if (this.#offeredLanguages.length === 1) return this.#offeredLanguages[0];
    const { primary } = this.#parts.settings.multiLangChat ?? {};
    return primary ?? (this.#offeredLanguages.length > 1 ? null : undefined);
  }

  /**
   * Selects a language, and returns it. Null, or a language that isn't offered, turns on automatic detection by the
   * server. `persist` also sends the choice to the server and stores it.
   */
  select(requested: ChatLanguage, persist = true): ChatLanguage {
    const { core, events, locales, settings } = this.#parts;
    const tag = requested?.toLowerCase() ?? null;
    const isOffered =
      tag !== 'und' && (this.#offeredLanguages.length === 0 || this.#offeredLanguages.includes(`${tag}`));
    const language = isOffered ? tag : null;
    if (persist) this.#storeChoice(language);
    this.#useVoice(language);
    const locale = language && recognitionLocaleFor(language, locales);
    if (locale) core.setRecognitionLocale(locale);
    // Without a locale for this language, speech would still be recognized in the previous one.
    else if (settings.enableSpeech) core.stopRecognition().catch(() => {});
    this.#strings = settings.i18n[language ?? settings.locale] ?? settings.i18n[settings.locale] ?? englishStrings;
    if (language !== this.#current) {
      this.#current = language;
      events.trigger('chatlanguagechange', language);
    }
    return language;
  }

  get #key(): string {
    const { name, channelId, userId } = this.#parts.settings;
    return `${name}-${channelId}-${userId}`;
  }

  /** Uses the host's preferred voice for the language, or any other voice for it. */
  #useVoice(language: ChatLanguage): void {
    const { core, settings } = this.#parts;
    if (!language) core.cancelTTS();
    if (!language || !settings.enableBotAudioResponse) return;
    const preferredVoice = settings.skillVoices?.find(({ lang }) => lang?.toLowerCase().includes(language));
    // If no voice matches, the phone's default voice is used.
    core.setTTSVoice([preferredVoice ?? { lang: language }]).catch(() => {});
  }

  #storeChoice(language: ChatLanguage): void {
    const { core, store } = this.#parts;
    const profile = { languageTag: language, ...(language === null && { locale: null }) };
    if (core.isConnected()) {
      core.updateUser({ profile }, { sdkMetadata }).catch((error: unknown) => {
        report('Failed to send the selected language:', error);
      });
    }
    try {
      store?.set(this.#key, `${language}`);
    } catch (error) {
      report('Failed to store the selected language:', error);
    }
  }
}
