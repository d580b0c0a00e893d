import { type DateTimeOptions, IntlDateTimeConverter } from '../locale/dates/intlDateTimeConverter.ts';
import type { TimeScaleName } from './scales.ts';
import type { ScaleConverters } from './timeOptions.ts';

const formats: Readonly<Record<TimeScaleName, DateTimeOptions>> = {
  seconds: { hour: 'numeric', minute: '2-digit', second: '2-digit' },
  minutes: { hour: 'numeric', minute: '2-digit' },
  hours: { hour: 'numeric' },
  days: { month: 'numeric', day: '2-digit' },
  weeks: { month: 'numeric', day: '2-digit' },
  months: { month: 'long' },
  quarters: { month: 'long' },
  years: { year: 'numeric' },
};

/** Shorter formats, since the labels determine the width of a vertical axis. */
const verticalFormats: typeof formats = {
  ...formats,
  months: { month: 'short' },
  quarters: { month: 'short' },
  years: { year: '2-digit' },
};

const [date, month] = [
  { month: 'numeric', day: '2-digit' },
  { year: 'numeric', month: 'short' },
] as const;

/** Formats for labels that would repeat without their date or year. */
const datedFormats: typeof formats = {
  seconds: { ...date, ...formats.seconds },
  minutes: { ...date, ...formats.minutes },
  hours: { ...date, ...formats.hours },
  days: { ...date, year: 'numeric' },
  weeks: { ...date, year: 'numeric' },
  months: month,
  quarters: month,
  years: formats.years,
};

const createConverters = (options: typeof formats): ScaleConverters => ({
  default: {},
  ...Object.fromEntries(Object.entries(options).map(([scale, format]) => [scale, new IntlDateTimeConverter(format)])),
});

/** Default label formats for the axes of gantts and timelines. */
export const createScaleConverters = (): ScaleConverters => createConverters(formats);

/** Default label formats for vertical axes. */
export const createVerticalScaleConverters = (): ScaleConverters => createConverters(verticalFormats);

/** Label formats that include the date or the year. */
export const createDatedScaleConverters = (): ScaleConverters => createConverters(datedFormats);
