import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { getUserProfileOption } from '../../userAccess/userSettings.ts';
import { readHourCycle } from './formattingService.ts';

// Forms write values with these, and read what the user types. They stand apart from the formatting service, since screens
// that only show values need none of the code that reads.

export const getDateConverter = () => new IntlDateTimeConverter({ dateStyle: 'long' });

/** Its values are times of the wall clock, without a zone. */
export function getDateTimeConverter(): IntlDateTimeConverter {
  const hourCycle = readHourCycle();
  return new IntlDateTimeConverter({
    // Both have to fit a narrow phone.
    dateStyle: 'medium',
    timeStyle: 'short',
    isoStrFormat: 'local',
    ...(hourCycle && { hourCycle }),
  });
}

/** In the currency that the company counts in. */
export function getCurrencyConverter(): IntlNumberConverter {
  const currency = getUserProfileOption('QHT_COMMON_CORPORATE_CURRENCY');
  return new IntlNumberConverter(currency ? { style: 'currency', currency } : {});
}
