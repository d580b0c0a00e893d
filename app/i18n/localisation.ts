import { Config } from 'kxs/kxconfig';
import { log, Runtime, translation, util } from 'vkcore';
import { AVAILABLE_BOT_LANGUAGES } from '../vocabulary/assistant.ts';
import { CompanyTexts } from './companyTexts.ts';
import { directionOf } from './direction.ts';
import { renewTexts } from './translate.ts';

const languageOf = (locale: string) => locale.split('-', 1)[0];
const digitsOf = (locale: string) => new Intl.NumberFormat(locale).resolvedOptions().numberingSystem;

/**
 * The server knows languages, and few of their regions. Dates and numbers are written as in the region that the phone is
 * set to: the tenth of March is 10/03 in Ireland, and 3/10 in America. All regions of a language share its digits here, since
 * much of what the app shows comes with them from the server.
 */
function findLocale(): string {
  const language = util.Utility.getUserLocale();
  const isOfUser = (locale: string) => languageOf(locale) === language && digitsOf(locale) === digitsOf(language);
  return Runtime.current.platform.device.locales.find(isOfUser) ?? language;
}

/** Puts the page into the signed-in user's language. */
export function setLocale(): void {
  try {
    const locale = findLocale();
    const { documentElement: page } = document;
    const direction = directionOf(locale);
    // The login goes by the phone, whose language need not be the one that the company has chosen.
    if (!locale || (Config.getLocale() === locale && page.dir === direction)) return;
    Config.setLocale(locale, () => {
      page.lang = locale;
      page.dir = direction;
      renewTexts();
    });
  } catch (error) {
    log.VKCoreLogger.getLogger().error('The language of the user could not be set: ', error);
  }
}

/** Shows the app in the user's language and in the company's own words. Never rejects: the app's words serve as well. */
export async function updateTranslations(): Promise<void> {
  setLocale();
  try {
    CompanyTexts.getInstance().use(await translation.TranslationMetaDataProvider.getInstance().fetchTranslationData());
  } catch (error) {
    log.VKCoreLogger.getLogger().error('The texts of the company could not be read: ', error);
  }
}

const isBotLanguage = (language: string) => AVAILABLE_BOT_LANGUAGES.some((available) => available === language);

/** The language that the assistant speaks with the user. */
export function getBotLanguage(): string {
  const locale = util.Utility.getUserLocale().replace('-', '_');
  const [language = ''] = isBotLanguage(locale) ? [locale] : locale.split('_', 1);
  return isBotLanguage(language) ? language : 'en';
}
