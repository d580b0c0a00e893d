import type { PatternParameters } from '../../kernel/l10n/pattern.ts';
import { Translations } from '../../kernel/l10n/translations.ts';

/** Returns the application's own text or, if there is none, the framework's text for a key. Replaces the parameters. */
export function messageText(pattern: string | null | undefined, key: string, parameters: PatternParameters): string {
  return pattern
    ? Translations.applyParameters(pattern, parameters)
    : Translations.getTranslatedString(key, parameters);
}
