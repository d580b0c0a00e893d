import type { TaskDefaults } from '../ganttOptions.ts';
import {
  BASELINE_MARGIN_TOP,
  MILESTONE_BASELINE_Y_OFFSET,
  TASK_ATTRIBUTE_HEIGHT,
  TASK_DOWNTIME_HEIGHT,
} from '../ganttStyles.ts';
import type { TaskLayoutObject } from '../layout/layoutObjects.ts';
import { isMilestone, isMilestoneBaseline } from '../layout/taskHeights.ts';
import type { Box, Outline } from './taskOutlines.ts';

export type PartName = 'backdrop' | 'main' | 'progress' | 'baseline' | 'overtime' | 'downtime' | 'attribute';

/** One of the shapes of a task, relative to the start of its bar. */
export interface TaskPart extends Box {
  readonly name: PartName;
  readonly outline: Outline;
  readonly radius: string;
  /** True if the part is clipped to the bar. */
  readonly isClipped?: boolean;
}

export interface PartRules {
  /** Returns the distance in pixels from one time to a later one. */
  readonly getLength: (from: number, to: number) => number;
  readonly taskDefaults: TaskDefaults;
  /** Radius of bars for which the options set none. */
  readonly defaultRadius: string;
  /** Whether tasks that sum up others are drawn as brackets. */
  readonly hasBrackets: boolean;
  readonly isRTL: boolean;
}

/** Minimum width in pixels. Keeps short tasks visible even if the axis shows a whole year. */
const MIN_WIDTH = 2;
const OVERLAY_RIM = 1;

/** Returns a radius that only rounds the start, or only the end. */
function roundEnds(radius: string, isRoundAtStart: boolean, isRoundAtEnd: boolean, isRTL: boolean): string {
  if (isRoundAtStart && isRoundAtEnd) return radius;
  const [round = '0'] = radius.trim().split(/\s+/);
  const [left, right] = isRTL ? [isRoundAtEnd, isRoundAtStart] : [isRoundAtStart, isRoundAtEnd];
  const [atLeft, atRight] = [left ? round : '0', right ? round : '0'];
  return `${atLeft} ${atRight} ${atRight} ${atLeft}`;
}

function getBaseline(
  task: TaskLayoutObject,
  { getLength, taskDefaults, defaultRadius }: PartRules,
): TaskPart | undefined {
  const { data, height, baselineHeight: h, baselineStartTime: from, baselineEndTime: to } = task;
  if (from === undefined || to === undefined) return undefined;
  const isDiamond = isMilestoneBaseline(data, task, taskDefaults);
  const y = isDiamond ? Math.max(height, h) + MILESTONE_BASELINE_Y_OFFSET - h : height + BASELINE_MARGIN_TOP;
  const w = isDiamond ? 0 : Math.max(MIN_WIDTH, getLength(from, to));
  const radius = data.baseline?.borderRadius ?? taskDefaults.baseline?.borderRadius ?? defaultRadius;
  return {
    name: 'baseline',
    x: getLength(task.barStartTime, from),
    y,
    w,
    h,
    outline: isDiamond ? 'diamond' : 'bar',
    radius,
  };
}

function getMain(
  task: TaskLayoutObject,
  { getLength, taskDefaults, defaultRadius, hasBrackets, isRTL }: PartRules,
): TaskPart | undefined {
  const { data, height: h, startTime, endTime, aggregation = 'stackSolo' } = task;
  if (startTime === undefined || endTime === undefined) return undefined;
  const isDiamond = isMilestone(data, task, taskDefaults);
  const isBracket = hasBrackets && (data.type ?? taskDefaults.type) === 'summary';
  const radius = data.borderRadius ?? taskDefaults.borderRadius ?? defaultRadius;
  const isRoundAtStart = aggregation === 'stackSolo' || aggregation === 'stackStart';
  const isRoundAtEnd = aggregation === 'stackSolo' || aggregation === 'stackEnd';
  return {
    name: 'main',
    x: 0,
    y: 0,
    w: isDiamond ? 0 : Math.max(MIN_WIDTH, getLength(startTime, endTime)),
    h,
    outline: isDiamond ? 'diamond' : isBracket ? 'bracket' : 'bar',
    radius: roundEnds(radius, isRoundAtStart, isRoundAtEnd, isRTL),
  };
}

