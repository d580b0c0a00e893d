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

/** One of the shapes that a task consists of, from where its bar begins. */
export interface TaskPart extends Box {
  readonly name: PartName;
  readonly outline: Outline;
  readonly radius: string;
  /** Only that of it is seen which lies in the bar. */
  readonly isCut?: boolean;
}

export interface PartRules {
  /** In pixels, from one time to a later one. */
  readonly getLength: (from: number, to: number) => number;
  readonly taskDefaults: TaskDefaults;
  /** Where nobody has said how round bars are. */
  readonly usualRadius: string;
  /** Whether what a task sums up hangs from a bracket. */
  readonly hasBrackets: boolean;
  readonly isRTL: boolean;
}

/** Even what is over in a moment has to be seen in a year. */
const LEAST_WIDTH = 2;
const OVERLAY_RIM = 1;

/** Round only at the beginning, or only at the end. */
function roundEnds(radius: string, isRoundAtStart: boolean, isRoundAtEnd: boolean, isRTL: boolean): string {
  if (isRoundAtStart && isRoundAtEnd) return radius;
  const [round = '0'] = radius.trim().split(/\s+/);
  const [left, right] = isRTL ? [isRoundAtEnd, isRoundAtStart] : [isRoundAtStart, isRoundAtEnd];
  const [atLeft, atRight] = [left ? round : '0', right ? round : '0'];
  return `${atLeft} ${atRight} ${atRight} ${atLeft}`;
}

function getBaseline(
  task: TaskLayoutObject,
  { getLength, taskDefaults, usualRadius }: PartRules,
): TaskPart | undefined {
  const { data, height, baselineHeight: h, baselineStartTime: from, baselineEndTime: to } = task;
  if (from === undefined || to === undefined) return undefined;
  const isDiamond = isMilestoneBaseline(data, task, taskDefaults);
  const y = isDiamond ? Math.max(height, h) + MILESTONE_BASELINE_Y_OFFSET - h : height + BASELINE_MARGIN_TOP;
  const w = isDiamond ? 0 : Math.max(LEAST_WIDTH, getLength(from, to));
  const radius = data.baseline?.borderRadius ?? taskDefaults.baseline?.borderRadius ?? usualRadius;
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
  { getLength, taskDefaults, usualRadius, hasBrackets, isRTL }: PartRules,
): TaskPart | undefined {
  const { data, height: h, startTime, endTime, aggregation = 'stackSolo' } = task;
  if (startTime === undefined || endTime === undefined) return undefined;
  const isDiamond = isMilestone(data, task, taskDefaults);
  const isBracket = hasBrackets && (data.type ?? taskDefaults.type) === 'summary';
  const own = data.borderRadius ?? taskDefaults.borderRadius ?? usualRadius;
  const isRoundAtStart = aggregation === 'stackSolo' || aggregation === 'stackStart';
  const isRoundAtEnd = aggregation === 'stackSolo' || aggregation === 'stackEnd';
  return {
    name: 'main',
    x: 0,
    y: 0,
    w: isDiamond ? 0 : Math.max(LEAST_WIDTH, getLength(startTime, endTime)),
    h,
    outline: isDiamond ? 'diamond' : isBracket ? 'bracket' : 'bar',
    radius: roundEnds(own, isRoundAtStart, isRoundAtEnd, isRTL),
  };
}

/** Whether the task has the strip along its top by which an application marks it. */
export const hasAttribute = ({ data }: TaskLayoutObject, taskDefaults: TaskDefaults = {}): boolean =>
  !!data.attribute && (data.attribute.rendered ?? taskDefaults.attribute?.rendered) === 'on';

/** Whether corners alone can't keep in the bar what lies there: it is hollow, or its corners differ. */
const needsCut = ({ outline, radius }: TaskPart) => outline === 'bracket' || /[\s%/]/.test(radius.trim());

/** What lies in the bar. It is as round as that where it reaches its corners. */
function getInner(
  task: TaskLayoutObject,
  main: TaskPart,
  { getLength, taskDefaults, isRTL }: PartRules,
): readonly TaskPart[] {
  const { data, height, progressHeight, overtimeStartTime, overtimeEndTime, downtimeStartTime, downtimeEndTime } = task;
  const add = (name: PartName, box: Box, radius?: string): TaskPart => {
    const [isAtStart, isAtEnd] = [box.x <= 0, box.x + box.w >= main.w];
    const part = { name, ...box, outline: 'bar' } as const;
    // A bar of progress can be higher than that of the task.
    if (needsCut(main) && box.h <= main.h) return { ...part, radius: radius ?? '0', isCut: true };
    return { ...part, radius: radius ?? roundEnds(main.radius, isAtStart, isAtEnd, isRTL) };
  };
  const parts: TaskPart[] = [];
  const progress = data.progress?.value;
  if (typeof progress === 'number') {
    const w = Math.min(1, Math.max(0, progress)) * main.w;
    const own = data.progress?.borderRadius ?? taskDefaults.progress?.borderRadius;
    const isOwn = progressHeight !== height || (own !== undefined && Number.parseFloat(own) > 0);
    parts.push(
      add(
        'progress',
        { x: 0, y: (height - progressHeight) / 2, w, h: progressHeight },
        isOwn ? (own ?? '0') : undefined,
      ),
    );
  }
  const addSpan = (name: PartName, from: number | undefined, to: number | undefined, y: number, h: number) => {
    if (from === undefined || to === undefined || from >= to) return;
    parts.push(add(name, { x: getLength(task.barStartTime, from), y, w: getLength(from, to), h }));
  };
  addSpan('overtime', overtimeStartTime, overtimeEndTime, 0, height);
  addSpan('downtime', downtimeStartTime, downtimeEndTime, height - TASK_DOWNTIME_HEIGHT, TASK_DOWNTIME_HEIGHT);
  if (hasAttribute(task, taskDefaults)) {
    parts.push(add('attribute', { x: 0, y: 0, w: main.w, h: TASK_ATTRIBUTE_HEIGHT }));
  }
  return parts;
}

/**
 * The bar itself lets shine through what lies behind it, so that what is done stands out. Where it lies over another one, a rim
 * keeps the two apart.
 */
function getBackdrop({ data, isOverlay }: TaskLayoutObject, main: TaskPart): TaskPart | undefined {
  if (typeof data.progress?.value !== 'number' && !isOverlay) return undefined;
  const rim = isOverlay ? OVERLAY_RIM : 0;
  const { x, y, w, h } = main;
  return { ...main, name: 'backdrop', x: x - rim, y: y - rim, w: w + 2 * rim, h: h + 2 * rim };
}

/** In the order in which they are painted. `x` runs along the time, from the beginning of the bar. */
export function getTaskParts(task: TaskLayoutObject, rules: PartRules): readonly TaskPart[] {
  const [baseline, main] = [getBaseline(task, rules), getMain(task, rules)];
  if (!main || main.outline === 'diamond') return [baseline, main].filter((part) => part !== undefined);
  return [baseline, getBackdrop(task, main), main, ...getInner(task, main, rules)].filter((part) => part !== undefined);
}
