import { number, object, oneOf, record, string, type ValueOf } from '../../elements/property.ts';
import type { LimitTexts } from '../../locale/validation/limits.ts';
import type { PickerAttributes } from '../editableValue/pickerAttributes.ts';
import type { InputOptions } from '../text/textOptions.ts';
import { converter, textDetails, textProperties, textTranslations } from '../text/textOptions.ts';

/**
 * Determines how the user opens a picker: with "focus" and "userFocus" by focusing or pressing the field, with "image"
 * only by pressing its icon.
 */
const showOn = oneOf('focus', 'userFocus', 'image');

export const datePicker = record({
  showOn,
  /** "today" adds a link to today below the calendar. */
  footerLayout: string,
  /** With "none", the month is plain text. With any other value, it is a link to a list of months. */
  changeMonth: string,
  changeYear: string,
  /** Number of months that are shown side by side. */
  numberOfMonths: number,
  /** Position of the focused month among the displayed ones. */
  currentMonthPos: number,
  /** Number of months that the arrows and the Page keys move by. Default: the number of displayed months. */
  stepMonths: number,
  /** Number of months that the Page keys move by if Ctrl and Alt are pressed. */
  stepBigMonths: number,
  weekDisplay: oneOf('none', 'number'),
  /** For example "c-10:c+10"; see `_getYearRange`. */
  yearRange: string,
});

export const timePicker = record({
  showOn,
  /** "now" adds a link to the current time below the wheels. */
  footerLayout: string,
  /** Step size, in the format "hh:mm:ss:SSS". */
  timeIncrement: string,
});

export type DatePickerOption = ValueOf<typeof datePicker>;
export type TimePickerOption = ValueOf<typeof timePicker>;

const rangeTexts = record({
  hint: record({ min: string, max: string, inRange: string }),
  messageDetail: record({ rangeUnderflow: string, rangeOverflow: string }),
  messageSummary: record({ rangeUnderflow: string, rangeOverflow: string }),
}).as<LimitTexts>();

export const pickerTranslations = { ...textTranslations, dateTimeRange: rangeTexts };

/** Properties of all fields with a picker. */
export const pickerProperties = {
  ...textProperties,
  /** ISO text. */
  value: string.writeback(),
  converter,
  min: string,
  max: string,
  /** With "disabled", users can't type, and have to use the picker. */
  keyboardEdit: oneOf('enabled', 'disabled'),
  /** "native" uses the phone's own picker, if it has one. */
  renderMode: oneOf('kestrix', 'native'),
  pickerAttributes: object<PickerAttributes>(),
};

/** Returns the style, the tooltip and the state of a day. `month` counts from 1. */
export type DayFormatter = (day: {
  readonly fullYear: number;
  readonly month: number;
  readonly date: number;
}) => { readonly disabled?: boolean; readonly className?: string; readonly tooltip?: string } | null | undefined;

export const pickerDetails = {
  ...textDetails,
  methods: [...textDetails.methods, 'show', 'hide'],
} as const;

export interface PickerOptions extends InputOptions {
  min?: string | null;
  max?: string | null;
  keyboardEdit?: 'enabled' | 'disabled' | null;
  renderMode?: 'kestrix' | 'native' | null;
  pickerAttributes?: PickerAttributes | null;
}
