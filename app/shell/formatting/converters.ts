import { Config } from 'kxs/kxconfig';
import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import { readHourCycle } from './formattingService.ts';

// Forms write values with these, and read what the user types. They stand apart from the formatting service, since screens
// that only show values need none of the code that reads.

/** In figures alone, a date has no words of another language than its label. */
const inFigures = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;

/** Controls write months as the user's language names them, and read what the user types in that language. */
const hasOwnWords = () => getTextLocale() === Config.getLocale();

export const getDateConverter = () => new IntlDateTimeConverter(hasOwnWords() ? { dateStyle: 'long' } : inFigures);

/** Its values are times of the wall clock, without a zone. */
export function getDateTimeConverter(): IntlDateTimeConverter {
  const hourCycle = readHourCycle();
  return new IntlDateTimeConverter({
    // Both have to fit a narrow phone.
    ...(hasOwnWords()
      ? { dateStyle: 'medium', timeStyle: 'short' }
      : { ...inFigures, hour: '2-digit', minute: '2-digit' }),
    isoStrFormat: 'local',
    ...(hourCycle && { hourCycle }),
  });
}

/** In the currency that the company counts in. */
export function getCurrencyConverter(): IntlNumberConverter {
  const currency = getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY');
  return new IntlNumberConverter(currency ? { style: 'currency', currency } : {});
}
