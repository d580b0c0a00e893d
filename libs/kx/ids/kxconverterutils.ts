export * as ConverterUtils from '../locale/converter/converterUtils.ts';
