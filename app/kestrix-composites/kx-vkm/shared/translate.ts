import { Translations } from 'kxs/kxtranslation';

/** For views, which call it without its object. */
export const translate = (key: string, ...values: readonly unknown[]): string =>
  Translations.getTranslatedString(key, ...values);
