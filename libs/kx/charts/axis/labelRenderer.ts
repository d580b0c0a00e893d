import { Matrix } from '../../plx/geom/matrix.ts';
import { PathUtils } from '../../plx/geom/pathUtils.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { Path } from '../../plx/shapes/path.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { TextNode } from '../../plx/text/textNode.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import type { Axis } from './axis.ts';
import { AxisDefaults } from './axisDefaults.ts';
import type { AxisInfo } from './axisInfo.ts';
import { AxisObjPeer } from './axisObjPeer.ts';
import { createText } from './axisTexts.ts';
import { getLabelGap } from './spacing.ts';
import { getLevelDepth, measureIn, type TickLabel } from './tickLabels.ts';

/** Horizontal padding of labels on the radius, as a share of their height. */
const BACKGROUND_PADDING = 0.15;
const BACKGROUND_RADIUS = 2;

/** Adds the text, truncated to its space, and registers it as a part of the axis. Undefined if nothing of it fits. */
function addLabel(axis: Axis, label: TickLabel, index: number, width = label.maxLength): TextNode | undefined {
  const context = axis.getCtx();
  const measure = measureIn(context);
  const fitsOnLine = (part: string) => measure.getWidth(part, label.style) <= width;
  // Wraps only if each word fits on a line, because a truncated word must not be followed by more lines.
  const canWrap = !fitsOnLine(label.text) && label.text.split(/\s+/).every(fitsOnLine);
  const text = createText(context, label.text, label.style, canWrap ? label.maxLines : 1);
  if (!TextUtils.fitText(text, width, Number.POSITIVE_INFINITY, axis)) return undefined;
  const { group } = label;
  const peer = new AxisObjPeer(axis, text, group, {
    type: 'tickLabel',
    id: text.getTextString(),
    index: group?.start ?? index,
    ...(group ? { level: group.level } : {}),
  });
  axis.getEventManager()?.associate(text, peer);
  return text;
}

const gapOf = (axis: Axis, name: string) => AxisDefaults.getGapSize(axis.getCtx(), axis.getOptions(), name);
const isInside = (axis: Axis) => axis.getOptions().tickLabel?.position === 'inside';

/** Renders the labels level by level, away from the plot area. */
export function renderFlatLabels(axis: Axis, info: AxisInfo, bounds: Rectangle, levelGap: number): void {
  const isTop = info.Position === 'top';
  if (isInside(axis)) {
    renderFlatLabelsInside(axis, info, bounds);
    return;
  }
  const measure = measureIn(axis.getCtx());
  const rotation = axis.getOptions().isRTL ? Math.PI / 2 : (3 * Math.PI) / 2;
  let y = isTop ? bounds.y + bounds.h : bounds.y;
  for (const level of info.getLabelLevels()) {
    const depth = getLevelDepth(level, true, measure);
    level.labels.forEach((label, index) => {
      const text = addLabel(axis, label, index);
      if (!text) return;
      if (level.isRotated) {
        // Aligns the text by the end that is next to the plot area.
        if (isTop === (axis.getOptions().isRTL === true)) text.alignRight();
        else text.alignLeft();
        text.alignMiddle();
        text.setY(0);
        text.setMatrix(new Matrix().rotate(rotation).translate(label.coord, y));
        return;
      }
      text.alignCenter();
      if (isTop) text.alignBottom();
      else text.alignTop();
      text.setX(label.coord).setY(y);
    });
    y += (isTop ? -1 : 1) * (depth + levelGap);
  }
}

/** Renders the labels in the plot area, each next to its gridline. */
function renderFlatLabelsInside(axis: Axis, info: AxisInfo, bounds: Rectangle): void {
  const isTop = info.Position === 'top';
  const { isRTL } = axis.getOptions();
  const gap = gapOf(axis, 'insideLabelGapWidth');
  info.getLabelLevels()[0]?.labels.forEach((label, index) => {
    const text = addLabel(axis, label, index);
    if (!text) return;
    if (isRTL) text.alignRight();
    else text.alignLeft();
    if (isTop) text.alignTop();
    else text.alignBottom();
    text.setX(label.coord + (isRTL ? -gap : gap)).setY(isTop ? bounds.y + bounds.h : bounds.y);
  });
}

