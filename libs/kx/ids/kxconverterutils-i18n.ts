export * as CrvI18nUtils from '../locale/crvI18nUtils.ts';
export * as IntlConverterUtils from '../locale/intlConverterUtils.ts';
