/*
 * Draws a time axis as a bordered band with a container for labels and tick lines inside it. A
 * redraw clears the old children, finds the divisions of the visible range, draws the labels and
 * then the reference objects. The stretches that the reference objects cover decide which labels
 * are removed again and which ticks are left out, so the ticks come last. Times are converted to
 * pixels along the axis only when something is placed, which is also where a mirrored direction is
 * taken into account.
 */
import { ClipPath } from '../../plx/scene/clipPath.ts';
import { Container } from '../../plx/scene/container.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Path } from '../../plx/shapes/path.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { getScaleName, type TimeScale } from '../scales.ts';
import type { TimeAxisView } from '../timeOptions.ts';
import { getDivisions } from './divisions.ts';
import { placeLabel, type Stretch } from './labelPlaces.ts';
import { getPosition, isMirrored } from './positions.ts';
import { renderReferenceObjects } from './referenceObjects.ts';
import type { TimeAxis } from './timeAxis.ts';
import { BORDER_WIDTH, DEFAULT_INTERVAL_PADDING } from './timeAxisStyles.ts';

interface Range {
  readonly from: number;
  readonly to: number;
}

/** Redraws the band, with the visible labels and ticks. */
export function renderTimeAxis(axis: TimeAxis, view: TimeAxisView): void {
  // Takes index 0 each time, because removing a child moves the next one there. Counting up would
  // skip every other child.
  for (let old = axis.getChildAt(0); old; old = axis.getChildAt(0)) {
    old.removeFromParent();
    old.destroy();
  }
  // Comes after the clearing, so an axis whose options have become invalid ends up empty instead
  // of keeping its old drawing.
  if (!axis.hasValidOptions()) return;
  const content = new Container(axis.getCtx());
  const band = createBand(axis);
  axis.addChild(band);
  band.addChild(content);

  const range = { from: view._viewStartTime ?? axis.getStartTime(), to: view._viewEndTime ?? axis.getEndTime() };
  const { ticks, ...divisions } = getDivisions(axis, range, axis.getContentLength());
  const labels = renderLabels(axis, content, { ...divisions, range });
  const { _referenceObjects: references } = view;
  // Vertical axes draw no reference objects. Their list stays empty, so they keep all labels and
  // ticks.
  const covered = references && !axis.isVertical() ? renderReferenceObjects(axis, content, references) : [];
  for (const label of labels) {
    const { x, w } = label.getDimensions();
    // Labels that only touch a covered stretch stay. With a stretch from 100 to 140, a label 40
    // wide at 60 ends at 100 and is kept, but at 61 it is removed.
    if (covered.some(([from, to]) => x < to && x + w > from)) content.removeChild(label);
  }
  renderTicks(axis, content, { times: ticks, range, covered });
}

function createBand(axis: TimeAxis): Path {
  const context = axis.getCtx();
  const [length, size] = [axis.getAxisLength(), axis.getSize()];
  const start = -axis.getBorderWidth(axis.isVertical() ? 'top' : 'left');
  // Centers the borders in their pixels. Otherwise half of each border would be clipped.
  const inset = BORDER_WIDTH / 2;
  // Only the direction across the axis is inset: with a size of 30, the band reaches from 0.5 to
  // 29.5.
  const [x, y, w, h] = axis.isVertical()
    ? [inset, start, size - BORDER_WIDTH, length]
    : [start, inset, length, size - BORDER_WIDTH];
  const band = new Path(context, ['M', x, y, 'L', x + w, y, x + w, y + h, x, y + h, 'Z'], 'axis');
  const style = axis.getBandStyle();
  const background = style.getStyle(CSSStyle.BACKGROUND_COLOR);
  if (background) band.setSolidFill(background);
  band.setSolidStroke(style.getStyle(CSSStyle.BORDER_COLOR) ?? 'none', 1, style.getBorderWidth());
  band.setPixelHinting(true);
  band.setClassName(axis.getOptions()._resources?.axisClass);
  const dashes = axis.calcStrokeDashArray();
  // A single value means that all sides are visible.
  if (dashes.includes(',')) band.getElem().setAttribute('stroke-dasharray', dashes);
  const clip = new ClipPath();
  const content = axis.getContentLength();
  if (axis.isVertical()) clip.addRect(0, 0, size, content);
  else clip.addRect(0, 0, content, size);
  band.setClipPath(clip);
  return band;
}

interface LabelsToDraw {
  readonly scale: TimeScale;
  /**
   * Pairs of start and end times, not pixels. `renderLabels` converts them with `toStretch`.
   */
  readonly labelled: readonly Stretch[];
  readonly range: Range;
}

