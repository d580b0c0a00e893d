import { copyInto } from '../../kernel/collectionUtils.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import { LocaleData } from '../localeData.ts';
import { zoneLinks } from './zoneLinks.ts';

const bundleNames: string[] = [];

/** Brings data of time zones into the data of the locale. */
export const TimezoneData = {
  /** Records that are there already get the members of the new ones; plain values are replaced. */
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
// The data of each locale get them when it is in use.
void Config.followLocale(async () => () => TimezoneData.__mergeIntoLocaleElements({ links: zoneLinks }));
