import { IntlDateTimeConverter } from '../../locale/dates/intlDateTimeConverter.ts';
import { LocaleData } from '../../locale/localeData.ts';
import type { TimeResources } from '../options.ts';
import { createScaleConverters } from '../scaleConverters.ts';

const date = { year: 'numeric', month: 'short', day: 'numeric' } as const;

/** By which charts along the time write their dates, and the icons of their buttons. */
export const createTimeResources = (): TimeResources => ({
  zoomIn: 'kx-fwk-icon-plus',
  zoomOut: 'kx-fwk-icon-minus',
  converter: createScaleConverters(),
  defaultDateConverter: new IntlDateTimeConverter(date),
  defaultDateTimeConverter: new IntlDateTimeConverter({ ...date, hour: 'numeric', minute: '2-digit' }),
  firstDayOfWeek: LocaleData.getFirstDayOfWeek(),
});
