import { recognitionLocaleFor } from '../core/recognitionLocale.ts';
import { warn } from '../core/report.ts';
import { defaultSettings } from './defaultSettings.ts';
import { type ChatSettings, type MergedSettings, olderIcons } from './settings.ts';
import { type ChatStrings, englishStrings } from './strings.ts';

type Texts = NonNullable<ChatSettings['i18n']>;

const randomBetween = (least: number, most: number) => least + Math.floor(Math.random() * (most - least + 1));

/** Creates an id for a user if the host doesn't provide one. */
const createUserId = () => `user${randomBetween(10_000, 99_999)}${Date.now() % 100_000}`;

function withoutScheme(host: string): string {
  const [scheme] = /^https?:\/\//i.exec(host) ?? [];
  if (!scheme) return host;
  warn(`Please remove "${scheme}" from URI.`);
  return host.slice(scheme.length);
}

/** Returns all texts for each of the host's languages. Missing ones are in English. */
function mergeTexts(given: Texts = {}): MergedSettings['i18n'] {
  const texts: Record<string, ChatStrings> = { en: englishStrings };
  for (const [locale, strings] of Object.entries(given)) {
    texts[locale.toLowerCase()] = { ...englishStrings, ...strings };
  }
  return texts;
}

/** Returns the first of the locales that has texts, or whose language has some. */
export function configureLocale(
  locale: string,
  preferred: readonly string[],
  texts: Readonly<Record<string, unknown>>,
) {
  const has = (wanted: string) => Object.keys(texts).some((key) => key.toLowerCase() === wanted);
  for (const wanted of [locale, ...preferred].map((tag) => tag.toLowerCase())) {
    const language = wanted.split('-')[0] ?? '';
    if (has(wanted)) return wanted;
    if (has(language)) return language;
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

function mergeIcons(given: ChatSettings): NonNullable<MergedSettings['icons']> {
  const older = olderIcons.flatMap(([name, icon]) => (given[name] === undefined ? [] : [[icon, given[name]]]));
  return { ...Object.fromEntries(older), ...given.icons };
}

/** Merges the host's settings with the defaults. `preferred` contains the user's locales, in order of preference. */
export function mergeSettings(given: ChatSettings, preferred: readonly string[]): MergedSettings {
  const i18n = mergeTexts(given.i18n);
  return {
    ...defaultSettings,
    ...given,
    URI: withoutScheme(given.URI),
    channelId: given.channelId ?? '',
    userId: given.userId || createUserId(),
    speechLocale: given.speechLocale ?? findSpeechLocale(given, preferred) ?? defaultSettings.speechLocale,
    icons: mergeIcons(given),
    i18n,
    locale: configureLocale(given.locale ?? defaultSettings.locale, preferred, i18n),
  };
}
