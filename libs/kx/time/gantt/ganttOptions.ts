import type { BaseOptions, Id } from '../../plx/component/contract.ts';
import type { ShortDesc } from '../../plx/scene/displayable.ts';
import type { Css } from '../../plx/style/styleText.ts';
import type { TimeComponentOptions, TimeReferenceObject } from '../timeOptions.ts';
import type { TimeValue } from '../times.ts';

type DataItem = Readonly<Record<string, unknown>>;

/** Two times. Where one is missing, the other stands in for it. */
export interface TimeSpan {
  readonly start?: TimeValue | null | undefined;
  readonly end?: TimeValue | null | undefined;
}

/** How a task is drawn. With "auto" a task, or a baseline, whose ends are the same time is a milestone. */
export type TaskType = 'normal' | 'milestone' | 'summary' | 'auto';

/** Where a label can stand: beside the bar, in it, in the part that is done, or right after that. */
export type TaskLabelPlace =
  'start' | 'end' | 'innerStart' | 'innerCenter' | 'innerEnd' | 'progress' | 'progressStart' | 'oProgress';

/** "max" is the roomiest of those that stand before it. */
export type TaskLabelPosition = TaskLabelPlace | 'max' | 'none';

/** What of a task its fellows have in common. */
export interface TaskLook {
  readonly type?: TaskType | undefined;
  readonly height?: number | null | undefined;
  readonly label?: string | undefined;
  /** In the order in which they are tried. */
  readonly labelPosition?: TaskLabelPosition | readonly TaskLabelPosition[] | undefined;
  readonly labelStyle?: string | Css | undefined;
  /** As style sheets have it. */
  readonly borderRadius?: string | undefined;
  readonly svgClassName?: string | undefined;
  readonly svgStyle?: string | Css | undefined;
  readonly shortDesc?: ShortDesc;
}

interface PartLook {
  readonly svgClassName?: string | undefined;
  readonly svgStyle?: string | Css | undefined;
}

/** How far the work is. */
export interface TaskProgress extends PartLook {
  /** From 0 to 1. */
  readonly value?: number | null | undefined;
  /** In pixels, or a percentage of that of the bar. */
  readonly height?: number | string | undefined;
  readonly borderRadius?: string | undefined;
}

/** What was once planned. */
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
  /** That of the data provider, from which the element has made the task. */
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
    /** With "overlay" tasks at the same time lie over each other, else one below the other. */
    readonly behavior?: 'auto' | 'overlay' | undefined;
    /** By how much each lies lower than the one below it. */
    readonly offset?: number | null | undefined;
  };
}

export interface GanttRowRecord {
  /** Where it is missing, that of the first task stands in for it. */
  readonly id?: Id;
  readonly tasks?: readonly GanttTaskRecord[] | undefined;
  /** A row that has them can be expanded, even if there are none. */
  readonly rows?: readonly GanttRowRecord[] | null | undefined;
  readonly label?: string | undefined;
  readonly labelStyle?: string | Css | undefined;
  readonly shortDesc?: ShortDesc;
  /** Areas inside this row alone. */
  readonly referenceObjects?: readonly TimeReferenceObject[] | undefined;
  readonly _itemData?: unknown;
}

export type DependencyType = 'finishStart' | 'finishFinish' | 'startStart' | 'startFinish';

export interface GanttDependencyRecord {
  readonly id?: Id;
  readonly predecessorTaskId?: Id;
  readonly successorTaskId?: Id;
  /** Without one the first task ends before the second begins. */
  readonly type?: DependencyType | undefined;
  readonly shortDesc?: ShortDesc;
  readonly svgStyle?: string | Css | undefined;
  readonly svgClassName?: string | undefined;
  readonly _itemData?: unknown;
}

/** Any of three: the next one counts where those before it are missing. */
export interface ScrollPosition {
  /** What lies at the top, from the top of the first row. */
  readonly y?: number | undefined;
  readonly rowIndex?: number | undefined;
  /** From the top of that row. */
  readonly offsetY?: number | undefined;
}

/** Of the ids of rows. Changes make a new one. */
export interface ExpandedKeys {
  has(key: Id): boolean;
  add(keys: readonly Id[]): ExpandedKeys;
  delete(keys: readonly Id[]): ExpandedKeys;
}

type Renderer = (context: DataItem) => unknown;

/** What an application wants to know of rows that it has not handed over yet. */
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
  /** Dates come as ISO text. */
  readonly converter?: { format(value: string | number): string | null | undefined } | undefined;
}

export interface GanttOptions extends TimeComponentOptions {
  axisPosition?: 'top' | 'bottom';
  gridlines?: { readonly horizontal?: 'visible' | 'hidden'; readonly vertical?: 'visible' | 'hidden' };
  selectionBehavior?: 'highlightDependencies' | 'normal';
  dependencyLineShape?: 'straight' | 'rectilinear';
  /** Whether tasks that touch each other look like one bar. */
  taskAggregation?: 'on' | 'off';
  scrollPosition?: ScrollPosition;
  rowAxis?: {
    readonly rendered?: 'on' | 'off';
    /** In pixels, or as style sheets have it. "max-content" fits the labels. */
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
    /** Whether the user can move tasks, and change when they begin or end. Applications do so with their data when they are told. */
    readonly move?: { readonly tasks?: 'enabled' | 'disabled' };
    readonly resize?: { readonly tasks?: 'enabled' | 'disabled' };
  };
  valueFormats?: Readonly<Partial<Record<ValueFormatKey, ValueFormat>>>;
  /** Draws tasks in place of their bars. */
  taskContent?: { readonly renderer?: Renderer | null };
  /** A line under the pointer. */
  timeCursor?: 'on' | 'off';
  tooltip?: { readonly renderer?: Renderer | null };
  rowData?: ChildRows | null;
  taskData?: ChildRows | null;
  dependencyData?: unknown;
  dependencyContent?: { readonly renderer?: Renderer | null };
  className?: string;
  style?: string | Css;
  /** The look of the texts, which the element takes from the style sheets. */
  styleDefaults?: NonNullable<BaseOptions['styleDefaults']> & {
    readonly majorAxisLabelStyle?: Css;
    readonly minorAxisLabelStyle?: Css;
    readonly rowLabelStyle?: Css;
    readonly taskLabelStyle?: Css;
  };
}