/** Whether the task has an attribute: a strip along its top with which applications mark tasks. */
export const hasAttribute = ({ data }: TaskLayoutObject, taskDefaults: TaskDefaults = {}): boolean =>
  !!data.attribute && (data.attribute.rendered ?? taskDefaults.attribute?.rendered) === 'on';

/** Whether a part inside the bar has to be clipped, because the bar is hollow or its corners differ. */
const needsClipping = ({ outline, radius }: TaskPart) => outline === 'bracket' || /[\s%/]/.test(radius.trim());

/** Returns the parts inside the bar. They have the same radius as the bar at its corners. */
function getInnerParts(
  task: TaskLayoutObject,
  main: TaskPart,
  { getLength, taskDefaults, isRTL }: PartRules,
): readonly TaskPart[] {
  const { data, height, progressHeight, overtimeStartTime, overtimeEndTime, downtimeStartTime, downtimeEndTime } = task;
  const createPart = (name: PartName, box: Box, radius?: string): TaskPart => {
    const [isAtStart, isAtEnd] = [box.x <= 0, box.x + box.w >= main.w];
    const part = { name, ...box, outline: 'bar' } as const;
    // A progress bar can be higher than its task.
    if (needsClipping(main) && box.h <= main.h) return { ...part, radius: radius ?? '0', isClipped: true };
    return { ...part, radius: radius ?? roundEnds(main.radius, isAtStart, isAtEnd, isRTL) };
  };
  const parts: TaskPart[] = [];
  const progress = data.progress?.value;
  if (typeof progress === 'number') {
    const w = Math.min(1, Math.max(0, progress)) * main.w;
    const progressRadius = data.progress?.borderRadius ?? taskDefaults.progress?.borderRadius;
    const hasOwnRadius =
      progressHeight !== height || (progressRadius !== undefined && Number.parseFloat(progressRadius) > 0);
    parts.push(
      createPart(
        'progress',
        { x: 0, y: (height - progressHeight) / 2, w, h: progressHeight },
        hasOwnRadius ? (progressRadius ?? '0') : undefined,
      ),
    );
  }
  const addSpan = (name: PartName, from: number | undefined, to: number | undefined, y: number, h: number) => {
    if (from === undefined || to === undefined || from >= to) return;
    parts.push(createPart(name, { x: getLength(task.barStartTime, from), y, w: getLength(from, to), h }));
  };
  addSpan('overtime', overtimeStartTime, overtimeEndTime, 0, height);
  addSpan('downtime', downtimeStartTime, downtimeEndTime, height - TASK_DOWNTIME_HEIGHT, TASK_DOWNTIME_HEIGHT);
  if (hasAttribute(task, taskDefaults)) {
    parts.push(createPart('attribute', { x: 0, y: 0, w: main.w, h: TASK_ATTRIBUTE_HEIGHT }));
  }
  return parts;
}

/**
 * With progress, the bar is translucent, so that the completed part stands out. The backdrop hides everything behind
 * it. If the bar covers another one, the backdrop adds a rim that separates the two.
 */
function getBackdrop({ data, isOverlay }: TaskLayoutObject, main: TaskPart): TaskPart | undefined {
  if (typeof data.progress?.value !== 'number' && !isOverlay) return undefined;
  const rim = isOverlay ? OVERLAY_RIM : 0;
  const { x, y, w, h } = main;
  return { ...main, name: 'backdrop', x: x - rim, y: y - rim, w: w + 2 * rim, h: h + 2 * rim };
}

/**
 * Returns the parts in the order in which they are painted. `x` runs along the time axis, from the start of the bar.
 */
export function getTaskParts(task: TaskLayoutObject, rules: PartRules): readonly TaskPart[] {
  const [baseline, main] = [getBaseline(task, rules), getMain(task, rules)];
  if (!main || main.outline === 'diamond') return [baseline, main].filter((part) => part !== undefined);
  return [baseline, getBackdrop(task, main), main, ...getInnerParts(task, main, rules)].filter(
    (part) => part !== undefined,
  );
}
