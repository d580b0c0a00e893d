import { Config } from 'kxs/kxconfig';
import { bot, type Runtime } from 'vkcore';
import { BotEntityMappingProvider } from '../common/botEntityMappingProvider.ts';

const letters: Readonly<Partial<Record<Intl.DateTimeFormatPartTypes, string>>> = {
  day: 'dd',
  month: 'MM',
  year: 'yyyy',
};

/** How people write a date in figures there, such as "dd/MM/yyyy". */
export const datePatternOf = (locale: string): string =>
  new Intl.DateTimeFormat(locale, { day: '2-digit', month: '2-digit', year: 'numeric' })
    .formatToParts(0)
    .map(({ type, value }) => letters[type] ?? value)
    .join('');

/** Provides the core with what it asks the app for when it answers the user. */
export function setUpEngine(runtime: Runtime): void {
  runtime.fill(bot.entityMappingProvider, BotEntityMappingProvider);
  runtime.fill(bot.conversationalResources, () => ['tasks']);
  runtime.fill(bot.userDateFormat, () => datePatternOf(Config.getLocale()));
}
