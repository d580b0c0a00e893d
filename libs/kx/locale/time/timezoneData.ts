import { copyInto } from '../../kernel/collectionUtils.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import { LocaleData } from '../localeData.ts';
import { zoneLinks } from './zoneLinks.ts';

const bundleNames: string[] = [];

/** Adds time zone data to the data of the locale. */
export const TimezoneData = {
  /** Merges new members into existing records, and replaces plain values. */
  __mergeIntoLocaleElements(data: object): void {
    copyInto(LocaleData.__getBundle(), data, null, true);
  },

  __registerBundleName(name: string): void {
    bundleNames.push(name);
  },

  __getBundleNames(): readonly string[] {
    return bundleNames;
  },
};

_registerLegacyNamespaceProp('TimezoneData', TimezoneData);
TimezoneData.__registerBundleName('/timezoneData');
// Adds the links to the data of each locale when the locale is used.
void Config.followLocale(async () => () => TimezoneData.__mergeIntoLocaleElements({ links: zoneLinks }));
