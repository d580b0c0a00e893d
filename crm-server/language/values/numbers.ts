import { type Slots, valueSlot, wordSlot } from '../notation.ts';

/** Returns a function that finds the position of a word in a list. The first word has the number `first`. */
export function positionIn(words: string, first = 0): (word: string) => number | undefined {
  const positions = new Map(words.split(' ').map((word, index) => [word, index + first]));
  return (word) => positions.get(word);
}

interface NumberValues {
  readonly digits: number;
  readonly small: number;
  readonly tens: number;
  readonly belowHundred: number;
  readonly ordinal: number;
  readonly nth: number;
  readonly ordinalOne: number;
  readonly item: number;
}

/** Whole numbers, in digits or words. */
export const numberSlots: Slots = {
  ...wordSlot('digits', (word) => (/^\d{1,9}$/.test(word) ? Number(word) : undefined)),
  ...wordSlot(
    'small',
    positionIn(
      'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen',
      1,
    ),
  ),
  ...wordSlot('tens', positionIn('twenty thirty forty fifty sixty seventy eighty ninety', 2)),
  ...wordSlot(
    'ordinal',
    positionIn(
      'first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth twentieth',
      1,
    ),
  ),
  ...valueSlot<number, NumberValues>('belowHundred', [
    ['{tens} [{small}]', ({ tens = 0, small = 0 }) => (small < 10 ? 10 * tens + small : undefined)],
    ['{small}', ({ small }) => small],
  ]),
  ...valueSlot<number, NumberValues>('spokenNumber', [
    ['[a|{small}] hundred [[and] {belowHundred}]', ({ small = 1, belowHundred = 0 }) => 100 * small + belowHundred],
    ['{belowHundred}', ({ belowHundred }) => belowHundred],
  ]),
  /** "Two", "a", "a couple of" */
  ...valueSlot<number, NumberValues>('count', [
    ['{digits}', ({ digits }) => digits],
    ['{belowHundred}', ({ belowHundred }) => belowHundred],
    ['a couple [of]', () => 2],
    ['a|an', () => 1],
  ]),
  /** "My next three visits" */
  ...valueSlot<number, NumberValues>('recordCount', [
    [
      '{digits}|{belowHundred}',
      ({ digits, belowHundred = digits ?? 0 }) => (belowHundred > 1 ? belowHundred : undefined),
    ],
  ]),
  /** "5th", "fifth" */
  ...valueSlot<number, NumberValues>('nth', [
    ['{digits} (st|nd|rd|th)', ({ digits }) => digits],
    ['{tens} {ordinal}', ({ tens = 0, ordinal = 0 }) => (ordinal < 10 ? 10 * tens + ordinal : undefined)],
    ['{ordinal}', ({ ordinal }) => ordinal],
    ['thirtieth', () => 30],
  ]),
  ...wordSlot('shortNumber', (word) => (/^\d\d?$/.test(word) ? Number(word) : undefined)),
  /** Place in a list. The last one is -1. */
  ...valueSlot<number, NumberValues>('ordinalOne', [
    ['[the] {nth} one', ({ nth }) => nth],
    ['[the] last one', () => -1],
  ]),
  ...valueSlot<number, NumberValues>('item', [
    ['{ordinalOne}', ({ ordinalOne }) => ordinalOne],
    ['[the] number ({digits}|{belowHundred})|# {digits}', ({ digits, belowHundred }) => digits ?? belowHundred],
  ]),
  /** "The last", which needs another word except where only an item is expected */
  ...valueSlot<number, NumberValues>('lastItem', [['the last', () => -1]]),
  /** Also "the fifth", where it can't be a day. */
  ...valueSlot<number, NumberValues>('position', [
    ['{item}', ({ item }) => item],
    ['the {nth}', ({ nth }) => nth],
  ]),
};
