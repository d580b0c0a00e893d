/** The search service's own language codes, by language tag. */
const languages = new Map<string, string>([
  ['en', 'US'],
  ['en-US', 'US'],
  ['en-IN', 'US'],
  ['en-UK', 'US'],
  ['fr', 'FR'],
  ['de', 'DE'],
  ['it', 'IT'],
  ['es', 'ES'],
  ['sv', 'SV'],
  ['no', 'NO'],
  ['ja', 'JA'],
  ['ko', 'KO'],
  ['ar', 'AR'],
  ['cs', 'CS'],
  ['da', 'DK'],
  ['nl', 'NL'],
  ['he', 'he'],
  ['el', 'EL'],
  ['hu', 'HU'],
  ['is', 'IS'],
  ['pt', 'PT'],
  ['ru', 'RU'],
  ['sk', 'SK'],
  ['sl', 'SL'],
  ['th', 'TH'],
  ['tr', 'TR'],
  ['hr', 'HR'],
  ['iw', 'IW'],
  ['ro', 'RO'],
  ['fi', 'SF'],
  ['pl', 'PL'],
  ['lt', 'LT'],
  ['zh', 'ZHS'],
  ['zh-TW', 'zh-TW'],
  ['zh-CN', 'zh-CN'],
  ['pt-BR', 'pt-BR'],
  ['fr-CA', 'fr-CA'],
]);

export const LanguageCodeMapper = {
  /** Looks up the whole tag first, then only its language. Returns unknown tags unchanged. */
  getMappedUserLocale(locale = ''): string {
    return languages.get(locale) ?? languages.get(locale.split('-', 1)[0] ?? '') ?? locale;
  },
};

export const getMappedUserLocale = (locale?: string): string => LanguageCodeMapper.getMappedUserLocale(locale);
