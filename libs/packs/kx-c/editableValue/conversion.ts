import type { ConverterLike } from 'kxs/kxconverter';

type MaybeConverter<Value> = ConverterLike<Value> | null | undefined;

/** Throws if the converter can't parse the text. Without a converter, the text is the value. */
export function parseText<Value>(text: string | null, converter: MaybeConverter<Value>): Value | null;
export function parseText(text: string | null, converter: MaybeConverter<unknown>): unknown {
  return text && converter?.parse ? (converter.parse(text) ?? null) : text;
}

/** Throws if the converter can't format the value. */
export function formatValue<Value>(value: Value | null, converter?: MaybeConverter<Value>): string {
  if (value === null || value === undefined || value === '') return '';
  return converter?.format ? (converter.format(value) ?? '') : String(value);
}

/**
 * Returns the plain value as text if the converter can't format it. Used for the first rendering, which can't report
 * errors yet.
 */
export function formatOrStringify<Value>(value: Value | null, converter: MaybeConverter<Value>): string {
  try {
    return formatValue(value, converter);
  } catch {
    return formatValue(value);
  }
}
