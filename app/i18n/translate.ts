import { Config } from 'kxs/kxconfig';
import { observable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { getTextLocale } from './textLocale.ts';

/** By group, and by their name in it: the text "ok" of the group "labels" has the key "labels.ok". */
type Texts = Readonly<Record<string, Readonly<Record<string, string>>>>;

type KeyIn<Topic extends Texts> = {
  [Group in keyof Topic & string]: `${Group}.${keyof Topic[Group] & string}`;
}[keyof Topic & string];

/** Returns the text of a key with its placeholders filled. Views that call it follow the user's language. */
export type Translate<Key extends string = never> = (key: Key, ...values: readonly unknown[]) => string;

/** The keys that a translator knows. */
export type KeyOf<Own extends Translate> = Parameters<Own>[0];

/** How often texts have changed that the page may show already. */
const changes = observable(0);

/** To be called when the user's language or the company's own words have come: dock and dialogs stand there before them. */
export function renewTexts(): void {
  // The page has the user's language. Where its texts are still English, they are read out and hyphenated as such.
  document.body.lang = getTextLocale().split('-', 1)[0] ?? '';
  changes.value = changes.peek() + 1;
}

/** For keys that the application definition names. */
export function translateLabelId(key: string, ...values: readonly unknown[]): string {
  // Views that call this follow it.
  void changes.value;
  return Translations.getTranslatedString(key, ...values);
}

/** Undefined for a key without a text. */
export function findTranslation(key: string, ...values: readonly unknown[]): string | undefined {
  const text = translateLabelId(key, ...values);
  return text === key ? undefined : text;
}

/**
 * Makes texts known to the app, and returns the one way to them. `texts` are English; `locales` load what other languages
 * have in their place.
 */
export function topic<Topic extends Texts>(
  texts: Topic,
  locales?: Readonly<Record<string, () => Promise<object>>>,
): Translate<KeyIn<Topic>> & { readonly texts: Topic } {
  void Config.addStrings({ root: texts, ...(locales && { locales }) });
  const translate: Translate<string> = (key, ...values) => translateLabelId(key, ...values);
  return Object.assign(translate, { texts });
}

/** Joins the translators of several topics, for a file or a view that needs texts of each. */
export const either = <Topics extends readonly Translate[]>(..._topics: Topics): Translate<KeyOf<Topics[number]>> =>
  translateLabelId;
