/*
 * Works out how the parts of a gauge look: colors, borders, custom styles and gradients. getColor
 * and getBorderColor both go through currentThreshold, so the indicator's fill and border follow
 * the same threshold, and both fall back to the gauge's own options. The shape helpers change the
 * shape they are given, and do nothing for options that are not set.
 */
import { LinearGradientFill } from '../../plx/scene/gradientFill.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import { ColorUtils } from '../../plx/style/colorUtils.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { StyleOption } from '../axis/axisOptions.ts';
import { getThreshold, getValThresholdIdx } from './gaugeData.ts';
import type { GaugeOptions, GaugeThreshold, StatusMeterOptions } from './gaugeOptions.ts';

/**
 * A CSSStyle is returned as it is, not copied, so clone it before changing it.
 */
export const asStyle = (style: StyleOption | undefined): CSSStyle =>
  style instanceof CSSStyle ? style : new CSSStyle(style);

export function getThresholdColor(
  { _thresholdColors: colors = [], color }: GaugeOptions,
  threshold: GaugeThreshold,
  index: number,
): string {
  // The palette repeats: with three colors, index 4 takes colors[1]. An empty palette makes the
  // index NaN, which finds nothing and leads on to the gauge's color.
  return threshold.color || (colors[index % colors.length] ?? color ?? '');
}

/** If the plot area shows the thresholds, the indicator needs a color that stands out from them. */
const isColoredByThreshold = ({ thresholdDisplay = 'onIndicator' }: StatusMeterOptions) =>
  thresholdDisplay === 'onIndicator';

function currentThreshold(options: GaugeOptions): readonly [threshold: GaugeThreshold, index: number] | undefined {
  // Options without thresholdDisplay, such as those of an LED gauge, count as "onIndicator" and so
  // get the threshold's color.
  const index = isColoredByThreshold(options) ? getValThresholdIdx(options) : undefined;
  const threshold = getThreshold(options, index);
  return threshold && index !== undefined ? [threshold, index] : undefined;
}

/** Returns the color of the indicator. */
export function getColor(options: GaugeOptions): string {
  const current = currentThreshold(options);
  return current ? getThresholdColor(options, ...current) : (options.color ?? '');
}

/**
 * An empty or null border color of the threshold also falls back to the gauge's.
 */
export const getBorderColor = (options: GaugeOptions): string | undefined =>
  currentThreshold(options)?.[0].borderColor || options.borderColor;

export function setBorder(shape: Shape, color: string | null | undefined): void {
  if (color) shape.setStroke(new Stroke(color));
}

export function applyCustomStyle(
  shape: Shape,
  { svgClassName, svgStyle }: { readonly svgClassName?: string; readonly svgStyle?: StyleOption } = {},
): void {
  if (svgClassName) shape.setClassName(svgClassName);
  // Plain objects pass straight through. Strings and CSSStyle instances are first turned into an
  // object by way of their CSS text.
  if (svgStyle)
    shape.setStyle(typeof svgStyle === 'object' && !(svgStyle instanceof CSSStyle) ? svgStyle : readStyle(svgStyle));
}

const readStyle = (style: CSSStyle | string) => CSSStyle.cssStringToObject(style.toString());

/**
 * Returns a readable color for text on the shape. Only the browser knows the shape's color if it comes from the theme.
 */
export const getTextColorOn = (shape: Shape): string | undefined =>
  ColorUtils.getContrastingTextColor(getComputedStyle(shape.getElem()).fill);

type Shade = readonly [saturation: number, lightness: number];

/**
 * Changes to the color at both ends of the gradient. The plot area has the indicator's pair in
 * reverse order, so that the two gradients run in opposite directions.
 */
const shades = {
  indicator: [
    [-0.09, 0.04],
    [-0.04, -0.05],
  ],
  plotArea: [
    [-0.04, -0.05],
    [-0.09, 0.04],
  ],
} as const satisfies Record<string, readonly [Shade, Shade]>;

/** Returns a fill with a slight gradient across the bar. Colors that only the browser can resolve stay plain. */
export function getBarFill(
  { visualEffects, orientation }: StatusMeterOptions,
  color: string,
  part: keyof typeof shades,
): SolidFill | LinearGradientFill {
  const [first, last] = shades[part].map(([saturation, lightness]) =>
    ColorUtils.adjustHSL(color, 0, saturation, lightness),
  );
  // Two equal or absent shades would give no visible gradient, so the color is then used
  // unchanged.
  if (visualEffects === 'none' || !first || !last || first === last) return new SolidFill(color);
  return new LinearGradientFill(orientation === 'vertical' ? 0 : 270, [first, last], [1, 1], [0, 1]);
}
