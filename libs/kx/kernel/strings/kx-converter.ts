/**
 * Holds the English messages for numbers, dates, times and colors that can't be read or shown, and
 * for options with a missing, mistyped or impossible value. Many entries pair a `summary` with a
 * `detail`, but some have only one of them. Names in braces are placeholders and must keep their
 * spelling when a text is reworded. The folder's index derives the group name `kx-converter` from
 * the file name, so renaming the file or a key changes how the texts are found.
 * `getTranslatedString` returns an empty text for a key that leads to a group, such as `hint`,
 * instead of a single text.
 */
export const strings = {
  detail: 'Enter a valid value.',
  'plural-separator': ', ',
  hint: { detail: 'Enter a value like this: {exampleValue}' },
  optionTypesMismatch: {
    summary: 'A value for {requiredPropertyName} is required when {propertyName} is {propertyValue}.',
    detail: 'Valid values: {requiredPropertyValueValid}',
  },
  optionTypeInvalid: {
    summary: 'The value for {propertyName} isn’t of the expected type.',
    detail: 'Expected: {propertyValueValid}',
  },
  optionOutOfRange: {
    summary: 'The value {propertyValue} isn’t possible for {propertyName}.',
    detail: 'Valid values: {propertyValueValid}',
  },
  optionValueInvalid: {
    summary: 'The value {propertyValue} isn’t valid for {propertyName}.',
    detail: 'Example of a valid value: {propertyValueHint}',
  },
  color: { invalidSyntax: { summary: 'This isn’t a color.', detail: 'Enter a color such as #1a73e8.' } },
  number: {
    decimalFormatMismatch: { summary: 'This isn’t a number.' },
    currencyFormatMismatch: { summary: 'This isn’t an amount of money.' },
    percentFormatMismatch: { summary: 'This isn’t a percentage.' },
    shortLongUnsupportedParse: {
      summary: 'Abbreviated numbers aren’t supported.',
      detail: 'Enter the full number.',
    },
    invalidNumberFormat: {
      summary: '{value} isn’t a number.',
      detail: 'Only a number can be shown here.',
    },
  },
  datetime: {
    datetimeOutOfRange: {
      summary: '{value} isn’t a valid {propertyName}.',
      detail: 'The {propertyName} must be between {minValue} and {maxValue}.',
      hour: 'hour',
      minute: 'minute',
      second: 'second',
      farctionalSecond: 'fraction of a second',
      millisec: 'millisecond',
      month: 'month',
      'month name': 'month',
      day: 'day',
      weekday: 'weekday',
      year: 'year',
    },
    dateFormatMismatch: { summary: 'This isn’t a date.' },
    timeFormatMismatch: { summary: 'This isn’t a time.' },
    datetimeFormatMismatch: { summary: 'This isn’t a date and time.' },
    nonExistingTime: { summary: 'This time doesn’t exist because the clocks change.' },
    dateToWeekdayMismatch: {
      summary: 'Day {date} isn’t a {weekday}.',
      detail: 'Enter the weekday that matches the date.',
    },
    invalidISOString: {
      summary: '{isoStr} isn’t a valid date.',
      detail: 'Only a valid date can be shown here.',
      invalidRangeSummary: '{value} isn’t a valid {propertyName} in {isoStr}.',
    },
  },
};
