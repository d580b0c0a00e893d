/*
 * Draws the vertical or horizontal lines behind the items of one series. Interval starts of both
 * axes and the first reference date become times, which are converted to path commands in the band
 * of the series. Each kind of line is one path in the grid container, found again by its child
 * index on the next render.
 */
import type { PathCommands } from '../../../plx/geom/pathCommands.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { getTypicalLength } from '../../../plx/time/timeSteps.ts';
import { getDivisions } from '../../axis/divisions.ts';
import type { TimeAxis } from '../../axis/timeAxis.ts';
import { isValidScaleName } from '../../scales.ts';
import { toRectangle } from '../layout/band.ts';
import type { TimelineSeries } from '../series/timelineSeries.ts';
import type { Timeline } from '../timeline.ts';

interface TimeRange {
  readonly from: number;
  readonly to: number;
}

/** Minimum distance in pixels. Closer lines would only turn the background gray. */
const LEAST_DISTANCE = 4;

function getIntervalStarts(axis: TimeAxis | undefined, { from, to }: TimeRange, length: number): readonly number[] {
  const scale = axis?.getScale();
  if (!axis || scale === undefined) return [];
  // A canvas of 1000 pixels has room for 250 lines. If the typical interval is a day, a range of
  // more than 250 days gets none. Scales that aren't known names skip this check, as they have no
  // typical length to look up.
  if (isValidScaleName(scale) && to - from > (length / LEAST_DISTANCE) * getTypicalLength({ unit: scale, count: 1 }))
    return [];
  return axis.getViewportDates(scale, from, to).map((date) => date.getTime());
}

interface Lines {
  readonly className: string;
  readonly commands: PathCommands;
  /** Overrides the color from the style sheet. */
  readonly color?: string | undefined;
}

/** All lines of a kind are a single path, which is created once. */
function drawLines(container: Container, index: number, { className, commands, color }: Lines): void {
  // New paths are appended, so the first render must go through the indexes in ascending order
  // without gaps, or later renders would find the wrong path.
  const existingNode = container.getChildAt(index);
  const path = existingNode instanceof Path ? existingNode : new Path(container.getCtx());
  if (!existingNode) {
    path.setClassName(className);
    path.setMouseEnabled(false);
    container.addChild(path);
  }
  path.setStyle(color ? { stroke: color } : undefined);
  // A path without commands is hidden instead of removed, which keeps the indexes of the others
  // stable.
  path.setVisible(commands.length > 0);
  if (commands.length > 0) path.setCommandsArray(commands);
}

/**
 * Draws lines where the intervals of the axes start, and at the first of the reference dates. If the axis is vertical,
 * the intervals of the minor one are too short for lines.
 */
export function renderSeriesGrid(timeline: Timeline, series: TimelineSeries, times: TimeRange): void {
  const band = series.getBand();
  const toCommands = (lines: readonly number[]): PathCommands =>
    lines.flatMap((time) => {
      const box = { along: timeline.getOffsetOf(time), length: 0, near: 0, depth: band.size };
      const { x, y, w, h } = toRectangle(band, box);
      // The half pixel puts a thin line on a single row or column of pixels instead of blurring it
      // over two: 10.3 becomes 10.5. Only the coordinate along the time axis is rounded.
      const [left, top] = band.isVertical ? [x, Math.round(y) + 0.5] : [Math.round(x) + 0.5, y];
      return ['M', left, top, 'L', left + w, top + h];
    });
  // Both comparisons are strict, so no line coincides with the start or end of the timeline. The
  // reference line isn't filtered this way.
  const isInside = (time: number) => time > timeline.getStartTime() && time < timeline.getEndTime();
  const length = timeline.getCanvasLength();
  const majorStarts = getIntervalStarts(timeline.getMajorAxis(), times, length).filter(isInside);
  const axis = timeline.getTimeAxis();
  const minorStarts = band.isVertical ? [] : getIntervalStarts(axis, times, length);
  const minorStartSet = new Set(minorStarts);
  // A major line is kept only where a minor interval starts too, so that the two grids agree. If
  // there are no minor starts, because the axis is vertical or they would be too dense, all major
  // starts count.
  const majorLineTimes = new Set(
    minorStarts.length === 0 ? majorStarts : majorStarts.filter((time) => minorStartSet.has(time)),
  );
  const [reference] = timeline.getReferenceDates();
  const color = timeline.getOptions().styleDefaults?.majorAxis?.separatorColor;
  const { ticks } = band.isVertical ? { ticks: [] } : getDivisions(axis, times, timeline.getContentLength());
  // A time that has a major line gets no minor line, or two lines would lie on top of each other.
  const minorLines = toCommands(ticks.filter((time) => isInside(time) && !majorLineTimes.has(time)));
  drawLines(series.grid, 0, { className: 'kx-timeline-minor-line', commands: minorLines, color });
  drawLines(series.grid, 1, { className: 'kx-timeline-major-line', commands: toCommands([...majorLineTimes]), color });
  const referenceLine = toCommands(reference === undefined ? [] : [reference]);
  drawLines(series.grid, 2, { className: 'kx-timeline-reference-line', commands: referenceLine });
}