/** Renders the labels column by column, away from the plot area. */
export function renderUprightLabels(axis: Axis, info: AxisInfo, bounds: Rectangle, levelGap: number): void {
  const measure = measureIn(axis.getCtx());
  const isRight = info.Position === 'right';
  const isNumeric = info.getMajorIncrement() !== undefined;
  const isInsidePlotArea = isInside(axis);
  let edge = isRight ? bounds.x : bounds.x + bounds.w;
  for (const level of info.getLabelLevels()) {
    const depth = getLevelDepth(level, false, measure);
    // Numbers are aligned by their last digits, on both sides of the chart.
    const isAlignedRight = isNumeric || !isRight;
    const x = isInsidePlotArea === isRight ? edge : edge + depth;
    level.labels.forEach((label, index) => {
      const text = addLabel(axis, label, index);
      if (!text) return;
      if (isAlignedRight) text.alignRight();
      else text.alignLeft();
      if (isInsidePlotArea) text.alignBottom();
      else text.alignMiddle();
      const isAtEdge = !isInsidePlotArea && (isRight ? !isNumeric : true);
      text.setX(isAtEdge ? edge : x).setY(label.coord - (isInsidePlotArea ? gapOf(axis, 'insideLabelGapHeight') : 0));
    });
    edge += (isRight ? 1 : -1) * (depth + levelGap);
  }
}

/**
 * Renders the labels from the center of a polar chart upward. Each has a background, because the grid is behind them.
 */
export function renderRadiusLabels(axis: Axis, info: AxisInfo, bounds: Rectangle): void {
  const { isRTL, polarGridShape } = axis.getOptions();
  const center = bounds.getCenter();
  const gap = gapOf(axis, 'radialLabelGap');
  const [level] = info.getLabelLevels();
  const widest = level ? getLevelDepth(level, false, measureIn(axis.getCtx())) : 0;
  level?.labels.forEach((label, index) => {
    const text = addLabel(axis, label, index, bounds.w / 2);
    if (!text) return;
    text.alignRight();
    text.alignMiddle();
    text.setX(isRTL ? center.x + gap + widest : center.x - gap).setY(center.y - label.coord);
    const { x, y, w, h } = text.getDimensions();
    const padding = BACKGROUND_PADDING * h;
    const outline = PathUtils.roundedRectangle(x - padding, y, w + 2 * padding, h, ...corners);
    const background = new Path(axis.getCtx(), outline);
    const color = label.style?.getStyle(CSSStyle.BACKGROUND_COLOR);
    const isBeyond = polarGridShape === 'circle' && label.coord > info.getEndCoord();
    background.setSolidFill(color ?? 'var(--surface, #fff)', color ? 1 : 0.8);
    if (!color) background.setClassName(`kx-chart-polar-axis-tick-label-${isBeyond ? 'outside' : 'inside'}`);
    axis.addChildAt(background, axis.getChildIndex(text));
  });
}

const corners = [BACKGROUND_RADIUS, BACKGROUND_RADIUS, BACKGROUND_RADIUS, BACKGROUND_RADIUS] as const;

/** Renders the labels around a polar chart, clockwise from the top. Skips a label that would touch an earlier one. */
export function renderAngleLabels(axis: Axis, info: AxisInfo, bounds: Rectangle): void {
  const center = bounds.getCenter();
  const radius = (axis.getOptions()._radius ?? 0) + gapOf(axis, 'insideLabelGapWidth');
  const measure = measureIn(axis.getCtx());
  const occupied: Rectangle[] = [];
  info.getLabelLevels()[0]?.labels.forEach((label, index) => {
    const [x, y] = [radius * Math.sin(label.coord), -radius * Math.cos(label.coord)];
    // Labels above and below the chart can extend to both sides.
    const isMiddle = Math.abs(Math.sin(label.coord)) < 0.1;
    const isPole = Math.abs(Math.cos(label.coord)) > 0.9;
    const maxWidth = (isMiddle ? 2 : 1) * (bounds.w / 2 - Math.abs(x));
    const [w, h] = [Math.min(maxWidth, measure.getWidth(label.text, label.style)), measure.getLineHeight(label.style)];
    const left = isMiddle ? x - w / 2 : x > 0 ? x : x - w;
    const top = isPole ? (y < 0 ? y - h : y) : y - h / 2;
    const box = new Rectangle(left, top, w + getLabelGap(measure, true, label.style), h);
    if (occupied.some((other) => other.intersects(box))) return;
    const text = addLabel(axis, label, index, maxWidth);
    if (!text) return;
    occupied.push(box);
    if (isMiddle) text.alignCenter();
    else if (x > 0) text.alignLeft();
    else text.alignRight();
    if (!isPole) text.alignMiddle();
    else if (y < 0) text.alignBottom();
    else text.alignTop();
    // Half of the highest label on the radius extends beyond the circle, so the label above it moves up.
    const lift = isPole && y < 0 ? measureIn(axis.getCtx()).getLineHeight(label.style) / 2 : 0;
    text.setX(center.x + x).setY(center.y + y - lift);
  });
}
