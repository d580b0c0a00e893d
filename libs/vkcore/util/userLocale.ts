import { Constants } from '../constants/index.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Returns the language tag if the server supports it, or its language, or English. */
export function nearestServerLanguage(tag: string): string {
  const supportedCodes = Constants.ISO_SUPPORTED_LANGUAGE_CODES;
  if (supportedCodes.includes(tag)) return tag;
  const [language = ''] = tag.split('-', 1);
  return supportedCodes.includes(language) ? language : 'en';
}

/** Returns the language of the signed-in user, or the device's if nobody has signed in. */
export function getUserLocale(): string {
  const stored = WebStoreFactory.getLocalStore().get(Constants.USER_LOCALE);
  return nearestServerLanguage(String(stored || Runtime.current.platform.device.locales[0] || ''));
}
