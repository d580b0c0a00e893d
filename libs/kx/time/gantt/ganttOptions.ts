import type { BaseOptions, Id } from '../../plx/component/contract.ts';
import type { ShortDesc } from '../../plx/scene/displayable.ts';
import type { Css } from '../../plx/style/styleText.ts';
import type { TimeComponentOptions, TimeReferenceObject } from '../timeOptions.ts';
import type { TimeValue } from '../times.ts';

type DataItem = Readonly<Record<string, unknown>>;

/** If one of the times is missing, the other one is used for both. */
export interface TimeSpan {
  readonly start?: TimeValue | null | undefined;
  readonly end?: TimeValue | null | undefined;
}

/** With "auto", a task or baseline that starts and ends at the same time is a milestone. */
export type TaskType = 'normal' | 'milestone' | 'summary' | 'auto';

/**
 * Position of a label: next to the bar ("start", "end"), inside the bar ("inner..."), inside its completed part
 * ("progress" at the end of that part, "progressStart" at its start), or right after the completed part ("oProgress").
 */
export type TaskLabelPlace =
  'start' | 'end' | 'innerStart' | 'innerCenter' | 'innerEnd' | 'progress' | 'progressStart' | 'oProgress';

/** "max" selects the position with the most room among those listed before it. */
export type TaskLabelPosition = TaskLabelPlace | 'max' | 'none';

/** Options of a task that can also be set for all tasks. */
export interface TaskLook {
  readonly type?: TaskType | undefined;
  readonly height?: number | null | undefined;
  readonly label?: string | undefined;
  /** In order of preference. */
  readonly labelPosition?: TaskLabelPosition | readonly TaskLabelPosition[] | undefined;
  readonly labelStyle?: string | Css | undefined;
  /** In CSS syntax. */
  readonly borderRadius?: string | undefined;
  readonly svgClassName?: string | undefined;
  readonly svgStyle?: string | Css | undefined;
  readonly shortDesc?: ShortDesc;
}

interface PartLook {
  readonly svgClassName?: string | undefined;
  readonly svgStyle?: string | Css | undefined;
}

/** Completed part of a task. */
export interface TaskProgress extends PartLook {
  /** From 0 to 1. */
  readonly value?: number | null | undefined;
  /** In pixels, or as a percentage of the bar's height. */
  readonly height?: number | string | undefined;
  readonly borderRadius?: string | undefined;
}

/** Original plan for a task. */
export interface TaskBaseline extends TimeSpan, PartLook {
  readonly height?: number | null | undefined;
  readonly borderRadius?: string | undefined;
}

export interface TaskAttribute extends PartLook {
  readonly rendered?: 'on' | 'off' | undefined;
  readonly shortDesc?: ShortDesc;
}

export interface GanttTaskRecord extends TaskLook, TimeSpan {
  /** Unique in the whole chart. */
  readonly id?: Id;
  readonly progress?: TaskProgress | null | undefined;
  readonly baseline?: TaskBaseline | null | undefined;
  readonly overtime?: (TimeSpan & PartLook) | null | undefined;
  readonly downtime?: (TimeSpan & PartLook) | null | undefined;
  readonly attribute?: TaskAttribute | null | undefined;
  /** Record of the data provider from which the element created the task. */
  readonly _itemData?: unknown;
  readonly _noTemplate?: boolean;
}

export interface TaskDefaults extends TaskLook {
  readonly progress?: TaskProgress | undefined;
  readonly baseline?: Omit<TaskBaseline, keyof TimeSpan> | undefined;
  readonly overtime?: PartLook | undefined;
  readonly downtime?: PartLook | undefined;
  readonly attribute?: TaskAttribute | undefined;
  readonly overlap?: {
    /** With "overlay", tasks at the same time cover each other. Otherwise they're below each other. */
    readonly behavior?: 'auto' | 'overlay' | undefined;
    /** Vertical distance of each task from the one that it covers. */
    readonly offset?: number | null | undefined;
  };
}

export interface GanttRowRecord {
  /** Defaults to the id of the first task. */
  readonly id?: Id;
  readonly tasks?: readonly GanttTaskRecord[] | undefined;
  /** Child rows. A row with a list can be expanded, even if the list is empty. */
  readonly rows?: readonly GanttRowRecord[] | null | undefined;
  readonly label?: string | undefined;
  readonly labelStyle?: string | Css | undefined;
  readonly shortDesc?: ShortDesc;
  /** Areas that only cover this row. */
  readonly referenceObjects?: readonly TimeReferenceObject[] | undefined;
  readonly _itemData?: unknown;
}

