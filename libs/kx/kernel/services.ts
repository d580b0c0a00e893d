import { Context } from './busy/context.ts';
import { Config } from './l10n/config.ts';
import { Translations } from './l10n/translations.ts';
import { Logger } from './logger.ts';
import { kx } from './namespace.ts';
import { ResponsiveUtils } from './theme/responsiveUtils.ts';
import { ThemeUtils } from './theme/themeUtils.ts';
import { TimerUtils } from './timer.ts';

/** The namespace, including the services that screens use most. */
export const kxWithServices = Object.assign(kx, {
  Config,
  Context,
  Logger,
  ResponsiveUtils,
  ThemeUtils,
  TimerUtils,
  Translations,
});
