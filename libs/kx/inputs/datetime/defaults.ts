/*
 * Registers default options for the date and time fields as a side effect of being imported.
 * Values that depend on the theme or the locale are given as getters built from functions, the
 * others as plain values.
 */
import { LocaleData } from '../../locale/localeData.ts';
import { createDynamicPropertyGetter, setDefaultOptions } from '../../widget/defaultOptions.ts';
import { getPickerTheme } from './theme.ts';

const fromTheme = (member: string) => createDynamicPropertyGetter(() => getPickerTheme(member));

/** Steps of five minutes keep the wheel short. Other times can be typed. */
const timePicker = { showOn: 'focus', footerLayout: '', timeIncrement: '00:05:00:000' };

/**
 * Shared by `kxInputDate` and `kxInputTime`. The entry for `kxInputDateTime` below sets
 * `timePicker` alone.
 */
const pickerDefaults = { renderMode: fromTheme('renderMode'), keyboardEdit: fromTheme('keyboardEdit') };

setDefaultOptions({
  kxInputDate: {
    ...pickerDefaults,
    datePicker: fromTheme('datePicker'),
    firstDayOfWeek: createDynamicPropertyGetter(() => LocaleData.getFirstDayOfWeek()),
    dayWide: createDynamicPropertyGetter(() => LocaleData.getDayNames('wide')),
    dayNarrow: createDynamicPropertyGetter(() => LocaleData.getDayNames('narrow')),
    monthWide: createDynamicPropertyGetter(() => LocaleData.getMonthNames('wide')),
    monthAbbreviated: createDynamicPropertyGetter(() => LocaleData.getMonthNames('abbreviated')),
  },
  kxInputDateTime: { timePicker },
  kxInputTime: { ...pickerDefaults, timePicker },
});
