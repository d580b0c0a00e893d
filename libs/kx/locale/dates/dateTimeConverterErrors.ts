/*
 * Turns whatever was thrown while reading or parsing a date into a `ConverterError` with
 * translated texts. The error code selects the texts, and the parameters of the error fill them
 * in. The result is returned, not thrown, so callers have to throw it themselves.
 */
import { isolateText } from '../../kernel/l10n/isolateText.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { __getConverterOptionError } from '../converter/converterErrors.ts';
import { type ErrorInfo, hasErrorInfo } from '../converter/errorInfo.ts';
import { ConverterError } from '../errors.ts';

const dateTimeText = (key: string, parameters: ErrorInfo['parameterMap']) =>
  Translations.getTranslatedString(`kx-converter.datetime.${key}`, parameters);

/** Returns the error that the user reads when formatting or parsing fails. The example shows the expected format. */
function processError(error: unknown, inputText: string, exampleValue: string): ConverterError {
  if (hasErrorInfo(error)) {
    const { errorCode, parameterMap } = error.errorInfo;
    const { propertyName } = parameterMap;
    // The name of the field is itself translated before it goes into a sentence. Only the two
    // cases for values out of range use this copy.
    const parameters = { ...parameterMap, propertyName: dateTimeText(`datetimeOutOfRange.${propertyName}`, {}) };
    switch (errorCode) {
      case 'datetimeOutOfRange':
        return new ConverterError(
          dateTimeText('datetimeOutOfRange.summary', parameters),
          dateTimeText('datetimeOutOfRange.detail', parameters),
        );
      // The translated text expects the ISO text under another parameter name, so it is copied to
      // `isoStr`.
      case 'isoStringOutOfRange':
        return new ConverterError(
          dateTimeText('invalidISOString.invalidRangeSummary', { ...parameters, isoStr: parameterMap.isoString }),
          dateTimeText('datetimeOutOfRange.detail', parameters),
        );
      case 'optionValueInvalid':
        return __getConverterOptionError(errorCode, parameterMap);
      case 'dateFormatMismatch':
      case 'timeFormatMismatch':
      case 'datetimeFormatMismatch':
      case 'nonExistingTime':
        // An empty `inputText` falls back to the value in the error. The detail is a hint with an
        // example, isolated so that its writing direction can't disturb the sentence around it.
        return new ConverterError(
          dateTimeText(`${errorCode}.summary`, { ...parameterMap, value: inputText || parameterMap.value }),
          Translations.getTranslatedString('kx-converter.hint.detail', { exampleValue: isolateText(exampleValue) }),
        );
      case 'dateToWeekdayMismatch':
      case 'invalidISOString':
        return new ConverterError(
          dateTimeText(`${errorCode}.summary`, parameterMap),
          dateTimeText(`${errorCode}.detail`, parameterMap),
        );
    }
  }
  // Errors without a known code end up here. Their message serves as both summary and detail, and
  // thrown values that aren't errors are converted to text.
  const message = error instanceof Error ? error.message : String(error);
  return new ConverterError(message, message);
}

export const DateTimeConverterErrors = { processError };
