import { colorOfName } from './colorNames.ts';

/** Red, green and blue from 0 to 255, and the opacity from 0 to 1. */
export type Channels = readonly [red: number, green: number, blue: number, alpha: number];
export type ChannelIndex = 0 | 1 | 2 | 3;

const unreadable: Channels = [Number.NaN, Number.NaN, Number.NaN, Number.NaN];

/** Only the long "#" notation has an opacity, which comes first: "#33ff0000" is a translucent red. */
function hexChannels(text: string): Channels {
  const twoDigits = (at: number) => Number.parseInt(text.slice(at, at + 2), 16);
  const oneDigit = (at: number) => Number.parseInt(text.charAt(at).repeat(2), 16);
  if (text.length >= 8) return [twoDigits(3), twoDigits(5), twoDigits(7), twoDigits(1) / 255];
  if (text.length === 7) return [twoDigits(1), twoDigits(3), twoDigits(5), 1];
  if (text.length === 5) return [twoDigits(1), twoDigits(3), 0, 1];
  if (text.length === 4) return [oneDigit(1), oneDigit(2), oneDigit(3), 1];
  return text.length === 3 ? [twoDigits(1), 0, 0, 1] : unreadable;
}

export const isRgb = (color: string): boolean => /^rgba?\(/.test(color);

/** Returns the components between the parentheses as texts. Spaces next to commas aren't removed. */
export function componentsOf(color: string): readonly string[] {
  const inside = /\(([^)]*)/.exec(color)?.[1] ?? '';
  return /[,|]/.test(inside) ? inside.split(/[,|]/) : inside.trim().split(/[\s/]+/);
}

function alphaOf(component: string | undefined): number {
  if (component === undefined) return 1;
  return Number.parseFloat(component) / (component.trimEnd().endsWith('%') ? 100 : 1);
}

export function resolveName(color: string): string {
  return colorOfName(color) ?? color;
}

/**
 * Returns the components that the text of a color contains. Custom properties and colors of other color spaces don't
 * reveal red, green and blue. They count as opaque, so that drawing code leaves their opacity to the browser.
 */
export function channelsOf(color: string): Channels {
  const text = resolveName(color).trim();
  if (text === 'none') return [Number.NaN, Number.NaN, Number.NaN, 0];
  if (text.startsWith('#')) return hexChannels(text);
  if (!isRgb(text)) return [Number.NaN, Number.NaN, Number.NaN, 1];
  const [red = '', green = '', blue = '', alpha] = componentsOf(text);
  return [Number.parseFloat(red), Number.parseFloat(green), Number.parseFloat(blue), alphaOf(alpha)];
}

export const isReadable = (channels: Channels): boolean => !channels.some(Number.isNaN);
