export { type LocaleBundle, loadBundle } from '../kernel/l10n/localeBundle.ts';
