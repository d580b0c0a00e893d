import { Logger } from '../../kernel/logger.ts';
import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import { Cache } from '../../plx/util/cache.ts';
import type { Scaling, ValueConverter } from './axisOptions.ts';
import { powerOfTen } from './rounding.ts';

type NumberConverter = ValueConverter & { resolvedOptions?(): { readonly style?: string | undefined } };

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
const convertersByPlaces = new Cache<number | undefined, IntlNumberConverter>(50);

function getConverter(places: number | undefined): IntlNumberConverter {
  const cachedConverter = convertersByPlaces.get(places);
  if (cachedConverter) return cachedConverter;
  const digits = places === undefined ? {} : { minimumFractionDigits: places, maximumFractionDigits: places };
  const converter = new IntlNumberConverter(digits);
  convertersByPlaces.put(places, converter);
  return converter;
}

const throughLastDigit = /^.*\p{Nd}/su;

/** Formats the values of an axis as short as possible while they remain distinct: 2K for 2000 on an axis to 10,000. */
export class LinearScaleAxisValueFormatter {
  /** Power of ten that all values are divided by. */
  readonly #factor: number;
  readonly #decimalPlaces: number | undefined;
  #shortForm: { readonly isPlain: boolean; readonly digits: number; readonly suffix: string } | undefined;

  /** For a single value, `min` and `max` are that value, and the increment is 0. */
  constructor(
    min: number,
    max: number,
    majorIncrement: number,
    scaling: Scaling = 'auto',
    autoPrecision: 'on' | 'off' = 'on',
  ) {
    this.#factor =
      scales.find(({ name }) => name === scaling)?.factor ?? findFactor(Math.max(Math.abs(min), Math.abs(max)));
    if (autoPrecision !== 'off') this.#decimalPlaces = findDecimalPlaces(this.#factor, min, max, majorIncrement);
  }

  getDecimalPlaces(): number | undefined {
    return this.#decimalPlaces;
  }

  /** Returns null and undefined unchanged. */
  format<Value>(value: Value, converter?: NumberConverter): string | Extract<Value, null | undefined>;
  format(value: unknown, converter?: NumberConverter): string | null | undefined {
    if (value === undefined || value === null) return value;
    const { digits, suffix } = this.#getShortForm(converter?.resolvedOptions?.().style === 'unit');
    const scaled = Number.parseFloat(String(value)) * (digits / 10 ** this.#factor);
    const text = convertBy(converter, scaled) ?? this.#write(scaled, digits);
    // Many languages write the currency last, so the suffix follows the number: "1,2 Mio. €".
    return value === 0 ? text : text.replace(throughLastDigit, (number) => `${number}${suffix}`);
  }

  /**
   * Returns how the locale abbreviates 1000 or 1,000,000. Some don't: German writes "1000", so all values stay as they
   * are.
   */
  #getShortForm(isPlain: boolean) {
    if (this.#shortForm?.isPlain === isPlain) return this.#shortForm;
    const text = (isPlain ? plainScale : shortScale).format(10 ** this.#factor);
    const digits = /\d+/.exec(text)?.[0] ?? `${10 ** this.#factor}`;
    this.#shortForm = { isPlain, digits: Number(digits), suffix: text.replace(digits, '') };
    return this.#shortForm;
  }

  #write(scaled: number, digits: number): string {
    // The number of decimals applies to values that are divided by the full factor.
    return getConverter(this.#decimalPlaces && Math.max(0, this.#decimalPlaces - powerOfTen(digits))).format(scaled);
  }
}

function findFactor(largest: number): number {
  const power = powerOfTen(largest);
  return scales.findLast(({ factor }) => factor <= power)?.factor ?? 0;
}

function findDecimalPlaces(factor: number, min: number, max: number, increment: number): number {
  if (increment !== 0 || min !== max) return Math.max(factor - powerOfTen(increment), 0);
  const shift = factor - powerOfTen(min);
  return shift <= 0 ? Math.max(shift + 3, 0) : Math.max(shift, 4);
}
