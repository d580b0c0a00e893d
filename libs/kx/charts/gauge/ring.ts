/*
 * Draws a status meter as a ring and translates points back into values. `renderRing` lays out the
 * ring once and hands the same layout to the texts, the plot area, the indicator and the reference
 * lines, which keeps them aligned. It returns that layout with the indicator, since
 * `getRingValueAt` needs the same center to find the value under a point. Angles are in degrees;
 * they run clockwise from the start angle, or counterclockwise if the ring is mirrored.
 */
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Line } from '../../plx/shapes/line.ts';
import { Path } from '../../plx/shapes/path.ts';
import { drawArc, GaugeArcPath, type Ring } from './gaugeArcPath.ts';
import { getBands, getFillPercentage } from './gaugeData.ts';
import { renderLabel, renderMetricLabel } from './gaugeLabels.ts';
import type { GaugeReferenceLine, StatusMeterOptions } from './gaugeOptions.ts';
import { applyCustomStyle, getBorderColor, getColor, getThresholdColor, setBorder } from './gaugeStyle.ts';
import { layOutRing, type RingLayout } from './ringLayout.ts';

interface DrawnRing {
  readonly layout: RingLayout;
  readonly indicator: GaugeArcPath;
}

/** Returns the radii of the indicator or the plot area. The thinner of the two is centered on the other. */
function radiiOf({ diameter, holeDiameter }: RingLayout, size: number): readonly [inner: number, outer: number] {
  const [inner, outer] = [holeDiameter / 2, diameter / 2];
  // Half of the unused thickness goes to each edge. With radii of 70 and 100 and a size of 0.5,
  // the inset is 7.5, which gives 77.5 and 92.5.
  const inset = ((1 - size) / 2) * (outer - inner);
  return [inner + inset, outer - inset];
}

/** Renders the label and the value in the hole. */
function renderTexts(container: Container, options: StatusMeterOptions, { textBox: { x, y, w, h } }: RingLayout): void {
  const hasMetricLabel = options.metricLabel?.rendered !== 'off';
  // The label has to be rendered first, because the result decides how much room the value gets.
  // With a height of 100, the label starts at 60 and the value ends at 55, which leaves a gap of
  // 5. Without a label, the value is centered in the whole box.
  const isLabelled = hasMetricLabel
    ? renderLabel(container, options, new Rectangle(x, y + 0.6 * h, w, 0.4 * h), undefined, { vertical: 'top' })
    : renderLabel(container, options, new Rectangle(x, y, w, h));
  if (!hasMetricLabel) return;
  const box = new Rectangle(x, y, w, isLabelled ? 0.55 * h : h);
  renderMetricLabel(container, options, box, undefined, { vertical: isLabelled ? 'bottom' : 'middle' }, true);
}

/**
 * Draws the track behind the indicator: one band over the whole extent, or one band per threshold
 * if `thresholdDisplay` is "all".
 */
function renderPlotArea(container: Container, options: StatusMeterOptions, ring: Ring, layout: RingLayout): void {
  const { plotArea = {}, thresholdDisplay, angleExtent = 360, indicatorSize = 1, min = 0, max = 100 } = options;
  if (plotArea.rendered === 'off') return;
  // Only an indicator size above 1 makes the plot area thinner. At 2, the plot area has half the
  // ring's thickness and the indicator all of it; at 0.5, the plot area is full and the indicator
  // has half.
  const radii = radiiOf(layout, Math.min(1, 1 / indicatorSize));
  const draw = (offset: number, extent: number, color: string, borderColor: string | null | undefined) => {
    const band = new Path(container.getCtx(), drawArc(ring, [offset, extent, ...radii]));
    band.setFill(new SolidFill(color));
    // A threshold without a border color of its own uses that of the plot area.
    setBorder(band, borderColor || plotArea.borderColor);
    applyCustomStyle(band, plotArea);
    container.addChild(band);
  };
  if (thresholdDisplay !== 'all') {
    draw(0, angleExtent, plotArea.color ?? '', undefined);
    return;
  }
  for (const [index, { threshold, from, to }] of getBands(options).entries()) {
    const offset = angleExtent * getFillPercentage(options, min, max, from);
    const extent = angleExtent * getFillPercentage(options, from, to, to);
    draw(offset, extent, getThresholdColor(options, threshold, index), threshold.borderColor);
  }
}