export type DependencyType = 'finishStart' | 'finishFinish' | 'startStart' | 'startFinish';

export interface GanttDependencyRecord {
  readonly id?: Id;
  readonly predecessorTaskId?: Id;
  readonly successorTaskId?: Id;
  /** Defaults to "finishStart". */
  readonly type?: DependencyType | undefined;
  readonly shortDesc?: ShortDesc;
  readonly svgStyle?: string | Css | undefined;
  readonly svgClassName?: string | undefined;
  readonly _itemData?: unknown;
}

/** `y` takes precedence over `rowIndex` and `offsetY`. */
export interface ScrollPosition {
  /** Distance of the visible part from the top of the first row. */
  readonly y?: number | undefined;
  readonly rowIndex?: number | undefined;
  /** Distance of the visible part from the top of that row. */
  readonly offsetY?: number | undefined;
}

/** Immutable set of row ids. Changes return a new one. */
export interface ExpandedKeys {
  has(key: Id): boolean;
  add(keys: readonly Id[]): ExpandedKeys;
  delete(keys: readonly Id[]): ExpandedKeys;
}

type Renderer = (context: DataItem) => unknown;

/** Information about rows that the application hasn't provided yet. */
export interface ChildRows {
  getChildDataProvider?(id: Id): { isEmpty(): 'yes' | 'no' | 'unknown' } | null;
}

export type ValueFormatKey =
  | 'baselineDate'
  | 'baselineEnd'
  | 'baselineStart'
  | 'date'
  | 'downtimeEnd'
  | 'downtimeStart'
  | 'end'
  | 'overtimeEnd'
  | 'overtimeStart'
  | 'progress'
  | 'start';

export interface ValueFormat {
  /** Dates are passed as ISO text. */
  readonly converter?: { format(value: string | number): string | null | undefined } | undefined;
}

export interface GanttOptions extends TimeComponentOptions {
  axisPosition?: 'top' | 'bottom';
  gridlines?: { readonly horizontal?: 'visible' | 'hidden'; readonly vertical?: 'visible' | 'hidden' };
  selectionBehavior?: 'highlightDependencies' | 'normal';
  dependencyLineShape?: 'straight' | 'rectilinear';
  /** Whether adjacent tasks look like one bar. */
  taskAggregation?: 'on' | 'off';
  scrollPosition?: ScrollPosition;
  rowAxis?: {
    readonly rendered?: 'on' | 'off';
    /** In pixels or percent. "max-content" fits the labels. */
    readonly width?: string;
    readonly maxWidth?: string;
    readonly label?: { readonly renderer?: Renderer | null };
  };
  rowDefaults?: { readonly height?: number | null | undefined };
  taskDefaults?: TaskDefaults;
  rows?: readonly GanttRowRecord[] | null;
  dependencies?: readonly GanttDependencyRecord[] | null;
  expanded?: ExpandedKeys;
  dnd?: BaseOptions['dnd'] & {
    /**
     * Whether users can move tasks and change their start and end. The application has to update its data when it's
     * notified.
     */
    readonly move?: { readonly tasks?: 'enabled' | 'disabled' };
    readonly resize?: { readonly tasks?: 'enabled' | 'disabled' };
  };
  valueFormats?: Readonly<Partial<Record<ValueFormatKey, ValueFormat>>>;
  /** Draws tasks instead of the default bars. */
  taskContent?: { readonly renderer?: Renderer | null };
  /** Line under the pointer. */
  timeCursor?: 'on' | 'off';
  tooltip?: { readonly renderer?: Renderer | null };
  rowData?: ChildRows | null;
  taskData?: ChildRows | null;
  dependencyData?: unknown;
  dependencyContent?: { readonly renderer?: Renderer | null };
  className?: string;
  style?: string | Css;
  /** Text styles that the element reads from the style sheets. */
  styleDefaults?: NonNullable<BaseOptions['styleDefaults']> & {
    readonly majorAxisLabelStyle?: Css;
    readonly minorAxisLabelStyle?: Css;
    readonly rowLabelStyle?: Css;
    readonly taskLabelStyle?: Css;
  };
}
