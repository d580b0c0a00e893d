import { Constants } from '../constants/index.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** The language tag itself, its language, or English: the first that the server knows. */
export function nearestServerLanguage(tag: string): string {
  const known = Constants.ISO_SUPPORTED_LANGUAGE_CODES;
  if (known.includes(tag)) return tag;
  const [language = ''] = tag.split('-', 1);
  return known.includes(language) ? language : 'en';
}

/** The language of the signed-in user, else the device's. */
export function getUserLocale(): string {
  const stored = WebStoreFactory.getLocalStore().get(Constants.USER_LOCALE);
  return nearestServerLanguage(String(stored || Runtime.current.platform.device.locales[0] || ''));
}
