import type { BaseOptions } from '../plx/component/contract.ts';
import type { EventFactory } from '../plx/input/eventFactory.ts';
import type { Stroke } from '../plx/scene/stroke.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';
import type { Css } from '../plx/style/styleText.ts';
import type { TimeScale } from './scales.ts';
import type { TimeValue } from './times.ts';

/** Writes ISO text as the user reads it. */
export interface TimeConverter {
  format(value: string): string | null | undefined;
}

/** By the names of scales. An entry that can't write leaves that to the converters of the element. */
export interface ScaleConverters {
  readonly default?: Partial<TimeConverter> | undefined;
  readonly [scale: string]: Partial<TimeConverter> | undefined;
}

/** Ready-made times with their labels. */
export interface TimeTable {
  readonly times: readonly TimeValue[];
  readonly labels: readonly string[];
}

export type TimeTables = Readonly<Record<string, TimeTable>>;

/** One of the two axes among the options of a gantt or a timeline. */
export interface TimeAxisSettings {
  readonly scale?: TimeScale;
  readonly converter?: TimeConverter | ScaleConverters;
  /** Coarsest first. Missing where the user can't zoom to other scales. */
  readonly zoomOrder?: readonly TimeScale[];
  /** Of gantts alone. */
  readonly height?: number;
  readonly style?: string | Css;
  readonly svgStyle?: string | Css;
  readonly _cfs?: TimeTables;
}

export interface TimeReferenceObject {
  /** A line where it isn't an area. */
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
  /** What an axis writes with where its own converter doesn't know the scale. */
  readonly converter?: ScaleConverters;
  readonly converterVert?: ScaleConverters;
  /** For dates in texts, beside the axis. */
  readonly defaultDateConverter?: TimeConverter;
  readonly defaultDateTimeConverter?: TimeConverter;
  /** 0 is Sunday. */
  readonly firstDayOfWeek?: number;
}

/** What a gantt or a timeline adds to its resources for its own parts. */
export type TimeResources = TimeAxisResources & Readonly<Record<string, unknown>>;

/** What gantt and timeline have in common. */
export interface TimeComponentOptions extends BaseOptions {
  start?: TimeValue;
  end?: TimeValue;
  /** Empty where the given one lies outside the range. */
  viewportStart?: TimeValue;
  viewportEnd?: TimeValue;
  minorAxis?: TimeAxisSettings;
  majorAxis?: TimeAxisSettings;
  referenceObjects?: readonly TimeReferenceObject[];
  /** What a drag over the content does. */
  dragMode?: 'pan' | 'select' | 'off';
  selectionMode?: 'none' | 'single' | 'multiple';
  scrollbars?: { readonly horizontal?: 'on' | 'off'; readonly vertical?: 'on' | 'off' };
  shortDesc?: string;
  _resources?: TimeResources;
  /** Of what says that there is nothing to see. */
  _statusMessageStyle?: CSSStyle;
}

/** What components read from their options before they draw. They add their own. In milliseconds. */
export interface TimeProperties {
  readonly start?: number | undefined;
  readonly end?: number | undefined;
  readonly viewStart?: number | undefined;
  readonly viewEnd?: number | undefined;
}

export type ViewportChangeEvent = ReturnType<
  (typeof EventFactory)['newGanttViewportChangeEvent' | 'newTimelineViewportChangeEvent']
>;

/** What an axis shows of its range, and what lies over it. */
export interface TimeAxisView {
  readonly _viewStartTime?: number | undefined;
  readonly _viewEndTime?: number | undefined;
  readonly _referenceObjects?: {
    readonly referenceObjects: readonly TimeReferenceObject[];
    readonly defaultStyleClass?: string | undefined;
    readonly defaultStroke?: Stroke | undefined;
  };
  /** Draws with the next frame, however often it is asked until then. */
  readonly _throttle?: boolean;
}
