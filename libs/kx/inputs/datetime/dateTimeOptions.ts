import { number, object, oneOf, record, string, type ValueOf } from '../../elements/property.ts';
import type { LimitTexts } from '../../locale/validation/limits.ts';
import type { PickerAttributes } from '../editableValue/pickerAttributes.ts';
import type { InputOptions } from '../text/textOptions.ts';
import { converter, textDetails, textProperties, textTranslations } from '../text/textOptions.ts';

/** When a press or the focus opens a picker: "focus" and "userFocus" in the field, "image" only on its icon. */
const showOn = oneOf('focus', 'userFocus', 'image');

export const datePicker = record({
  showOn,
  /** "today" for a link to that day below the days. */
  footerLayout: string,
  /** "none" shows the month as text alone, any other value as a link to all months. */
  changeMonth: string,
  changeYear: string,
  /** How many months are shown side by side. */
  numberOfMonths: number,
  /** Where among them the focused one stands. */
  currentMonthPos: number,
  /** How many months the arrows and the Page keys turn; as many as are shown unless it is set. */
  stepMonths: number,
  /** How many the Page keys turn with Ctrl and Alt. */
  stepBigMonths: number,
  weekDisplay: oneOf('none', 'number'),
  /** Such as "c-10:c+10"; see `_getYearRange`. */
  yearRange: string,
});

export const timePicker = record({
  showOn,
  /** "now" for a link to the present time below the wheels. */
  footerLayout: string,
  /** "hh:mm:ss:SSS" */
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

/** What all fields with a picker have. */
export const pickerProperties = {
  ...textProperties,
  /** ISO text */
  value: string.writeback(),
  converter,
  min: string,
  max: string,
  /** "disabled" leaves only the picker. */
  keyboardEdit: oneOf('enabled', 'disabled'),
  /** "native" asks for the picker of the phone, where there is one. */
  renderMode: oneOf('kestrix', 'native'),
  pickerAttributes: object<PickerAttributes>(),
};

/** What may be said of a day. `month` counts from 1. */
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
