import type { ConverterLike } from 'kxs/kxconverter';

type MaybeConverter<Value> = ConverterLike<Value> | null | undefined;

/** Throws for what the converter cannot read. Without a converter, the text is the value. */
export function parseText<Value>(text: string | null, converter: MaybeConverter<Value>): Value | null;
export function parseText(text: string | null, converter: MaybeConverter<unknown>): unknown {
  return text && converter?.parse ? (converter.parse(text) ?? null) : text;
}

/** Throws for what the converter cannot write. */
export function formatValue<Value>(value: Value | null, converter?: MaybeConverter<Value>): string {
  if (value === null || value === undefined || value === '') return '';
  return converter?.format ? (converter.format(value) ?? '') : String(value);
}

/** For a start, when nobody may be told yet that the converter cannot write the value. */
export function formatInAnyCase<Value>(value: Value | null, converter: MaybeConverter<Value>): string {
  try {
    return formatValue(value, converter);
  } catch {
    return formatValue(value);
  }
}
