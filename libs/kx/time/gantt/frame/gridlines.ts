import type { PathCommands } from '../../../plx/geom/pathCommands.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { getDivisions } from '../../axis/divisions.ts';
import type { TimeAxis } from '../../axis/timeAxis.ts';
import type { Gantt } from '../gantt.ts';
import type { GanttViewport } from '../layout/dataLayoutManager.ts';
import { getStyleClass, type StyleKey } from '../styleClasses.ts';

type Times = readonly number[];

/** Number of intervals of the major axis that are checked for a common grid. */
const SAMPLE_SIZE = 12;

/**
 * Whether intervals of the major axis start at ticks of the minor one. Months, for example, don't start with a week.
 * Checks the whole range, or lines would change while the user pans.
 */
function haveCommonGrid({ major, minor }: { readonly major: TimeAxis; readonly minor: TimeAxis }): boolean {
  const [start, end] = [minor.getStartTime(), minor.getEndTime()];
  return Array.from({ length: SAMPLE_SIZE }, (_, index) => {
    const time = major.adjustDate(start + ((index + 1) * (end - start)) / SAMPLE_SIZE);
    return time.getTime() <= start || minor.adjustDate(time).getTime() === time.getTime();
  }).every(Boolean);
}

/** Returns the times of the axis's ticks inside the viewport. */
function getTickTimes(gantt: Gantt, axis: TimeAxis, { viewStartTime: from, viewEndTime: to }: GanttViewport): Times {
  const { ticks } = getDivisions(axis, { from, to }, gantt.getContentLength());
  return ticks.filter((time) => time > from && time < to);
}

/**
 * Returns the times of the lines for each axis. The "mirel" theme only draws lines for the major axis. Other themes
 * draw lines for both axes only if the axes have a common grid.
 */
function getLines(gantt: Gantt, viewport: GanttViewport): { readonly major: Times; readonly minor: Times } {
  const [majorAxis, minorAxis] = [gantt.getMajorAxis(), gantt.getMinorAxis()];
  const minor = getTickTimes(gantt, minorAxis, viewport);
  if (!majorAxis) return { major: [], minor };
  const major = getTickTimes(gantt, majorAxis, viewport);
  if (gantt.getCtx().getThemeBehavior() === 'mirel') return { major, minor: [] };
  if (!haveCommonGrid({ major: majorAxis, minor: minorAxis })) return { major: [], minor };
  const majorTimes = new Set(major);
  return { major, minor: minor.filter((time) => !majorTimes.has(time)) };
}

/** Draws the visible lines where the intervals of the axes start. */
export function renderGridlines(gantt: Gantt, container: Container, viewport: GanttViewport): void {
  const isVisible = gantt.getOptions().gridlines?.vertical === 'visible';
  const { major, minor } = isVisible ? getLines(gantt, viewport) : { major: [], minor: [] };
  drawLines(gantt, container, 0, minor, 'minorvgridline');
  drawLines(gantt, container, 1, major, 'majorvgridline');
}

/** All lines of a kind are a single path, which is created once. */
function drawLines(gantt: Gantt, container: Container, index: number, times: Times, style: StyleKey): void {
  const top = gantt.getDatabodyStart();
  const bottom = top + gantt.getDatabodyHeight();
  const commands: PathCommands = times.flatMap((time) => {
    const x = Math.round(gantt.getX(time)) + 0.5;
    return ['M', x, top, 'L', x, bottom];
  });
  const existingPath = container.getChildAt(index);
  const path = existingPath instanceof Path ? existingPath : new Path(gantt.getCtx());
  if (!existingPath) {
    path.setClassName(getStyleClass(style));
    path.setMouseEnabled(false);
    container.addChild(path);
  }
  path.setVisible(times.length > 0);
  if (times.length > 0) path.setCommandsArray(commands);
}
