import { IntlMessageFormat } from 'intl-messageformat';
import { Constants } from '../constants/index.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { getUserLocale } from './userLocale.ts';

export interface ICUMessage {
  /** Text that can contain ICU plurals and choices, such as "{count, plural, one {# day} other {# days}}". */
  readonly string: string;
  readonly map?: Readonly<Record<string, string | number | boolean | Date | null | undefined>>;
}

export const ICUConversionProvider = {
  /** Formats the message in the user's language. Returns it unchanged if it can't be formatted. */
  getICUConvertedString({ string, map }: ICUMessage): string {
    try {
      const locale = this.getUserLocale().replace('_', '-');
      // Messages are plain text, so tags in them have no meaning.
      const message = new IntlMessageFormat(string, locale, undefined, { ignoreTag: true });
      return String(message.format(map)) || string;
    } catch (error) {
      VKCoreLogger.getLogger().info('Error while converting plural string in getICUPluralString ', error);
      return string;
    }
  },

  /** Returns the locale with "_" between language and region, as in the names of translations. */
  getUserLocale(): string {
    const locale = getUserLocale().replace('-', '_');
    return Constants.SUPPORTED_LOCALE.includes(locale) ? locale : (locale.split('_', 1)[0] ?? '');
  },
};
