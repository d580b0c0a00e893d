/*
 * Chooses the fills of bars, areas, markers and slices. A pattern takes precedence over a
 * gradient, and a solid color is used when neither applies. Gradients depend on the effect of the
 * chart's series, and some shapes have further conditions, such as a minimum size.
 */
import { Matrix } from '../../../plx/geom/matrix.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import { LinearGradientFill } from '../../../plx/scene/gradientFill.ts';
import { PatternFill } from '../../../plx/scene/patternFill.ts';
import { SolidFill } from '../../../plx/scene/solidFill.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { isBubble, isFunnel, isHorizontal, isPyramid } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesItem } from '../data/items.ts';
import { getSeriesType } from '../data/series.ts';
import { getColor, getPattern, getSeriesEffect } from '../style/colors.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getMarkerColor } from '../style/markers.ts';

/** Opacity of areas. The grid and other areas must show through. */
const AREA_ALPHA = 0.32;
const AREA_ALPHA_UNDER_LINE = 0.2;
/** Minimum size for gradients, in pixels. They wouldn't be visible on smaller shapes. */
const SMALLEST_GRADIENT = 3;

const hasGradients = (chart: ChartView) => getSeriesEffect(chart) === 'gradient';
/** Returns the colors of a gradient, from light to dark. */
export const shade = (color: string): readonly string[] => [
  ColorUtils.adjustHSL(color, 0, -0.09, 0.04),
  ColorUtils.adjustHSL(color, 0, -0.04, -0.05),
];

export const getBarFill = (chart: ChartView, series: number, group: number, width: number): Fill =>
  getRectangleFill(chart, getColor(chart, series, group), getPattern(chart, series, group), width);

/**
 * `size` is the thickness in pixels and only matters for gradients. A thickness of 3 still gets a
 * solid fill, and a pattern is used at any size.
 */
export function getRectangleFill(chart: ChartView, color: string, pattern: string | undefined, size: number): Fill {
  if (pattern) return new PatternFill(pattern, color);
  if (!hasGradients(chart) || size <= SMALLEST_GRADIENT) return new SolidFill(color);
  return new LinearGradientFill(isHorizontal(chart) ? 270 : 0, shade(color), undefined, [0, 1]);
}

export function getAreaFill(chart: ChartView, series: number): Fill {
  const isUnderLine = getSeriesType(chart, series) === 'lineWithArea';
  // An area color of the series is used as it is, with its own opacity. An empty one counts as not
  // set, and then the series color is made translucent.
  const color =
    getSeriesItem(chart, series)?.areaColor ||
    ColorUtils.setAlpha(getColor(chart, series), isUnderLine ? AREA_ALPHA_UNDER_LINE : AREA_ALPHA);
  const pattern = getPattern(chart, series);
  if (pattern) return new PatternFill(pattern, color);
  if (!hasGradients(chart)) return new SolidFill(color);
  const alpha = ColorUtils.getAlpha(color);
  // Under a line, the gradient changes opacity instead of shade. An alpha of 0.2 gives a gradient
  // from 0.4 to 0.05, and the limits keep other values between 0 and 1.
  const colors = isUnderLine
    ? [ColorUtils.setAlpha(color, Math.min(alpha + 0.2, 1)), ColorUtils.setAlpha(color, Math.max(alpha - 0.15, 0))]
    : shade(color);
  return new LinearGradientFill(isHorizontal(chart) ? 180 : 270, colors, undefined, [0, 1]);
}

export function getMarkerFill(chart: ChartView, series: number, group?: number, item?: number): Fill {
  const color = getMarkerColor(chart, series, group, item);
  const pattern = getPattern(chart, series, group, item);
  if (pattern) return new PatternFill(pattern, color);
  // Among markers, only bubbles get gradients.
  return isBubble(chart) && hasGradients(chart)
    ? new LinearGradientFill(270, shade(color), undefined, [0, 1])
    : new SolidFill(color);
}

/** The rectangle is the bounds of the slice. */
export function getFunnelPyramidSliceFill(
  chart: ChartView,
  series: number,
  color: string,
  { x, y, w, h }: Rectangle,
  isWithoutPattern = false,
): Fill {
  const pattern = isWithoutPattern ? undefined : getPattern(chart, series, 0);
  if (pattern) {
    // Slices are drawn horizontally and then rotated, but the pattern must be upright.
    const isRotated = isPyramid(chart) || (isFunnel(chart) && chart.getOptions().orientation === 'vertical');
    // Both matrices are quarter turns, in opposite directions, because the direction of the
    // slices' rotation depends on the reading direction.
    const counterRotation = Agent.isRightToLeft(chart.getCtx()) ? new Matrix(0, -1, 1, 0) : new Matrix(0, 1, -1, 0);
    return new PatternFill(pattern, color, undefined, isRotated ? counterRotation : undefined);
  }
  if (!hasGradients(chart)) return new SolidFill(color);
  const isSolidBody = getStyleDefaults(chart).threeDEffect === 'on';
  // The solid body goes from a darker shade to a highlight at 0.65 and back to the plain color. It
  // has three colors, so `stops` must have three entries too.
  const colors = isSolidBody
    ? [ColorUtils.adjustHSL(color, 0, 0, -0.1), ColorUtils.adjustHSL(color, 0, 0, 0.12), color]
    : shade(color);
  const stops = isSolidBody ? [0, 0.65, 1] : [0, 1];
  // The bounds are passed along so that the gradient is laid out over the given slice rectangle.
  return new LinearGradientFill(isPyramid(chart) ? 180 : 90, colors, undefined, stops, [x, y, w, h]);
}
