import { recognitionLocaleFor } from '../core/recognitionLocale.ts';
import { warn } from '../core/report.ts';
import { defaultSettings } from './defaultSettings.ts';
import { type ChatSettings, type MergedSettings, olderIcons } from './settings.ts';
import { type ChatStrings, englishStrings } from './strings.ts';

type Texts = NonNullable<ChatSettings['i18n']>;

const randomBetween = (min: number, max: number) => min + Math.floor(Math.random() * (max - min + 1));

/** Creates an id for a user if the host doesn't provide one. */
const createUserId = () => `user${randomBetween(10_000, 99_999)}${Date.now() % 100_000}`;

function withoutScheme(host: string): string {
  const [scheme] = /^https?:\/\//i.exec(host) ?? [];
  if (!scheme) return host;
  warn(`Please remove "${scheme}" from URI.`);
  return host.slice(scheme.length);
}

/** Returns all texts for each of the host's languages. Missing ones are in English. */
function mergeTexts(hostTexts: Texts = {}): MergedSettings['i18n'] {
  const texts: Record<string, ChatStrings> = { en: englishStrings };
  for (const [locale, strings] of Object.entries(hostTexts)) {
    texts[locale.toLowerCase()] = { ...englishStrings, ...strings };
  }
  return texts;
}

/** Returns the first locale that has texts. Texts for its language are enough. */
export function configureLocale(
  locale: string,
  preferred: readonly string[],
  texts: Readonly<Record<string, unknown>>,
) {
  const hasTexts = (wanted: string) => Object.keys(texts).some((key) => key.toLowerCase() === wanted);
  for (const candidate of [locale, ...preferred].map((tag) => tag.toLowerCase())) {
    const language = candidate.split('-')[0] ?? '';
    if (hasTexts(candidate)) return candidate;
    if (hasTexts(language)) return language;
  }
  return 'en';
}

/**
 * Returns the speech recognition locale for the conversation's language. Undefined if the host doesn't specify a
 * language.
 */
function findSpeechLocale({ multiLangChat }: ChatSettings, preferred: readonly string[]): string | undefined {
  const { supportedLangs = [], primary } = multiLangChat ?? {};
  const language = supportedLangs.length === 1 ? supportedLangs[0]?.lang : primary;
  return language ? recognitionLocaleFor(language.toLowerCase(), preferred) : undefined;
}

function mergeIcons(hostSettings: ChatSettings): NonNullable<MergedSettings['icons']> {
  const older = olderIcons.flatMap(([name, icon]) =>
    hostSettings[name] === undefined ? [] : [[icon, hostSettings[name]]],
  );
  return { ...Object.fromEntries(older), ...hostSettings.icons };
}

/** Merges the host's settings with the defaults. `preferred` contains the user's locales, in order of preference. */
export function mergeSettings(hostSettings: ChatSettings, preferred: readonly string[]): MergedSettings {
  const i18n = mergeTexts(hostSettings.i18n);
  return {
    ...defaultSettings,
    ...hostSettings,
    URI: withoutScheme(hostSettings.URI),
    channelId: hostSettings.channelId ?? '',
    userId: hostSettings.userId || createUserId(),
    speechLocale:
      hostSettings.speechLocale ?? findSpeechLocale(hostSettings, preferred) ?? defaultSettings.speechLocale,
    icons: mergeIcons(hostSettings),
    i18n,
    locale: configureLocale(hostSettings.locale ?? defaultSettings.locale, preferred, i18n),
  };
}
