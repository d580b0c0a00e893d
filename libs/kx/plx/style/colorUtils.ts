import { ToolkitMath } from '../geom/math.ts';
import { Cache } from '../util/cache.ts';
import { type ChannelIndex, channelsOf, componentsOf, isReadable, isRgb, resolveName } from './colorChannels.ts';
import { colorOfName } from './colorNames.ts';
import { hsl2rgb, rgb2hsl } from './hsl.ts';

const toHexDigits = (channel: number) =>
  Math.min(255, Math.max(0, Math.round(channel)))
    .toString(16)
    .padStart(2, '0');

const makeRGB = (red: number, green: number, blue: number): string => `rgb(${red},${green},${blue})`;

const makeRGBA = (red: number, green: number, blue: number, alpha: number): string =>
  `rgba(${red},${green},${blue},${alpha})`;

const makePound = (red: number, green: number, blue: number): string =>
  `#${toHexDigits(red)}${toHexDigits(green)}${toHexDigits(blue)}`;

/** Lets the browser mix colors, since only the browser can read some of them, such as custom properties. */
function mixInBrowser(from: string, to: string, fraction: number): string {
  return `color-mix(in srgb, ${from}, ${to} ${Math.min(1, Math.max(0, fraction)) * 100}%)`;
}

const RED = 0;
const GREEN = 1;
const BLUE = 2;
const ALPHA = 3;

/** Minimum contrast ratio at which white text on a color is easy to read (WCAG). */
const MIN_CONTRAST = 4.5;

const adjustedColors = new Cache<string, string>(100);

function getColorFromName(name: string | undefined): string | undefined {
  return name === undefined ? undefined : colorOfName(name);
}

function _getChannel(channel: ChannelIndex, color: string): number {
  return channelsOf(color)[channel];
}

/** Returns the color without its opacity. */
function getRGB(color: string): string {
  const text = resolveName(color);
  if (text.startsWith('#')) {
    const [red, green, blue] = channelsOf(text);
    return Number.isNaN(red) ? 'rgb()' : makeRGB(red, green, blue);
  }
  const components = isRgb(text) ? componentsOf(text) : [];
  return components.length > ALPHA ? `rgb(${components.slice(0, ALPHA).join(',')})` : text;
}

function getRGBA(color: string): string {
  const text = resolveName(color);
  if (text.startsWith('#')) {
    const channels = channelsOf(text);
    return isReadable(channels) ? makeRGBA(...channels) : 'rgba()';
  }
  const components = isRgb(text) ? componentsOf(text) : [];
  return components.length === ALPHA ? `rgba(${components.join(',')},1)` : text;
}

/**
 * Returns the color with another value in one channel. If only the browser can read the color, only its opacity can
 * change.
 */
function _setChannel(channel: ChannelIndex, color: string, value: number | undefined): string {
  if (value === undefined) return color;
  const text = resolveName(color);
  if (isRgb(text)) {
    const components = [...componentsOf(text)];
    components[channel] = String(value);
    return `${components.length > ALPHA ? 'rgba' : 'rgb'}(${components.join(',')})`;
  }
  const channels = channelsOf(text);
  if (isReadable(channels)) {
    const channelAt = (index: ChannelIndex) => (index === channel ? value : channels[index]);
    return channel === ALPHA
      ? makeRGBA(channelAt(RED), channelAt(GREEN), channelAt(BLUE), value)
      : makePound(channelAt(RED), channelAt(GREEN), channelAt(BLUE));
  }
  const isForBrowser = channel === ALPHA && text !== 'none' && !text.startsWith('#');
  return isForBrowser ? mixInBrowser('transparent', text, value) : color;
}

/** Changes a color by degrees of hue and by fractions of saturation and lightness, within their ranges. */
function adjustHSL(color: string, hue: number, saturation: number, lightness: number): string {
  const key = `${color}:${hue}:${saturation}:${lightness}`;
  const cached = adjustedColors.get(key);
  if (cached !== undefined) return cached;
  const channels = channelsOf(color);
  if (!isReadable(channels)) return color;
  const [red, green, blue, alpha] = channels;
  const { h, s, l } = rgb2hsl(red, green, blue);
  const clamp = (value: number, max: number) => Math.min(max, Math.max(0, value));
  const { r, g, b } = hsl2rgb(clamp(h + hue, 360), clamp(s + saturation, 1), clamp(l + lightness, 1));
  const result = alpha === 1 ? makePound(r, g, b) : makeRGBA(Math.round(r), Math.round(g), Math.round(b), alpha);
  adjustedColors.put(key, result);
  return result;
}

