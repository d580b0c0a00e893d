import { IntlMessageFormat } from 'intl-messageformat';
import { Constants } from '../constants/index.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { getUserLocale } from './userLocale.ts';

export interface ICUMessage {
  /** With the plurals and choices of ICU messages: "{count, plural, one {# day} other {# days}}". */
  readonly string: string;
  readonly map?: Readonly<Record<string, string | number | boolean | Date | null | undefined>>;
}

export const ICUConversionProvider = {
  /** The message in the user's language, or as it is when it cannot be formatted. */
  getICUConvertedString({ string, map }: ICUMessage): string {
    try {
      const locale = this.getUserLocale().replace('_', '-');
      // Messages are plain texts: what looks like a tag is none.
      const message = new IntlMessageFormat(string, locale, undefined, { ignoreTag: true });
      return String(message.format(map)) || string;
    } catch (error) {
      VKCoreLogger.getLogger().info('Error while converting plural string in getICUPluralString ', error);
      return string;
    }
  },

  /** With "_" between language and region, as translations are named. */
  getUserLocale(): string {
    const locale = getUserLocale().replace('-', '_');
    return Constants.SUPPORTED_LOCALE.includes(locale) ? locale : (locale.split('_', 1)[0] ?? '');
  },
};
