import { type Reader, type Slots, valueSlot, wordSlot } from '../notation.ts';

/** An amount of money. In "between 1 and 2 million", the first one has no scale of its own. */
export interface Amount {
  readonly number: number;
  readonly scale?: number | undefined;
}

interface AmountValues {
  readonly decimal: string;
  readonly spokenNumber: number;
  readonly tenths: number;
  readonly scale: number;
  readonly shortNumber: number;
  readonly thousands: number;
}

const scales: Readonly<Record<string, number>> = {
  k: 1e3,
  thousand: 1e3,
  grand: 1e3,
  m: 1e6,
  mn: 1e6,
  mio: 1e6,
  million: 1e6,
  bn: 1e9,
  billion: 1e9,
};

/** Reads "1,234.50", "1.234,50" or "100.000". With a scale, "1.125 million" has a fraction. */
function readDecimal(digits: string, hasScale: boolean): number {
  const isGrouped = /^\d{1,3}(?:[.,]\d{3})+$/.test(digits) && !hasScale;
  const [, whole = digits, fraction = '0'] = isGrouped ? [] : (/^(.*)[.,](\d+)$/.exec(digits) ?? []);
  return Number(`${whole.replace(/[.,]/g, '')}.${fraction}`);
}

const toAmount = (number: number, scale?: number): Amount => ({
  number: Math.round(number * (scale ?? 1) * 100) / 100,
  scale,
});

/** Other currencies would need to be converted. */
const currency = '(€|eur|euro|euros)';

/** "50k", "50 euros", "5,000", "5000" or "50000", but not the 15 in "15 March" or the year 2028. */
const money: Reader = (sentence, at) =>
  sentence
    .read('amount', at)
    .filter(({ end }) => end > at + 1 || /^(?:\d+[.,]\d{3}|\d{5}|\d\d00$)/.test(sentence.words[at]?.text ?? ''));

export const amountSlots: Slots = {
  money,
  /** "0861234567" is a phone number. */
  ...wordSlot('decimal', (word) => (/^(?!0\d)\d+(?:[.,]\d+)*$/.test(word) ? word : undefined)),
  ...wordSlot('thousands', (word) => (/^\d00$/.test(word) ? Number(word) : undefined)),
  ...wordSlot('scale', (word) => scales[word]),
  /** "Customers with open deals" have at least one. */
  ...valueSlot<Amount, AmountValues>('openDeal', [
    ['[any|an|a] [open] (deal(s)|opportunity|opportunities)', () => toAmount(1)],
  ]),
  /** "Between fifty and a hundred thousand" */
  ...valueSlot<Amount, AmountValues>('rangeStart', [
    ['{spokenNumber}', ({ spokenNumber = 0 }) => toAmount(spokenNumber)],
  ]),
  ...valueSlot<Amount, AmountValues>('evenChance', [['fifty fifty|50 50|50 - 50', () => toAmount(50)]]),
  /** "Ninety", where only a percentage makes sense. */
  ...valueSlot<Amount, { readonly belowHundred: number }>('percentage', [
    ['{belowHundred}', ({ belowHundred = 0 }) => toAmount(belowHundred)],
  ]),
  ...valueSlot<Amount, AmountValues>('amount', [
    [
      `[${currency}] {decimal} [{scale}] [${currency}]`,
      ({ decimal = '', scale }) => toAmount(readDecimal(decimal, scale !== undefined), scale),
    ],
    // Phones write "20 000" for a spoken number.
    [
      `{shortNumber} {thousands} [${currency}]`,
      ({ shortNumber = 0, thousands = 0 }) => toAmount(1000 * shortNumber + thousands),
    ],
    [`half a {scale} [${currency}]`, ({ scale }) => toAmount(0.5, scale)],
    [`(a|one) {scale} and a half [${currency}]`, ({ scale }) => toAmount(1.5, scale)],
    [
      `({spokenNumber}|{spokenNumber=shortNumber}) and a half {scale} [${currency}]`,
      ({ spokenNumber = 0, scale }) => toAmount(spokenNumber + 0.5, scale),
    ],
    [
      `{spokenNumber} point {tenths=small} {scale} [${currency}]`,
      ({ spokenNumber = 0, tenths = 0, scale }) =>
        tenths < 10 ? toAmount(spokenNumber + tenths / 10, scale) : undefined,
    ],
    [`a {scale} [${currency}]`, ({ scale }) => toAmount(1, scale)],
    [
      `{spokenNumber} {scale} [${currency}]|{spokenNumber} ${currency}`,
      ({ spokenNumber = 0, scale }) => toAmount(spokenNumber, scale),
    ],
  ]),
};