/** Draws a label for each interval that has room for it. */
function renderLabels(
  axis: TimeAxis,
  content: Container,
  { scale, labelled, range }: LabelsToDraw,
): readonly OutputText[] {
  const { _scaleLabelPosition, _labelAlignment, _resources } = axis.getOptions();
  const position = _scaleLabelPosition?.[getScaleName(scale)] ?? 'start';
  const isVertical = axis.isVertical();
  const style = axis.getLabelStyle();
  const view = toStretch(axis, range.from, range.to);
  const isAtTop = !isVertical && _labelAlignment?.horizontal === 'top';
  const center = (isVertical ? axis.getBorderWidth('left') : axis.getBorderWidth('top')) + axis.getContentSize() / 2;
  const labels: OutputText[] = [];
  const dates = labelled.map(([start]) => new Date(start));
  // The texts are matched to their intervals by index, so `dates` must keep the order of
  // `labelled`. Intervals with an empty text get no label.
  for (const [index, text] of axis.getDateLabelTexts(dates, scale).entries()) {
    const [start = 0, end = 0] = labelled[index] ?? [];
    if (!text) continue;
    const label = new OutputText(axis.getCtx(), text);
    label.setCSSStyle(style);
    const { w, h } = label.getDimensions();
    const interval = toStretch(axis, start, end);
    const size = isVertical ? h : w;
    const offset = placeInDirection(axis, { interval, size, position }, view);
    // There is no offset if the label lacks room or its interval is out of view.
    if (offset === undefined) continue;
    // The offset runs along the axis, so it is y on a vertical axis and x on a horizontal one. The
    // other coordinate centers the label, unless it is aligned to the top.
    if (isVertical) label.setX(center - w / 2).setY(offset);
    else label.setX(offset).setY(isAtTop ? DEFAULT_INTERVAL_PADDING : center);
    if (!isVertical && !isAtTop) label.alignMiddle();
    label.setClassName(_resources?.axisLabelClass);
    label.setMouseEnabled(false);
    content.addChild(label);
    labels.push(label);
  }
  return labels;
}

/** Converts a time span to positions on the content, from the left or top. */
function toStretch(axis: TimeAxis, from: number, to: number): Stretch {
  // Limits both ends to the content, so that an interval from -50 to 120 counts as 0 to 120. The
  // ends are then put in order, because on a mirrored axis the later time has the smaller
  // position.
  const ends = [from, to].map((time) => Math.max(0, Math.min(axis.getContentLength(), getPosition(axis, time))));
  return [Math.min(...ends), Math.max(...ends)];
}

/**
 * On a mirrored axis, an interval starts at its right end. Negating the positions lets
 * `placeLabel` work as usual, and the result is negated back. For an interval from 100 to 200 and
 * a label of 40 at the start, the mirrored interval is -200 to -100, the offset -196, and the
 * label lands at 196 - 40 = 156, which leaves 4 pixels on its right.
 */
function placeInDirection(axis: TimeAxis, label: Parameters<typeof placeLabel>[0], view: Stretch): number | undefined {
  if (!isMirrored(axis)) return placeLabel(label, view, DEFAULT_INTERVAL_PADDING);
  const mirror = ([from, to]: Stretch): Stretch => [-to, -from];
  const mirrored = { ...label, interval: mirror(label.interval) };
  const mirroredOffset = placeLabel(mirrored, mirror(view), DEFAULT_INTERVAL_PADDING);
  return mirroredOffset === undefined ? undefined : -mirroredOffset - label.size;
}

/**
 * Draws the ticks. Those where intervals of the secondary axis start get the style of that axis, but only if this axis
 * has a tick at every such start.
 */
function renderTicks(
  axis: TimeAxis,
  content: Container,
  {
    times,
    range,
    covered,
  }: { readonly times: readonly number[]; readonly range: Range; readonly covered: readonly Stretch[] },
): void {
  const { _secondaryAxis: secondary } = axis.getOptions();
  const heavyTicks = new Set<number>();
  const secondaryScale = secondary?.getScale();
  if (secondary && secondaryScale && axis.getCtx().getThemeBehavior() !== 'mirel') {
    const secondaryStarts = secondary
      .getViewportDates(secondaryScale, range.from, range.to)
      .map((date) => date.getTime());
    // Starts at or beyond the ends of the range are not compared, so a missing tick there does not
    // prevent heavy ticks. A month that starts in the middle of a week does prevent them on an
    // axis of weeks.
    const visibleStarts = secondaryStarts.filter((time) => time > range.from && time < range.to);
    const ownTicks = new Set(times);
    if (visibleStarts.every((time) => ownTicks.has(time))) for (const time of secondaryStarts) heavyTicks.add(time);
  }
  const isUncovered = (time: number) => {
    const position = getPosition(axis, time);
    // Unlike for labels, the edges count as covered, so a tick exactly at the edge of a reference
    // object is left out.
    return !covered.some(([from, to]) => position >= from && position <= to);
  };
  const visibleTicks = times.filter(isUncovered);
  drawTicks(
    axis,
    content,
    axis,
    visibleTicks.filter((time) => !heavyTicks.has(time)),
  );
  // Heavy ticks were excluded from the first call, so no time is drawn twice. Their positions
  // still come from this axis, and only colour and class come from the secondary one.
  if (secondary) drawTicks(axis, content, secondary, [...heavyTicks].filter(isUncovered));
}

function drawTicks(axis: TimeAxis, content: Container, styledLike: TimeAxis, times: readonly number[]): void {
  if (times.length === 0) return;
  const isVertical = axis.isVertical();
  const from = axis.getBorderWidth(isVertical ? 'left' : 'top');
  const to = from + axis.getContentSize();
  // Sorted because the first entry has to be the one nearest to the left or top edge, and on a
  // mirrored axis the earliest time is at the other end. A tick at 0 then moves to 0.5.
  const positions = times.map((time) => getPosition(axis, time)).sort((one, other) => one - other);
  // At the edge of the content, half of the line would be clipped.
  positions[0] = Math.round(positions[0] ?? 0) + 0.5;
  const commands = positions.flatMap((at) =>
    isVertical ? ['M', from, at, 'L', to, at] : ['M', at, from, 'L', at, to],
  );
  const ticks = new Path(axis.getCtx(), commands);
  const { separatorColor, _resources } = styledLike.getOptions();
  if (separatorColor) ticks.setStroke(new Stroke(separatorColor));
  ticks.setPixelHinting(true);
  ticks.setClassName(_resources?.axisSeparatorClass);
  ticks.setMouseEnabled(false);
  content.addChild(ticks);
}
