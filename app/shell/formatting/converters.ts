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

const dayLength = 24 * 60 * 60 * 1000;
const halfAYear = 183 * dayLength;
/** In January, users still report calls of December. */
const longestReportDelay = 30 * dayLength;

/** Also reads dates without a year, such as "4 Jan" or "4/1", since lists show dates of the current year like that. */
class DateFieldConverter extends IntlDateTimeConverter {
  override parse(text: string | null | undefined): string | null {
    try {
      return super.parse(text);
    } catch (error) {
      const date = parseWithoutYear(text ?? '');
      if (date === undefined) throw error;
      return date;
    }
  }
}

/**
 * Returns a date in the current year, in the next one if that date was more than half a year ago, or in the last one if
 * that was at most `past` milliseconds ago.
 */
function parseWithoutYear(text: string, past = 0): string | undefined {
  for (const month of ['long', 'numeric'] as const) {
    try {
      const converter = new IntlDateTimeConverter({ day: 'numeric', month, lenientParse: 'none' });
      const date = converter.parse(text) ?? '';
      const [year = '', ...monthAndDay] = date.split('-');
      const inYear = (offset: number) => [Number(year) + offset, ...monthAndDay].join('-');
      if (Date.now() - Date.parse(inYear(-1)) <= past) return inYear(-1);
      const isLongAgo = Date.now() - Date.parse(date) > halfAYear;
      // The next year has no 29 February.
      return isLongAgo && !date.endsWith('-02-29') ? inYear(1) : date;
    } catch {
      // The text may match the other format.
    }
  }
  return undefined;
}

export const getDateConverter = (): IntlDateTimeConverter =>
  new DateFieldConverter(areTextsInUserLanguage() ? { dateStyle: 'long' } : numericDate);

/** A date, and a time such as "14:00", "2:00 PM" or "2 pm". */
const dateAndTime = /^(.+?),?\s+(\d{1,2}[:.]\d{2}(?:\s?\p{L}[\p{L}.]*)?|\d{1,2}\s?[ap]\.?m\.?)$/iu;

/** Also reads dates without a year, such as "4 Jan, 14:00". */
class DateTimeFieldConverter extends IntlDateTimeConverter {
  override parse(text: string | null | undefined): string | null {
    const [, dateText = '', timeText = ''] = dateAndTime.exec(text?.trim() ?? '') ?? [];
    // Must come first. Otherwise, the hour in "4 Jan, 2 PM" would be read as the year 2002.
    const date = dateText && parseWithoutYear(dateText, longestReportDelay);
    if (!date) return super.parse(text);
    // Writes the complete date in this converter's own format, before the typed time.
    const midnight = this.format(`${date}T00:00:00`) ?? '';
    const [, completeDate = ''] = dateAndTime.exec(midnight) ?? [];
    return super.parse(`${completeDate}, ${timeText}`);
  }
}

/** Its values are local times without a time zone. */
export function getDateTimeConverter(): IntlDateTimeConverter {
  const hourCycle = readHourCycle();
  return new DateTimeFieldConverter({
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
