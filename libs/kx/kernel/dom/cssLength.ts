type Length = string | number | null | undefined;

/** Returns the number in a length such as "12.5px". Returns 0 for lengths without a number, such as "auto". */
export function getCSSLengthAsFloat(length: Length): number {
  const value = typeof length === 'number' ? length : Number.parseFloat(length ?? '');
  return Number.isFinite(value) ? value : 0;
}

export function getCSSLengthAsInt(length: Length): number {
  return Math.trunc(getCSSLengthAsFloat(length));
}
