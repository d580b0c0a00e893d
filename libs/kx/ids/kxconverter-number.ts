export { CrvNumberConverter } from '../locale/numbers/engine.ts';
export { IntlNumberConverter, NumberConverter } from '../locale/numbers/intlNumberConverter.ts';
export type { NumberOptions, ResolvedNumberOptions } from '../locale/numbers/numberOptions.ts';