/** Draws a line across the ring, from its inner to its outer edge. */
function renderReferenceLine(
  container: Container,
  { value, color, lineWidth, lineStyle }: GaugeReferenceLine,
  options: StatusMeterOptions,
  { cx, cy, startAngle, isMirrored }: Ring,
  layout: RingLayout,
): void {
  const { min = 0, max = 100, angleExtent = 360 } = options;
  const angleFromStart = angleExtent * getFillPercentage(options, min, max, value);
  // Here 0 degrees is three o'clock and angles grow counterclockwise. From a start angle of 90, a
  // quarter turn leads to 0, the right side; mirrored, it leads to 180, the left side.
  const angle = ((isMirrored ? 180 - startAngle + angleFromStart : startAngle - angleFromStart) * Math.PI) / 180;
  const [inner, outer] = radiiOf(layout, 1);
  // The sine is subtracted because y grows downward on the screen.
  const pointAt = (radius: number) => [cx + radius * Math.cos(angle), cy - radius * Math.sin(angle)] as const;
  const line = new Line(container.getCtx(), ...pointAt(inner), ...pointAt(outer));
  const width = lineWidth ?? 2;
  const dashes = Stroke.getDefaultDashProps(lineStyle ?? undefined, width);
  line.setStroke(new Stroke(color || 'var(--ink, black)', 1, width, false, dashes));
  container.addChild(line);
}

/**
 * Adds the parts to the container from back to front: texts, plot area, indicator, then reference
 * lines, so that the lines stay visible on top of the filled part.
 */
export function renderRing(
  container: Container,
  options: StatusMeterOptions,
  bounds: Rectangle,
  isMirrored: boolean,
): DrawnRing {
  const { startAngle = 90, angleExtent = 360, innerRadius = 0.7, indicatorSize = 1, min = 0, max = 100 } = options;
  const layout = layOutRing(bounds, { startAngle, angleExtent, innerRadius, isMirrored });
  const ring: Ring = { cx: layout.cx, cy: layout.cy, startAngle, isMirrored };
  renderTexts(container, options, layout);
  renderPlotArea(container, options, ring, layout);
  // A missing value counts as the minimum.
  const filledAngle = angleExtent * getFillPercentage(options, min, max, options.value ?? min);
  const radii = radiiOf(layout, Math.min(1, indicatorSize));
  const indicator = new GaugeArcPath(container.getCtx(), ring, [0, filledAngle, ...radii]);
  indicator.setFill(new SolidFill(getColor(options)));
  setBorder(indicator, getBorderColor(options));
  applyCustomStyle(indicator, options);
  container.addChild(indicator);
  for (const line of options.referenceLines ?? []) renderReferenceLine(container, line, options, ring, layout);
  return { layout, indicator };
}

/**
 * Returns the value at a point in the coordinates of the ring. In the gap of a partial ring, returns the value of the
 * nearer end.
 */
export function getRingValueAt(
  options: StatusMeterOptions,
  { cx, cy }: Pick<RingLayout, 'cx' | 'cy'>,
  isMirrored: boolean,
  x: number,
  y: number,
): number {
  const { startAngle = 90, angleExtent = 360, min = 0, max = 100 } = options;
  const angle = (Math.atan2(cy - y, x - cx) * 180) / Math.PI;
  // Inverts the angle formula of `renderReferenceLine`; the two must change together. Adding 720
  // matters because `%` keeps the sign of a negative number. With a start angle of 90, a point at
  // 135 degrees gives -45 and thus 315, not a negative angle. A point at three o'clock gives 90,
  // which is 25 on a full ring from 0 to 100.
  const angleFromStart = ((isMirrored ? angle - 180 + startAngle : startAngle - angle) + 720) % 360;
  if (angleFromStart <= angleExtent) return min + (angleFromStart / angleExtent) * (max - min);
  // The gap is split in the middle. With an extent of 180, an angle of 200 is 20 past the end and
  // gives the maximum, while 300 is 120 past it, more than 90, and gives the minimum.
  return angleFromStart - angleExtent > (360 - angleExtent) / 2 ? min : max;
}
