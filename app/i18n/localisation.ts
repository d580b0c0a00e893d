import { Config } from 'kxs/kxconfig';
import { log, passTime, Runtime, translation, util } from 'vkcore';
import { AVAILABLE_BOT_LANGUAGES } from '../vocabulary/assistant.ts';
import { CompanyTexts } from './companyTexts.ts';
import { directionOf } from './direction.ts';
import { toEnglish } from './textLocale.ts';
import { updateTexts } from './translate.ts';

/** Maximum time to wait for the data of the user's locale, in milliseconds. */
const localeTimeout = 1000;

const languageOf = (locale: string) => locale.split('-', 1)[0];
const digitsOf = (locale: string) => new Intl.NumberFormat(locale).resolvedOptions().numberingSystem;

/**
 * Returns the locale for dates and numbers. The server only knows the user's language and few regions, so the phone's
 * settings provide the region: March 10 is 10/03 in Ireland, and 3/10 in America. The region must use the same digits
 * as the language, since many formatted values come from the server.
 */
function findLocale(): string {
  const language = util.Utility.getUserLocale();
  const { locales } = Runtime.current.platform.device;
  const isOfUser = (locale: string) => languageOf(locale) === language && digitsOf(locale) === digitsOf(language);
  const [phoneLocale] = locales;
  // Users get English if the server doesn't know their language. Without a region, their dates would be American.
  const fallback = language === 'en' && phoneLocale ? toEnglish(phoneLocale) : language;
  return locales.find(isOfUser) ?? fallback;
}

/** Sets the page's language to that of the signed-in user. Resolves when dates and numbers follow it. */
async function setLocale(): Promise<void> {
  try {
    const locale = findLocale();
    const { documentElement: page } = document;
    const direction = directionOf(locale);
    // The login screen uses the phone's language, so the direction may be wrong even if the locale is right.
    if (!locale || (Config.getLocale() === locale && page.dir === direction)) return;
    await new Promise<void>((resolve) =>
      Config.setLocale(locale, () => {
        page.lang = locale;
        page.dir = direction;
        updateTexts();
        resolve();
      }),
    );
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to set the language: ', error);
  }
}

/**
 * Shows the app in the user's language and with the company's texts. Never rejects: if the company's texts can't be
 * read, the app's own are used.
 */
export async function updateTranslations(): Promise<void> {
  const { ended } = Runtime.current;
  const localeSet = setLocale();
  try {
    CompanyTexts.getInstance().use(await translation.TranslationMetaDataProvider.getInstance().fetchTranslationData());
  } catch (error) {
    log.VKCoreLogger.getLogger().error("Failed to read the company's texts: ", error);
  }
  // Otherwise, the first screen would write its dates in one way, and then in another.
  await Promise.race([localeSet, passTime.current(localeTimeout, ended)]);
}

const isBotLanguage = (language: string) => AVAILABLE_BOT_LANGUAGES.some((available) => available === language);

/** Returns the language in which the assistant answers. */
export function getBotLanguage(): string {
  const locale = util.Utility.getUserLocale().replace('-', '_');
  const [language = ''] = isBotLanguage(locale) ? [locale] : locale.split('_', 1);
  return isBotLanguage(language) ? language : 'en';
}
