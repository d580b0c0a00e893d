/*
 * Draws a status meter as a horizontal or vertical bar. A value outside the bar is written first,
 * because it takes space away, and the layout is then calculated for the rest. The parts are
 * painted from back to front: plot area, indicator, reference lines and texts. The caller gets
 * back the axis and the indicator.
 */
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { ClipPath } from '../../plx/scene/clipPath.ts';
import type { Container } from '../../plx/scene/container.ts';
import { Shadow } from '../../plx/scene/shadow.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Line } from '../../plx/shapes/line.ts';
import { Path } from '../../plx/shapes/path.ts';
import { renderBarTexts, renderMetricLabelOutside } from './barLabels.ts';
import { type BarLayout, isPlotAreaShown, layOutBar } from './barLayout.ts';
import { drawBar, GaugeBarPath } from './gaugeBarPath.ts';
import { getBands } from './gaugeData.ts';
import type { GaugeReferenceLine, StatusMeterOptions } from './gaugeOptions.ts';
import { applyCustomStyle, getBarFill, getBorderColor, getColor, getThresholdColor, setBorder } from './gaugeStyle.ts';

/**
 * The indicator is returned even if it isn't in the container, which is the case when the value
 * equals the minimum.
 */
interface DrawnBar {
  readonly axis: BarLayout['axis'];
  readonly indicator: GaugeBarPath;
}

/**
 * One instance is shared by the reference lines of all bars.
 */
const shadow = new Shadow(0.5, 0.5, 1, 'rgba(0, 0, 0, 0.8)');

function renderPlotArea(container: Container, options: StatusMeterOptions, layout: BarLayout, bounds: Rectangle): void {
  if (!isPlotAreaShown(options)) return;
  const { plotArea = {}, thresholdDisplay } = options;
  const isVertical = options.orientation === 'vertical';
  // The border color of a band takes precedence over that of the plot area. An empty string counts
  // as no color.
  const draw = (color: string, borderColor: string | null | undefined): Path => {
    const shape = new Path(container.getCtx(), drawBar(layout.plotArea, isVertical, plotArea.borderRadius));
    shape.setFill(getBarFill(options, color, 'plotArea'));
    setBorder(shape, borderColor || plotArea.borderColor);
    applyCustomStyle(shape, plotArea);
    shape.setMouseEnabled(false);
    container.addChild(shape);
    return shape;
  };
  if (thresholdDisplay !== 'all') {
    draw(plotArea.color ?? '', undefined);
    return;
  }
  // Draws the whole bar for each band, clipped to that band, so that only the ends of the bar are rounded.
  for (const [index, { threshold, from, to }] of getBands(options).entries()) {
    // Coordinates can fall as values rise, for example from right to left. On a bar 200 pixels
    // wide with the range 0 to 100, the band from 27 to 67 then runs from 146 to 66, which gives
    // the lower coordinate 66 and the length 80.
    const [start = 0, end = 0] = [from, to].map((value) => layout.axis.getBoundedCoordAt(value));
    const [lowerCoord, length] = [Math.min(start, end), Math.abs(end - start)];
    const clip = new ClipPath('pacp');
    // The extra pixel on both sides leaves room for the border across the bar. Along the bar the
    // clip is exact, so that neighboring bands meet without overlapping.
    if (isVertical) clip.addRect(bounds.x - 1, lowerCoord, bounds.w + 2, length);
    else clip.addRect(lowerCoord, bounds.y - 1, length, bounds.h + 2);
    draw(getThresholdColor(options, threshold, index), threshold.borderColor).setClipPath(clip);
  }
}

function renderReferenceLine(
  container: Container,
  options: StatusMeterOptions,
  { value, color, lineWidth, lineStyle }: GaugeReferenceLine,
  { axis }: BarLayout,
  { x, y, w, h }: Rectangle,
): void {
  const { indicatorSize = 1, orientation, visualEffects } = options;
  const coord = axis.getBoundedCoordAt(value) ?? 0;
  const [from, to] = [(1 - indicatorSize) / 4, (3 + indicatorSize) / 4];
  const line =
    orientation === 'vertical'
      ? new Line(container.getCtx(), x + from * w, coord, x + to * w, coord)
      : new Line(container.getCtx(), coord, y + from * h, coord, y + to * h);
  const width = lineWidth ?? 2;
  // The dashes depend on the width, so the default width has to be applied before this call.
  const dashes = Stroke.getDefaultDashProps(lineStyle ?? undefined, width);
  line.setStroke(new Stroke(color || 'white', 1, width, false, dashes));
  container.addChild(line);
  if (visualEffects !== 'none') line.addDrawEffect(shadow);
}

export function renderBar(
  container: Container,
  options: StatusMeterOptions,
  space: Rectangle,
  isRightToLeft: boolean,
): DrawnBar {
  const bounds = renderMetricLabelOutside(container, options, space, isRightToLeft);
  // Uses the remaining bounds, not the whole space, as otherwise the bar would run under the value
  // beside or below it.
  const layout = layOutBar(options, bounds, isRightToLeft);
  renderPlotArea(container, options, layout, bounds);
  const isVertical = options.orientation === 'vertical';
  const indicator = new GaugeBarPath(container.getCtx(), layout.indicator, isVertical, options.borderRadius);
  indicator.setFill(getBarFill(options, getColor(options), 'indicator'));
  setBorder(indicator, getBorderColor(options));
  applyCustomStyle(indicator, options);
  // An indicator without length isn't shown, but the animation to the next value starts from it.
  if (options.value !== options.min) container.addChild(indicator);
  // Added after the indicator, so that a line stays visible where the indicator covers its
  // position.
  for (const line of options.referenceLines ?? []) renderReferenceLine(container, options, line, layout, bounds);
  // Comes last, so that the texts lie on top. A text inside the indicator also takes its color
  // from the indicator, whose fill must be set by now.
  renderBarTexts(container, options, layout, bounds, indicator, isRightToLeft);
  return { axis: layout.axis, indicator };
}
