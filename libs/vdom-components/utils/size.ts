/** A multiple of the theme's spacing unit, a percentage, or a custom property. Pixels aren't supported. */
export type Size = `${number}x` | `${number}%` | `--${string}` | '0' | 0;

const unit = 'var(--kx-c-PRIVATE-DO-NOT-USE-core-spacing-1x)';

/** Converts a size to a CSS value. Anything else, such as "12px" or "auto", becomes 0. */
export function sizeToCSS(size: unknown): string | 0 {
  if (typeof size !== 'string' || Number.parseFloat(size) === 0) return 0;
  if (size.endsWith('%')) return size;
  if (size.startsWith('--')) return `var(${size})`;
  const factor = size.endsWith('x') ? Number(size.slice(0, -1)) : Number.NaN;
  if (factor === 1) return unit;
  return factor ? `calc(${factor} * ${unit})` : 0;
}
