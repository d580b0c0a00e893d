import { Logger } from '../../kernel/logger.ts';
import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import { Cache } from '../../plx/util/cache.ts';
import type { Scaling, ValueConverter } from './axisOptions.ts';
import { powerOfLastDigit, powerOfTen } from './rounding.ts';

interface ConverterOptions {
  readonly style?: string | undefined;
  readonly maximumFractionDigits?: number | undefined;
}

type NumberConverter = ValueConverter & { resolvedOptions?(): ConverterOptions };

/** Empty if the converter doesn't report its options. */
export const getConverterOptions = (converter: NumberConverter | undefined): ConverterOptions =>
  converter?.resolvedOptions?.() ?? {};

const failedConverters = new WeakSet<ValueConverter>();

/** Formats a value with a converter of the application. Undefined if it throws, so that other values still appear. */
export function convertBy(converter: ValueConverter | undefined, value: unknown): string | undefined {
  try {
    return converter?.format(value) ?? undefined;
  } catch (error) {
    if (converter && !failedConverters.has(converter))
      Logger.error('Failed to format a value with a converter of the application:', error);
    if (converter) failedConverters.add(converter);
    return undefined;
  }
}

const SCALING_FACTOR_DIFFERENCE = 3;

const scales = (['none', 'thousand', 'million', 'billion', 'trillion', 'quadrillion'] as const).map((name, index) => ({
  name,
  factor: index * SCALING_FACTOR_DIFFERENCE,
}));

// All axes can share these converters, because they follow changes of the locale.
const plainScale = new IntlNumberConverter({ decimalFormat: 'standard', nu: 'latn', useGrouping: false });
const shortScale = new IntlNumberConverter({ decimalFormat: 'short', nu: 'latn', useGrouping: false });
const convertersByPlaces = new Cache<string, IntlNumberConverter>(50);

/** Range of the number of decimals. */
type Places = readonly [min: number, max: number];

function getConverter(places: Places | undefined): IntlNumberConverter {
  const key = String(places);
  const cachedConverter = convertersByPlaces.get(key);
  if (cachedConverter) return cachedConverter;
  const converter = new IntlNumberConverter(
    places && { minimumFractionDigits: places[0], maximumFractionDigits: places[1] },
  );
  convertersByPlaces.put(key, converter);
  return converter;
}

/**
 * Returns how many decimals to show for a single value. If it has too many to write them all, the text keeps its
 * trailing zeros: 1.00 shows that the value is rounded, and 1 doesn't.
 */
function findStatedPlaces(value: number, factor: number): Places {
  const exact = Math.max(0, factor - powerOfLastDigit(value));
  // Values below 1 need more decimals.
  const zeros = Math.max(0, factor - powerOfTen(value));
  const rounded = Math.min(15, (factor > 0 ? 3 : 2) + zeros);
  const isExact = exact <= (factor > 0 ? rounded : rounded + 2);
  return isExact ? [0, exact] : [rounded, rounded];
}

/** Formats a number with all its digits, except for those that only a calculation adds: 1.2345, but 0.333 for 1/3. */
export const formatWhole = (value: number) => getConverter(findStatedPlaces(value, 0)).format(value);

/** How the locale writes a power of ten: "1K", "100万" or "elfu 1". */
interface ShortForm {
  readonly factor: number;
  /** The number in this text. */
  readonly digits: number;
  readonly before: string;
  readonly after: string;
}

/** Some locales don't abbreviate 1000: German writes "1000", so all values stay as they are. */
function getShortForm(factor: number, isPlain: boolean): ShortForm {
  if (factor === 0) return { factor, digits: 1, before: '', after: '' };
  const text = (isPlain ? plainScale : shortScale).format(10 ** factor);
  const digits = /\d+/.exec(text)?.[0] ?? `${10 ** factor}`;
  const [before = '', after = ''] = text.split(digits);
  return { factor, digits: Number(digits), before, after };
}

const number = /[-\u2212]?\p{Nd}(?:.*\p{Nd})?/su;

/**
 * Formats the values of an axis as short as possible while they remain correct: 2K for 2000 on an axis to 10,000, and
 * 1.5K if its step is 500.
 */
