import { formatDate } from '../util/dates.ts';

const day = 24 * 60 * 60 * 1000;

/** Puts days in the place of "##Date##", and of "##Date-7##" to "##Date+7##". */
export const filterDates = (text: string): string =>
  text.replace(/##Date([+-][1-7])?##/gi, (_placeholder, days = '0') =>
    formatDate(new Date(Date.now() + Number(days) * day)),
  );

/** The address under which a list of values is kept: that of the definition, without what a request adds to it. */
export const filterUrl = (url: string): string =>
  url.replace(/^https?:\/\/[^/]+/, () => `https://\${host}:\${port}`).replace(/[?&]limit=\d+(&onlyData=true)?$/, '');
