import type { BaseOptions, DragOptions, DropOptions, Id } from '../../plx/component/contract.ts';
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { Css } from '../../plx/style/styleText.ts';

export type OnOff = 'on' | 'off';

/** A style as an application sets it. In processed options, a style that has a default is always a `CSSStyle`. */
export type StyleOption = CSSStyle | Css | string;

export interface ValueConverter {
  format(value: unknown): string | null | undefined;
}

/** A plain value is a group with this value as its ID and name. */
export type ChartGroup =
  | string
  | number
  | {
      readonly id?: Id;
      readonly name?: string | null;
      readonly groups?: readonly ChartGroup[];
      readonly drilling?: OnOff | 'inherit';
      readonly labelStyle?: StyleOption;
      readonly shortDesc?: string;
      /** Data row that the group was created from. */
      readonly _itemData?: unknown;
    };

export type AxisPosition = 'top' | 'bottom' | 'left' | 'right' | 'radial' | 'tangential';
export type TimeAxisType = 'disabled' | 'enabled' | 'mixedFrequency' | 'skipGaps' | 'auto';
export type Scaling = 'auto' | 'none' | 'thousand' | 'million' | 'billion' | 'trillion' | 'quadrillion';

interface TickOptions {
  readonly rendered?: OnOff | 'auto';
  readonly lineColor?: string;
  readonly lineWidth?: number;
  readonly lineStyle?: string;
  readonly baselineColor?: string;
  readonly baselineWidth?: number;
  readonly baselineStyle?: string;
}

export interface TickLabelOptions {
  readonly rendered?: OnOff;
  readonly position?: 'inside' | 'outside';
  readonly rotation?: 'auto' | 'none';
  readonly scaling?: Scaling;
  readonly style?: StyleOption;
  /** Converter for all labels. A time axis can have a pair, one for each of its two levels. */
  readonly converter?: ValueConverter | readonly (ValueConverter | undefined)[];
}

export interface ReferenceObject {
  readonly id?: Id;
  readonly type?: 'line' | 'area';
  readonly location?: 'front' | 'back';
  readonly text?: string;
  readonly value?: number;
  readonly low?: number;
  readonly high?: number;
  readonly items?: readonly {
    readonly x?: unknown;
    readonly value?: number;
    readonly low?: number;
    readonly high?: number;
  }[];
  readonly color?: string;
  readonly lineWidth?: number;
  readonly lineStyle?: string;
  readonly lineType?: string;
  readonly categories?: readonly string[];
  readonly displayInLegend?: OnOff;
  readonly shortDesc?: string;
  readonly className?: string;
  readonly svgClassName?: string;
  readonly style?: StyleOption;
  readonly svgStyle?: StyleOption;
  visibility?: 'visible' | 'hidden';
}

/** Options that an application sets on an axis, and those that the layout of a chart adds to a copy for each render. */
export interface AxisOptions extends BaseOptions {
  rendered?: OnOff;
  title?: string;
  titleStyle?: StyleOption;
  size?: number | string;
  maxSize?: number | string;
  min?: number;
  max?: number;
  step?: number;
  minorStep?: number;
  minStep?: number;
  scale?: 'linear' | 'log';
  baselineScaling?: 'zero' | 'min';
  dataMin?: number;
  dataMax?: number;
  viewportMin?: number | undefined;
  viewportMax?: number | undefined;
  viewportStartGroup?: Id;
  viewportEndGroup?: Id;
  axisLine?: { readonly rendered?: OnOff; readonly lineColor?: string; readonly lineWidth?: number };
  majorTick?: TickOptions;
  minorTick?: TickOptions;
  tickLabel?: TickLabelOptions;
  referenceObjects?: readonly ReferenceObject[];
  alignTickMarks?: OnOff;
  layout?: Readonly<Record<string, number>>;

  position?: AxisPosition;
  isStandalone?: boolean;
  isRTL?: boolean;
  zoomAndScroll?: string;
  polarGridShape?: 'polygon' | 'circle';
  groups?: readonly ChartGroup[];
  timeAxisType?: TimeAxisType;
  drilling?: string;
  groupSeparators?: { readonly rendered?: OnOff; readonly color?: string };
  /** Space before the first group and after the last one, relative to the distance between two groups. */
  startGroupOffset?: number;
  endGroupOffset?: number;
  /** Free space beside a horizontal axis, in pixels. Labels can extend into it. */
  leftBuffer?: number;
  rightBuffer?: number;
  dnd?: {
    readonly drag?: Readonly<Record<string, DragOptions>>;
    readonly drop?: Readonly<Record<string, DropOptions>>;
  };
  /** Leaves out the tick at the upper end of the axis. */
  _skipHighestTick?: boolean;
  _isOverview?: boolean;
  _duringZoomAndScroll?: boolean;
  _radius?: number;
  _groupWidthRatios?: readonly number[];
  _isGroupAxis?: boolean;
  /** Draws the gridlines at the labels of the groups instead of between the groups. */
  _renderGridAtLabels?: boolean;
  /** "on" adds a tenth to each end of the data's range instead of extending it to whole steps. */
  _continuousExtent?: OnOff;
  /** Number of major intervals, and of minor intervals in each of them. */
  _majorTickCount?: number;
  _minorTickCount?: number;
  /** Minimum number of decades in a step of a logarithmic axis. */
  _logScaleUnit?: number;
  /**
   * Overflows of the previous axis, which are kept while the user zooms or pans. "Start" is on the left, or on the
   * right in right-to-left languages.
   */
  _startOverflow?: number;
  _endOverflow?: number;
  _minOverflowCoord?: number;
  _maxOverflowCoord?: number;
}