/** Mixes two colors, including their opacities. */
function interpolateColor(from: string, to: string, fraction: number): string {
  // "none" looks the same as a transparent color.
  const replaceNone = (color: string) => (color === 'none' ? 'transparent' : color);
  const [first, second] = [channelsOf(replaceNone(from)), channelsOf(replaceNone(to))];
  if (!isReadable(first) || !isReadable(second)) return mixInBrowser(replaceNone(from), replaceNone(to), fraction);
  const mix = (channel: ChannelIndex) => ToolkitMath.interpolateNumber(first[channel], second[channel], fraction);
  return makeRGBA(Math.round(mix(RED)), Math.round(mix(GREEN)), Math.round(mix(BLUE)), mix(ALPHA));
}

/** Mixes a color with gray, and keeps its opacity. */
function mixWithGray(color: string, grayLevel: number, factor: number): string {
  if (factor === 0 || color === 'none') return color;
  const channels = channelsOf(color);
  if (!isReadable(channels)) return mixInBrowser(color, makePound(grayLevel, grayLevel, grayLevel), factor);
  const mix = (channel: ChannelIndex) =>
    Math.round(ToolkitMath.interpolateNumber(channels[channel], grayLevel, factor));
  const [red, green, blue, alpha] = [mix(RED), mix(GREEN), mix(BLUE), channels[ALPHA]];
  return alpha === 1 ? makePound(red, green, blue) : makeRGBA(red, green, blue, alpha);
}

/** Returns the color as "#rrggbb", or unchanged if only the browser can read it. */
function getPound(color: string): string {
  const [red, green, blue] = channelsOf(color);
  return Number.isNaN(red + green + blue) ? color : makePound(red, green, blue);
}

/**
 * Returns white or black, whichever is readable on the background. Returns undefined without a background, or if it's
 * transparent or only the browser can read it.
 */
function getContrastingTextColor(background: string | undefined): string | undefined {
  if (background === undefined) return undefined;
  const [red, green, blue, alpha] = channelsOf(background);
  if (alpha === 0 || Number.isNaN(red + green + blue + alpha)) return undefined;
  const linear = (channel: number) => {
    // The color behind a translucent background is assumed to be white.
    const value = (channel * alpha + 255 * (1 - alpha)) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  };
  const luminance = 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);
  return 1.05 / (luminance + 0.05) >= MIN_CONTRAST ? '#ffffff' : '#000000';
}

export interface SvgPaint {
  readonly color: string;
  readonly alpha?: number | undefined;
}

/**
 * Returns the color and opacity to write to the page. Browsers would read some "#" notations differently than the
 * toolkit.
 */
function fixColorForPlatform(color: string | undefined, alpha?: number): SvgPaint | undefined {
  if (!color) return undefined;
  const isToolkitNotation = color.startsWith('#') && color.length !== 4 && color.length !== 7;
  if (!isToolkitNotation) return { color, alpha };
  return isReadable(channelsOf(color)) ? { color: getRGBA(color), alpha } : undefined;
}

/**
 * Colors are CSS texts. If only the browser can read a color, such as a custom property, it stays unchanged or the
 * browser mixes it. Its red, green and blue are NaN.
 */
export const ColorUtils = {
  _RED: RED,
  _ALPHA: ALPHA,
  getColorFromName,
  getRed: (color: string): number => _getChannel(RED, color),
  getGreen: (color: string): number => _getChannel(GREEN, color),
  getBlue: (color: string): number => _getChannel(BLUE, color),
  getAlpha: (color: string): number => _getChannel(ALPHA, color),
  getRGB,
  getRGBA,
  setAlpha: (color: string, alpha: number | undefined): string => _setChannel(ALPHA, color, alpha),
  adjustHSL,
  interpolateColor,
  makeRGB,
  makeRGBA,
  makePound,
  rgb2hsl,
  hsl2rgb,
  getPound,
  getBrighter: (color: string, factor: number): string => mixWithGray(color, 255, factor),
  getDarker: (color: string, factor: number): string => mixWithGray(color, 0, factor),
  getContrastingTextColor,
  fixColorForPlatform,
  _getChannel,
  _setChannel,
} as const;
