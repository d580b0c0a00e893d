import type { PatternParameters } from '../../kernel/l10n/pattern.ts';
import { Translations } from '../../kernel/l10n/translations.ts';

/** A page's own pattern, or else the framework's text under a key, with the parameters in their places. */
export function messageText(pattern: string | null | undefined, key: string, parameters: PatternParameters): string {
  return pattern
    ? Translations.applyParameters(pattern, parameters)
    : Translations.getTranslatedString(key, parameters);
}
