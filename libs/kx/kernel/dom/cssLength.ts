type Length = string | number | null | undefined;

/** The number of a length such as "12.5px"; 0 for what has none, such as "auto". */
export function getCSSLengthAsFloat(length: Length): number {
  const value = typeof length === 'number' ? length : Number.parseFloat(length ?? '');
  return Number.isFinite(value) ? value : 0;
}

export function getCSSLengthAsInt(length: Length): number {
  return Math.trunc(getCSSLengthAsFloat(length));
}
