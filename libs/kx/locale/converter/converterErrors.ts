import { Translations } from '../../kernel/l10n/translations.ts';
import { ConverterError } from '../errors.ts';
import type { ErrorInfo } from './errorInfo.ts';

export function __getConverterError(summary: string, detail: string): ConverterError {
  return new ConverterError(summary, detail);
}

/** Returns an error about an invalid option, for the developer of the application. */
export function __getConverterOptionError(code: string, parameters: ErrorInfo['parameterMap']): ConverterError {
  const textOf = (part: string) => Translations.getTranslatedString(`kx-converter.${code}.${part}`, parameters);
  return new ConverterError(textOf('summary'), textOf('detail'));
}
