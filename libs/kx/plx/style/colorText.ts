const pair = (channel: number) =>
  Math.min(255, Math.max(0, Math.round(channel)))
    .toString(16)
    .padStart(2, '0');

export const makeRGB = (red: number, green: number, blue: number): string => `rgb(${red},${green},${blue})`;

export const makeRGBA = (red: number, green: number, blue: number, alpha: number): string =>
  `rgba(${red},${green},${blue},${alpha})`;

export const makePound = (red: number, green: number, blue: number): string =>
  `#${pair(red)}${pair(green)}${pair(blue)}`;

/** Leaves a mixture to the browser, since it alone can read colours such as custom properties. */
export function mixInBrowser(from: string, to: string, fraction: number): string {
  return `color-mix(in srgb, ${from}, ${to} ${Math.min(1, Math.max(0, fraction)) * 100}%)`;
}