export class LinearScaleAxisValueFormatter {
  readonly #range: readonly [min: number, max: number, increment: number];
  /** Power of ten that all values are divided by. */
  readonly #factor: number;
  readonly #isFactorGiven: boolean;
  readonly #autoPrecision: boolean;
  /** The abbreviation for the converter of the application that was used last. */
  #shortForm: { readonly converter: NumberConverter | undefined; readonly form: ShortForm } | undefined;

  /**
   * All values must be whole steps away from `min`. For a single value, `min` and `max` are that value, and the increment
   * is 0.
   */
  constructor(
    min: number,
    max: number,
    majorIncrement: number,
    scaling: Scaling = 'auto',
    autoPrecision: 'on' | 'off' = 'on',
  ) {
    this.#range = [min, max, majorIncrement];
    const givenFactor = scales.find(({ name }) => name === scaling)?.factor;
    this.#isFactorGiven = givenFactor !== undefined;
    this.#factor = givenFactor ?? findFactor(min, max);
    this.#autoPrecision = autoPrecision !== 'off';
  }

  getDecimalPlaces(): number | undefined {
    if (!this.#autoPrecision) return undefined;
    const [min] = this.#range;
    if (!this.#isSingleValue()) return this.#findPlaces(min, this.#factor)[1];
    const shift = this.#factor - powerOfTen(min);
    return shift <= 0 ? Math.max(shift + 3, 0) : Math.max(shift, 4);
  }

  /** Returns null and undefined unchanged. */
  format<Value>(value: Value, converter?: NumberConverter): string | Extract<Value, null | undefined>;
  format(value: unknown, converter?: NumberConverter): string | null | undefined {
    if (value === undefined || value === null) return value;
    if (this.#shortForm?.converter !== converter) this.#shortForm = undefined;
    this.#shortForm ??= { converter, form: this.#chooseShortForm(converter) };
    const { factor, digits, before, after } = this.#shortForm.form;
    const actual = Number.parseFloat(String(value));
    const scaled = actual * (digits / 10 ** factor);
    const places = this.#autoPrecision ? this.#findPlaces(actual, factor - powerOfTen(digits)) : undefined;
    const text = convertBy(converter, scaled) ?? getConverter(places).format(scaled);
    // Many languages write the currency last, so the suffix follows the number: "1,2 Mio. €".
    return value === 0 ? text : text.replace(number, (found) => `${before}${found}${after}`);
  }

  #isSingleValue(): boolean {
    const [min, max, increment] = this.#range;
    return increment === 0 && min === max;
  }

  /** Returns the decimals that a value has after it's divided by this power of ten. */
  #findPlaces(value: number, factor: number): Places {
    if (this.#isSingleValue()) return findStatedPlaces(value, factor);
    const [min, , increment] = this.#range;
    const places = findAxisPlaces(min, increment, factor);
    return [places, places];
  }

  /**
   * Chooses a smaller scale if the converter of the application would round the values: $1,500 instead of $2K. If the
   * application has chosen the scale, it also chooses the precision.
   */
  #chooseShortForm(converter: NumberConverter | undefined): ShortForm {
    const { style, maximumFractionDigits: maxPlaces } = getConverterOptions(converter);
    const isPlain = style === 'unit';
    for (let factor = this.#factor; factor > 0; factor -= SCALING_FACTOR_DIFFERENCE) {
      const form = getShortForm(factor, isPlain);
      const [, places] = this.#findPlaces(this.#range[0], factor - powerOfTen(form.digits));
      if (this.#isFactorGiven || maxPlaces === undefined || places <= maxPlaces) return form;
    }
    return getShortForm(0, isPlain);
  }
}

function findFactor(min: number, max: number): number {
  const power = powerOfTen(Math.max(Math.abs(min), Math.abs(max)));
  return scales.findLast(({ factor }) => factor <= power)?.factor ?? 0;
}

/**
 * Returns the number of decimals for all values on an axis. Steps with endless decimals, such as 1/3, are rounded to
 * three digits.
 */
function findAxisPlaces(min: number, increment: number, factor: number): number {
  const size = powerOfTen(increment);
  const lastDigit = Math.min(powerOfLastDigit(min), powerOfLastDigit(increment), size);
  return Math.max(0, factor - (size - lastDigit > 5 ? size - 2 : lastDigit));
}
