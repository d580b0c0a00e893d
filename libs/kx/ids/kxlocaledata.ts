export type { LocaleElements } from '../locale/data/localeElements.ts';
export { LocaleData } from '../locale/localeData.ts';
