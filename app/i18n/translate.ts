import { observable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import type { TextKey } from './textKey.ts';
import { getTextLocale } from './textLocale.ts';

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

/** For views, too, which call it without its object. */
export const translate = (key: TextKey, ...values: readonly unknown[]): string => translateLabelId(key, ...values);
