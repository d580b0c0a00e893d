/** Colors of each palette as consecutive six-digit hex codes, mostly from light to dark. */
const palettes = {
  accent: 'f7e8f0d3a3bf8a2b626c1d4b',
  ink: 'eef0f5b9bdd07a7f964f546a191a25',
  done: 'ddf1e61c6646',
  wait: 'ffeecb7a4f00',
  fail: 'fde8e0ad2f0c',
  failToDone: 'ad2f0cffeecb1c6646',
} as const;

type Color = readonly number[];

const colorsByPalette = new Map<keyof typeof palettes, readonly Color[]>();

function getColors(name: keyof typeof palettes): readonly Color[] {
  let colors = colorsByPalette.get(name);
  if (!colors) {
    const texts = palettes[name].match(/.{6}/g) ?? [];
    colors = texts.map((text) => [0, 2, 4].map((at) => Number.parseInt(text.slice(at, at + 2), 16)));
    colorsByPalette.set(name, colors);
  }
  return colors;
}

/** Returns the color at a position between 0, the first color, and 1, the last. */
function getColorAt(colors: readonly Color[], position: number): Color {
  const colorIndex = position * (colors.length - 1);
  const lowerColor = colors[Math.floor(colorIndex)] ?? [];
  const upperColor = colors[Math.ceil(colorIndex)] ?? lowerColor;
  return lowerColor.map((part, index) => Math.round(part + ((upperColor[index] ?? part) - part) * (colorIndex % 1)));
}

/**
 * Returns colors in even steps along a palette, or along a range of it. Without a number, returns as many as the
 * palette has.
 */
export function getColorValuesFromPalette(
  name: keyof typeof palettes,
  numberOfBins?: number,
  { range = [0, 1] }: { readonly range?: readonly [start: number, end: number] } = {},
): string[] {
  const colors = getColors(name);
  const bins = numberOfBins || colors.length;
  const [start, end] = range;
  if (bins < 2) throw new Error('Bins size too small, must return at least 2 color values.');
  if (start < 0 || end > 1) throw new Error('Range is outside of [0,1], please constrain the range to [0,1]');
  if (start > end) throw new Error('Start range is greater than the end range');
  const step = (end - start) / (bins - 1);
  return Array.from({ length: bins }, (_, index) => {
    // Rounding can make the last step slightly greater than 1.
    return `rgb(${getColorAt(colors, Math.min(start + index * step, 1)).join(',')})`;
  });
}
