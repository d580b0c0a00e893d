export { Config, type ExpressionEvaluator, type LocaleFollower } from '../kernel/l10n/config.ts';
