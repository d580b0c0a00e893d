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
  /** Undefined when nobody could find the choice again. */
  readonly store: KeyValueStore | undefined;
  /** The user's locales, the dearest first. */
  readonly locales: readonly string[];
}

const sdkMetadata = { version: SDK_VERSION };

/** The languages to choose from, in lower case. Empty when any will do. */
const offeredBy = ({ multiLangChat }: MergedSettings) =>
  (multiLangChat?.supportedLangs ?? []).map(({ lang }) => lang.toLowerCase());

/** The language in which the user and the assistant talk. */
export class LanguageSelection {
  readonly #parts: LanguageParts;
  readonly #offered: readonly string[];
  #strings: ChatStrings;
  /** Undefined until one is chosen. */
  #current: ChatLanguage | undefined;

  constructor(parts: LanguageParts) {
    const { settings } = parts;
    this.#parts = parts;
    this.#offered = offeredBy(settings);
    this.#strings = settings.i18n[settings.locale] ?? englishStrings;
  }

  get strings(): ChatStrings {
    return this.#strings;
  }

  /** False while the server finds it out, so that no voice fits the answers. */
  get isKnown(): boolean {
    return this.#current !== null;
  }

  /** What the user chose before, or what the host prefers. Undefined when neither says anything. */
  get preferred(): ChatLanguage | undefined {
    const stored = this.#parts.store?.get(this.#key);
    if (stored) return stored === 'null' ? null : stored;
    if (this.#offered.length === 1) return this.#offered[0];
    const { primary } = this.#parts.settings.multiLangChat ?? {};
    return primary ?? (this.#offered.length > 1 ? null : undefined);
  }

  /**
   * Takes a language that is not offered for null, which has the server find out. With `persist`, tells the server and
   * remembers the choice.
   */
  select(wanted: ChatLanguage, persist = true): ChatLanguage {
    const { core, events, locales, settings } = this.#parts;
    const tag = wanted?.toLowerCase() ?? null;
    const isOffered = tag !== 'und' && (this.#offered.length === 0 || this.#offered.includes(`${tag}`));
    const language = isOffered ? tag : null;
    if (persist) this.#remember(language);
    this.#useVoice(language);
    const locale = language && recognitionLocaleFor(language, locales);
    if (locale) core.setRecognitionLocale(locale);
    // A user who is speaking would be taken down in the language before.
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

  /** The host's voice for the language, or any that speaks it. */
  #useVoice(language: ChatLanguage): void {
    const { core, settings } = this.#parts;
    if (!language) core.cancelTTS();
    if (!language || !settings.enableBotAudioResponse) return;
    const wanted = settings.skillVoices?.find(({ lang }) => lang?.toLowerCase().includes(language));
    // Without one that fits, the phone's own voice reads on.
    core.setTTSVoice([wanted ?? { lang: language }]).catch(() => {});
  }

  #remember(language: ChatLanguage): void {
    const { core, store } = this.#parts;
    const profile = { languageTag: language, ...(language === null && { locale: null }) };
    if (core.isConnected()) {
      core.updateUser({ profile }, { sdkMetadata }).catch((error: unknown) => {
        report('The assistant was not told about the language', error);
      });
    }
    try {
      store?.set(this.#key, `${language}`);
    } catch (error) {
      report('The language could not be remembered', error);
    }
  }
}
