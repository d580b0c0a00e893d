import type { BaseOptions } from '../plx/component/contract.ts';
import type { EventFactory } from '../plx/input/eventFactory.ts';
import type { Stroke } from '../plx/scene/stroke.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';
import type { Css } from '../plx/style/styleText.ts';
import type { TimeScale } from './scales.ts';
import type { TimeValue } from './times.ts';

/** Formats ISO text for display. */
export interface TimeConverter {
  format(value: string): string | null | undefined;
}

/** Converters by scale name. Scales without a usable entry use `default`, then the element's own converters. */
export interface ScaleConverters {
  readonly default?: Partial<TimeConverter> | undefined;
  readonly [scale: string]: Partial<TimeConverter> | undefined;
}

/** Predefined times with their labels. */
export interface TimeTable {
  readonly times: readonly TimeValue[];
  readonly labels: readonly string[];
}

export type TimeTables = Readonly<Record<string, TimeTable>>;

/** Options of the major or minor axis of a gantt or timeline. */
export interface TimeAxisSettings {
  readonly scale?: TimeScale;
  readonly converter?: TimeConverter | ScaleConverters;
  /** Coarsest first. Without it, the user can't zoom to other scales. */
  readonly zoomOrder?: readonly TimeScale[];
  /** In pixels. Only used by gantts. */
  readonly height?: number;
  readonly style?: string | Css;
  readonly svgStyle?: string | Css;
  /** Custom label formats, by scale name. */
  readonly _cfs?: TimeTables;
}

export interface TimeReferenceObject {
  /** Defaults to a line. */
  readonly type?: 'line' | 'area' | 'point';
  readonly value?: TimeValue;
  readonly start?: TimeValue;
  readonly end?: TimeValue;
  readonly label?: string;
  readonly shortDesc?: string;
  readonly svgStyle?: string | Css;
  readonly svgClassName?: string;
}

export interface TimeAxisResources {
  readonly axisClass?: string;
  readonly axisLabelClass?: string;
  readonly axisSeparatorClass?: string;
  /** Converters for scales that the axis's own converter doesn't cover. */
  readonly converter?: ScaleConverters;
  /** Same as `converter`, but for vertical axes. */
  readonly converterVert?: ScaleConverters;
  /** Used instead of both if labels would repeat without their date or year. */
  readonly datedConverter?: ScaleConverters;
  /** For dates in texts outside the axis. */
  readonly defaultDateConverter?: TimeConverter;
  readonly defaultDateTimeConverter?: TimeConverter;
  /** 0 is Sunday. */
  readonly firstDayOfWeek?: number;
}

/** Resources of a gantt or timeline, including those for its own parts. */
export type TimeResources = TimeAxisResources & Readonly<Record<string, unknown>>;

/** Options that gantts and timelines have in common. */
export interface TimeComponentOptions extends BaseOptions {
  start?: TimeValue;
  end?: TimeValue;
  /** Empty if the given time is outside the range. */
  viewportStart?: TimeValue;
  viewportEnd?: TimeValue;
  minorAxis?: TimeAxisSettings;
  majorAxis?: TimeAxisSettings;
  referenceObjects?: readonly TimeReferenceObject[];
  /** Effect of a drag across the content. */
  dragMode?: 'pan' | 'select' | 'off';
  selectionMode?: 'none' | 'single' | 'multiple';
  scrollbars?: { readonly horizontal?: 'on' | 'off'; readonly vertical?: 'on' | 'off' };
  shortDesc?: string;
  _resources?: TimeResources;
  /** Style of the message that explains why there's nothing to show. */
  _statusMessageStyle?: CSSStyle;
}

/** Parsed options, with times in milliseconds. Components extend this with their own. */
export interface TimeProperties {
  readonly start?: number | undefined;
  readonly end?: number | undefined;
  readonly viewStart?: number | undefined;
  readonly viewEnd?: number | undefined;
}

export type ViewportChangeEvent = ReturnType<
  (typeof EventFactory)['newGanttViewportChangeEvent' | 'newTimelineViewportChangeEvent']
>;

/** Visible part of an axis, and the reference objects on it. */
export interface TimeAxisView {
  readonly _viewStartTime?: number | undefined;
  readonly _viewEndTime?: number | undefined;
  readonly _referenceObjects?: {
    readonly referenceObjects: readonly TimeReferenceObject[];
    readonly defaultStyleClass?: string | undefined;
    readonly defaultStroke?: Stroke | undefined;
  };
  /** True to draw in the next frame, and only once for all calls until then. */
  readonly _throttle?: boolean;
}
