import type { Id } from '../../../plx/component/contract.ts';
import type { DependencyType, GanttDependencyRecord, GanttRowRecord, GanttTaskRecord } from '../ganttOptions.ts';

/** Position of a row, in pixels from the top of the first one. */
export interface RowLayoutObject {
  readonly id: Id;
  readonly data: GanttRowRecord;
  /** Index among the displayed rows. */
  readonly index: number;
  readonly y: number;
  height: number;
  /** Sorted by start. */
  readonly taskObjs: TaskLayoutObject[];
  /** Level in the hierarchy, 0 at the top. */
  readonly depth: number;
  /** Undefined for rows without children. */
  readonly expanded: boolean | undefined;
  readonly parent: RowLayoutObject | undefined;
}

/** Position of a task in the bar that it forms with its neighbors. */
export type TaskAggregation = 'stackStart' | 'stackMiddle' | 'stackEnd' | 'stackSolo';

/** Times of a task, in milliseconds. */
export interface TaskTimes {
  /** Undefined if there's only a baseline. */
  readonly startTime: number | undefined;
  readonly endTime: number | undefined;
  readonly baselineStartTime: number | undefined;
  readonly baselineEndTime: number | undefined;
  readonly overtimeStartTime: number | undefined;
  readonly overtimeEndTime: number | undefined;
  readonly downtimeStartTime: number | undefined;
  readonly downtimeEndTime: number | undefined;
  /** Includes the baseline. */
  readonly overallStartTime: number;
  readonly overallEndTime: number;
}

/** Heights of a task and its parts. */
export interface TaskHeights {
  readonly height: number;
  readonly baselineHeight: number;
  readonly progressHeight: number;
  readonly overallHeight: number;
}

const noDependencies: readonly DependencyLayoutObject[] = [];

/** Created without copying or spreading, since there can be tens of thousands. */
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
  /** Top of the bar, from the top of the first row. */
  y = 0;
  /** True if the task covers the previous one. */
  isOverlay = false;
  aggregation: TaskAggregation | undefined = undefined;
  /** Neighbors on the same level of the row. */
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

  /** Creates a copy at another time, or in another row. The application decides whether the task itself moves there. */
  copyTo(times: TaskTimes, rowObj: RowLayoutObject, y: number): TaskLayoutObject {
    const copy = new TaskLayoutObject(this.data, rowObj, times, this);
    copy.y = y;
    return copy;
  }

  /** Start of the bar, or of the baseline if there's no bar. */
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
  /** Index in the application's list. */
  readonly index: number;
  readonly type: DependencyType;
  readonly predecessorTaskObj: TaskLayoutObject;
  readonly successorTaskObj: TaskLayoutObject;
}
