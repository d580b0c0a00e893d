import { Config } from 'kxs/kxconfig';
import { observable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { getTextLocale } from './textLocale.ts';

/** Texts by group and name. The text "ok" in the group "labels" has the key "labels.ok". */
type Texts = Readonly<Record<string, Readonly<Record<string, string>>>>;

type KeyIn<Topic extends Texts> = {
  [Group in keyof Topic & string]: `${Group}.${keyof Topic[Group] & string}`;
}[keyof Topic & string];

/** Returns the text of a key, with its placeholders filled in. Views that call it update when the language changes. */
export type Translate<Key extends string = never> = (key: Key, ...values: readonly unknown[]) => string;

/** Keys that a translator accepts. */
export type KeyOf<Own extends Translate> = Parameters<Own>[0];

/** Number of times that texts have changed. Reading it makes a view update with the next change. */
const changes = observable(0);

/**
 * Updates texts that are already on the page, such as those of the dock. Call this when the user's language or the
 * company's texts have loaded.
 */
export function updateTexts(): void {
  // The texts may still be English. Screen readers and hyphenation need the language of the texts, not the user's.
  document.body.lang = getTextLocale().split('-', 1)[0] ?? '';
  changes.value = changes.peek() + 1;
}

/** Returns the text of a key that comes from the application definition. */
export function translateLabelId(key: string, ...values: readonly unknown[]): string {
  // Makes the calling view depend on changes to texts.
  void changes.value;
  return Translations.getTranslatedString(key, ...values);
}

/** Returns undefined if the key has no text. */
export function findTranslation(key: string, ...values: readonly unknown[]): string | undefined {
  const text = translateLabelId(key, ...values);
  return text === key ? undefined : text;
}

/** Phones are shorter, in CSS pixels. The width says less: laptops with magnified screens are only 600 pixels high. */
const minDeviceLength = 1024;

/** Texts say "this phone". On tablets and desks, returns them with "this device" instead. */
function nameDevice(texts: Texts): Texts {
  if (typeof screen === 'undefined' || Math.max(screen.width, screen.height) < minDeviceLength) return texts;
  const adapt = (text: string) => text.replace(/\b(this|your) phone\b/gi, '$1 device');
  const adaptGroup = (group: Texts[string]) =>
    Object.fromEntries(Object.entries(group).map(([name, text]) => [name, adapt(text)]));
  return Object.fromEntries(Object.entries(texts).map(([name, group]) => [name, adaptGroup(group)]));
}

/**
 * Registers the texts of a topic, and returns the function that translates them. `texts` are in English. `locales` load
 * the translations.
 */
export function topic<Topic extends Texts>(
  texts: Topic,
  locales?: Readonly<Record<string, () => Promise<object>>>,
): Translate<KeyIn<Topic>> & { readonly texts: Topic } {
  void Config.addStrings({ root: nameDevice(texts), ...(locales && { locales }) });
  const translate: Translate<string> = (key, ...values) => translateLabelId(key, ...values);
  return Object.assign(translate, { texts });
}

/**
 * Like `topic`, but the returned function also accepts the keys of other topics, so that a file or a view needs only
 * one translator. The texts of those topics were registered when the topics were imported.
 */
export const extendTopics = <const Included extends readonly Translate[], Topic extends Texts>(
  _included: Included,
  texts: Topic,
): Translate<KeyIn<Topic> | KeyOf<Included[number]>> & { readonly texts: Topic } => topic(texts);
