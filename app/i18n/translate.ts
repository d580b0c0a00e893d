import { Translations } from 'kxs/kxtranslation';
import type { TextKey } from './textKey.ts';

/** For views, too, which call it without its object. */
export const translate = (key: TextKey, ...values: readonly unknown[]): string =>
  Translations.getTranslatedString(key, ...values);

/** The same for keys that the application definition names. */
export const translateLabelId = (key: string, ...values: readonly unknown[]): string =>
  Translations.getTranslatedString(key, ...values);
