import type { Id } from '../../../plx/component/contract.ts';
import type { DependencyType, GanttDependencyRecord, GanttRowRecord, GanttTaskRecord } from '../ganttOptions.ts';

/** Where a row lies, in pixels from the top of the first one. */
export interface RowLayoutObject {
  readonly id: Id;
  readonly data: GanttRowRecord;
  /** Among the rows on show. */
  readonly index: number;
  readonly y: number;
  height: number;
  /** Sorted by their beginnings. */
  readonly taskObjs: TaskLayoutObject[];
  /** In a hierarchy, 0 at the top. */
  readonly depth: number;
  /** Undefined for rows without children. */
  readonly expanded: boolean | undefined;
  readonly parent: RowLayoutObject | undefined;
}

/** Whether a task looks like one bar with its neighbours. */
export type TaskAggregation = 'stackStart' | 'stackMiddle' | 'stackEnd' | 'stackSolo';

/** When a task is, in milliseconds. */
export interface TaskTimes {
  /** Missing where there is only a baseline. */
  readonly startTime: number | undefined;
  readonly endTime: number | undefined;
  readonly baselineStartTime: number | undefined;
  readonly baselineEndTime: number | undefined;
  readonly overtimeStartTime: number | undefined;
  readonly overtimeEndTime: number | undefined;
  readonly downtimeStartTime: number | undefined;
  readonly downtimeEndTime: number | undefined;
  /** With the baseline. */
  readonly overallStartTime: number;
  readonly overallEndTime: number;
}

/** How high a task is, and its parts are. */
export interface TaskHeights {
  readonly height: number;
  readonly baselineHeight: number;
  readonly progressHeight: number;
  readonly overallHeight: number;
}

const noDependencies: readonly DependencyLayoutObject[] = [];

/** There can be tens of thousands, so they are made without detours. */
export class TaskLayoutObject implements TaskTimes, TaskHeights {
  readonly id: Id;
  readonly data: GanttTaskRecord;
  readonly rowObj: RowLayoutObject;
  readonly startTime: number | undefined;
  readonly endTime: number | undefined;
  readonly baselineStartTime: number | undefined;
  readonly baselineEndTime: number | undefined;
  readonly overtimeStartTime: number | undefined;
  readonly overtimeEndTime: number | undefined;
  readonly downtimeStartTime: number | undefined;
  readonly downtimeEndTime: number | undefined;
  readonly overallStartTime: number;
  readonly overallEndTime: number;
  readonly height: number;
  readonly baselineHeight: number;
  readonly progressHeight: number;
  readonly overallHeight: number;
  /** Of the bar, from the top of the first row. */
  y = 0;
  /** It lies over the one before it. */
  isOverlay = false;
  aggregation: TaskAggregation | undefined = undefined;
  /** Of those that don't lie one below the other. */
  previousAdjacentTaskObj: TaskLayoutObject | undefined = undefined;
  nextAdjacentTaskObj: TaskLayoutObject | undefined = undefined;
  predecessorDepObjs = noDependencies;
  successorDepObjs = noDependencies;

  constructor(data: GanttTaskRecord, rowObj: RowLayoutObject, times: TaskTimes, heights: TaskHeights) {
    this.id = data.id;
    this.data = data;
    this.rowObj = rowObj;
    this.startTime = times.startTime;
    this.endTime = times.endTime;
    this.baselineStartTime = times.baselineStartTime;
    this.baselineEndTime = times.baselineEndTime;
    this.overtimeStartTime = times.overtimeStartTime;
    this.overtimeEndTime = times.overtimeEndTime;
    this.downtimeStartTime = times.downtimeStartTime;
    this.downtimeEndTime = times.downtimeEndTime;
    this.overallStartTime = times.overallStartTime;
    this.overallEndTime = times.overallEndTime;
    this.height = heights.height;
    this.baselineHeight = heights.baselineHeight;
    this.progressHeight = heights.progressHeight;
    this.overallHeight = heights.overallHeight;
  }

  /** A copy at another time, or in another row. The application decides whether the task itself goes there. */
  copyTo(times: TaskTimes, rowObj: RowLayoutObject, y: number): TaskLayoutObject {
    const copy = new TaskLayoutObject(this.data, rowObj, times, this);
    copy.y = y;
    return copy;
  }

  /** Of the bar, or of the baseline where there is no bar. */
  get barStartTime(): number {
    return this.startTime ?? this.overallStartTime;
  }

  get barEndTime(): number {
    return this.endTime ?? this.overallEndTime;
  }
}

export interface DependencyLayoutObject {
  readonly id: Id;
  readonly data: GanttDependencyRecord;
  /** Among those that the application has given. */
  readonly index: number;
  readonly type: DependencyType;
  readonly predecessorTaskObj: TaskLayoutObject;
  readonly successorTaskObj: TaskLayoutObject;
}
