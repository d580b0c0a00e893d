/**
 * Converts colors between channels from 0 to 255 and a hue in degrees with saturation and
 * lightness as fractions from 0 to 1.
 */
export interface Hsl {
  /** Degrees from 0 to 360. */
  readonly h: number;
  readonly s: number;
  readonly l: number;
}

export interface Rgb {
  readonly r: number;
  readonly g: number;
  readonly b: number;
}

export function rgb2hsl(red: number, green: number, blue: number): Hsl {
  const [r, g, b] = [red / 255, green / 255, blue / 255];
  const max = Math.max(r, g, b);
  const range = max - Math.min(r, g, b);
  const l = max - range / 2;
  if (range === 0) return { h: 0, s: 0, l };
  // Adding 6 keeps the hue positive when red is the maximum and blue exceeds green: (255, 0, 128)
  // gives about 5.5, so 330 degrees.
  const sector = max === r ? ((g - b) / range + 6) % 6 : max === g ? (b - r) / range + 2 : (r - g) / range + 4;
  return { h: sector * 60, s: range / (1 - Math.abs(2 * l - 1)), l };
}

/** Doesn't round the channels, so that converting a color back and forth doesn't change it. */
export function hsl2rgb(h: number, s: number, l: number): Rgb {
  const amplitude = s * Math.min(l, 1 - l);
  // For h = 120, s = 1 and l = 0.5, green has sector 12 % 12 = 0, which clamps to -1 and gives 255
  // * (0.5 + 0.5) = 255.
  const channel = (shift: number) => {
    const sector = (shift + h / 30) % 12;
    return 255 * (l - amplitude * Math.max(-1, Math.min(sector - 3, 9 - sector, 1)));
  };
  return { r: channel(0), g: channel(8), b: channel(4) };
}
