export const strings = {
  detail: 'Enter a valid value.',
  'plural-separator': ', ',
  hint: { detail: 'Enter a value like this: {exampleValue}' },
  optionTypesMismatch: {
    summary: 'A value for {requiredPropertyName} is required when {propertyName} is {propertyValue}.',
    detail: 'Valid values: {requiredPropertyValueValid}',
  },
  optionTypeInvalid: {
    summary: 'The value for {propertyName} is not of the expected type.',
    detail: 'Expected: {propertyValueValid}',
  },
  optionOutOfRange: {
    summary: 'The value {propertyValue} is not possible for {propertyName}.',
    detail: 'Valid values: {propertyValueValid}',
  },
  optionValueInvalid: {
    summary: 'The value {propertyValue} is not valid for {propertyName}.',
    detail: 'A valid value is, for example: {propertyValueHint}',
  },
  color: { invalidSyntax: { summary: 'This is not a color.', detail: 'Enter a color such as #1a73e8.' } },
  number: {
    decimalFormatMismatch: { summary: 'This is not a number.' },
    currencyFormatMismatch: { summary: 'This is not an amount of money.' },
    percentFormatMismatch: { summary: 'This is not a percentage.' },
    shortLongUnsupportedParse: {
      summary: 'Short and long number formats cannot be read.',
      detail: 'Enter the whole number.',
    },
    invalidNumberFormat: {
      summary: '{value} is not a number.',
      detail: 'Only a number can be shown here.',
    },
  },
  datetime: {
    datetimeOutOfRange: {
      summary: '{value} is not possible for the {propertyName}.',
      detail: 'The {propertyName} has to be between {minValue} and {maxValue}.',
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
    dateFormatMismatch: { summary: 'This is not a date.' },
    timeFormatMismatch: { summary: 'This is not a time.' },
    datetimeFormatMismatch: { summary: 'This is not a date and time.' },
    nonExistingTime: { summary: 'The clocks skip this time when they change.' },
    dateToWeekdayMismatch: {
      summary: 'The {date} is not a {weekday}.',
      detail: 'Enter the weekday that fits the date.',
    },
    invalidISOString: {
      summary: '{isoStr} is not a valid date.',
      detail: 'Only a date in the ISO 8601 form can be shown here.',
      invalidRangeSummary: '{value} is not possible for the {propertyName} of {isoStr}.',
    },
  },
};
