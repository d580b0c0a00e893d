/*
 * Works out how swatches look and what they are called, without touching the page. toLook
 * normalizes the options, and describeSwatch uses the resulting look to decide whether a swatch
 * has visible text.
 */
import type { Color } from '../../locale/color/color.ts';
import { ColorConverter } from '../../locale/color/colorConverter.ts';

export interface Swatch {
  readonly color: Color;
  readonly label?: string | null;
}

export interface PaletteLook {
  readonly size: 'lg' | 'sm' | 'xs';
  readonly layout: 'grid' | 'list';
  readonly showsLabels: boolean;
}

/** The options are case-insensitive. Unknown values count as the default. */
export function toLook(options: {
  readonly swatchSize: string | null;
  readonly layout: string | null;
  readonly labelDisplay: string | null;
}): PaletteLook {
  const requestedSize = options.swatchSize?.toLowerCase();
  const size = requestedSize === 'sm' || requestedSize === 'xs' ? requestedSize : 'lg';
  const layout = options.layout?.toLowerCase() === 'list' && size !== 'xs' ? 'list' : 'grid';
  // Labels go with 'sm' in a list and with 'lg' in a grid. A list of 'lg' swatches therefore has
  // none, even with 'auto'.
  const hasRoom = layout === 'list' ? size === 'sm' : size === 'lg';
  return { size, layout, showsLabels: hasRoom && options.labelDisplay?.toLowerCase() !== 'off' };
}

const converter = new ColorConverter({ format: 'hex' });

export interface SwatchTexts {
  readonly name: string;
  /** Text beside the swatch. Undefined if labels are hidden. */
  readonly text: string | undefined;
  /** Whether the swatch means "no color". */
  readonly isNone: boolean;
}

export function describeSwatch(
  { color, label }: Swatch,
  { showsLabels }: PaletteLook,
  noColorLabel: string,
): SwatchTexts {
  const isTransparent = color.getAlpha() === 0;
  // An empty label counts as missing.
  const name = label || (isTransparent ? noColorLabel : converter.format(color));
  const text = showsLabels ? label || (isTransparent ? noColorLabel : name.toUpperCase()) : undefined;
  // Looks at the visible text, not at the name, so the label "None" on an opaque color has no
  // effect here while labels are hidden.
  return { name, text, isNone: isTransparent || text?.toLowerCase() === 'none' };
}
