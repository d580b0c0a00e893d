import { Config } from 'kxs/kxconfig';
import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import { readHourCycle } from './formattingService.ts';

// Forms use these to format values and to parse typed text. They're separate from the formatting service, so that
// screens without forms don't load the code for parsing.

/** Numeric dates contain no words, which could be in a different language than the label. */
const numericDate = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;

/**
 * Whether the app's texts are in the user's language. Form fields write and parse the names of months in that language.
 */
const areTextsInUserLanguage = () => getTextLocale() === Config.getLocale();

export const getDateConverter = () =>
  new IntlDateTimeConverter(areTextsInUserLanguage() ? { dateStyle: 'long' } : numericDate);

/** Its values are local times without a time zone. */
export function getDateTimeConverter(): IntlDateTimeConverter {
  const hourCycle = readHourCycle();
  return new IntlDateTimeConverter({
    // Both formats have to fit on a narrow phone.
    ...(areTextsInUserLanguage()
      ? { dateStyle: 'medium', timeStyle: 'short' }
      : { ...numericDate, hour: '2-digit', minute: '2-digit' }),
    isoStrFormat: 'local',
    ...(hourCycle && { hourCycle }),
  });
}

/** Uses the company's currency. */
export function getCurrencyConverter(): IntlNumberConverter {
  const currency = getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY');
  return new IntlNumberConverter(currency ? { style: 'currency', currency } : {});
}
