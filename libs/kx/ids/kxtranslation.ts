export type { PatternParameters } from '../kernel/l10n/pattern.ts';
export type { StringGroup } from '../kernel/l10n/stringGroup.ts';
export { Translations } from '../kernel/l10n/translations.ts';
