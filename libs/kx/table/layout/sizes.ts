const sum = (style: CSSStyleDeclaration, names: readonly string[]) =>
  names.reduce((total, name) => total + (Number.parseFloat(style.getPropertyValue(name)) || 0), 0);

/** Returns the width of a cell's padding and borders. */
export function frameWidthOf(cell: Element | undefined): number {
  if (!cell) return 0;
  return sum(getComputedStyle(cell), ['padding-left', 'padding-right', 'border-left-width', 'border-right-width']);
}

/** Converts a width from the application, which is a number of pixels or a CSS length. Undefined if there is none. */
export function toPixels(width: number | string | null | undefined, table: HTMLElement): number | undefined {
  if (width === null || width === undefined || width === '') return undefined;
  const pixels = Number(width);
  if (!Number.isNaN(pixels)) return pixels;
  const probe = document.createElement('div');
  probe.style.position = 'absolute';
  probe.style.visibility = 'hidden';
  probe.style.width = String(width);
  table.parentElement?.append(probe);
  const { width: measured } = probe.getBoundingClientRect();
  probe.remove();
  return measured || undefined;
}
