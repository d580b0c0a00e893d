/*
 * Adds the error texts and the record action texts to the library's strings on loading, so that
 * `textOf` can look them up.
 */
import { Config } from 'kxs/kxconfig';
import { Translations } from 'kxs/kxtranslation';
import { errorInfo } from '../i18n/errorInfo.ts';
import { recordActions } from '../i18n/recordActions.ts';
import type { TextKey } from '../i18n/textKey.ts';

void Config.addStrings({ root: errorInfo });
void Config.addStrings({ root: recordActions });

export const textOf = (key: TextKey, ...values: readonly unknown[]): string =>
  Translations.getTranslatedString(key, ...values);
