import { type DateTimeOptions, IntlDateTimeConverter } from '../locale/dates/intlDateTimeConverter.ts';
import type { TimeScaleName } from './scales.ts';
import type { ScaleConverters } from './timeOptions.ts';

const forms: Readonly<Record<TimeScaleName, DateTimeOptions>> = {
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
const uprightForms: typeof forms = {
  ...forms,
  months: { month: 'short' },
  quarters: { month: 'short' },
  years: { year: '2-digit' },
};

const createConverters = (options: typeof forms): ScaleConverters => ({
  default: {},
  ...Object.fromEntries(Object.entries(options).map(([scale, form]) => [scale, new IntlDateTimeConverter(form)])),
});

/** Default label formats for the axes of gantts and timelines. */
export const createScaleConverters = (): ScaleConverters => createConverters(forms);

/** Default label formats for vertical axes. */
export const createUprightScaleConverters = (): ScaleConverters => createConverters(uprightForms);
