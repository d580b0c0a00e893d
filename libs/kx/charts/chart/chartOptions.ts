/*
 * Describes the options that a chart accepts, from the whole chart down to single values inside an
 * item. Chart options hold series, a series holds items, and an item can hold nested items; look,
 * labels and drilling can be set on several of these levels. The top level is writable because the
 * chart keeps state there, such as the current selection, whereas the objects below it are mostly
 * read-only and can belong to the application. Nearly everything is optional, so readers must
 * expect undefined wherever the defaults give no value.
 */
import type { BaseOptions, Id } from '../../plx/component/contract.ts';
import type {
  AxisOptions,
  ChartGroup,
  OnOff,
  Scaling,
  StyleOption,
  TimeAxisType,
  ValueConverter,
} from '../axis/axisOptions.ts';
import type { LegendOptions } from '../legend/legendOptions.ts';

/**
 * Decides more than the look: types without axes have a single group, so events may omit the group
 * for them, and a pie brings its own animation for the first picture.
 */
export type ChartType =
  | 'bar'
  | 'line'
  | 'area'
  | 'lineWithArea'
  | 'combo'
  | 'stock'
  | 'boxPlot'
  | 'scatter'
  | 'bubble'
  | 'pie'
  | 'funnel'
  | 'pyramid';

/**
 * Kind of a single series, which is a different set from the chart's types: "candlestick" exists
 * only here, while "pie" or "combo" apply to a whole chart.
 */
export type SeriesType = 'bar' | 'line' | 'area' | 'lineWithArea' | 'candlestick' | 'boxPlot' | 'auto';
export type LineType =
  'straight' | 'curved' | 'stepped' | 'centeredStepped' | 'segmented' | 'centeredSegmented' | 'none' | 'auto';
/**
 * Also used for a series' `displayInLegend`, so a value added for markers would become valid there
 * too.
 */
export type MarkerDisplay = OnOff | 'auto';
/**
 * Setting of a series or an item. The chart's own `drilling` has other values, such as
 * "seriesOnly", and can't be "inherit".
 */
export type Drilling = OnOff | 'inherit';
/**
 * These names double as property names: items and series get an optional string property for each,
 * so a new name here extends both.
 */
export type ImageKind = 'source' | 'sourceSelected' | 'sourceHover' | 'sourceHoverSelected';

type Label = string | number;

/** Look of an item, or of a part of it. */
interface ItemLook extends Readonly<Partial<Record<ImageKind, string>>> {
  readonly color?: string;
  readonly borderColor?: string;
  readonly borderWidth?: number | 'auto';
  readonly pattern?: string;
  readonly className?: string;
  readonly svgClassName?: string;
  readonly style?: StyleOption;
  readonly svgStyle?: StyleOption;
  readonly markerShape?: string;
  readonly markerSize?: number | string;
  readonly markerDisplayed?: MarkerDisplay;
  /** A pair styles the labels at the two ends of a range item. */
  readonly labelStyle?: StyleOption | readonly StyleOption[];
  readonly labelPosition?: string;
}

/** One of several values inside an item, such as an outlier of a box plot. */
export interface NestedItem extends ItemLook {
  /**
   * Events look an item up by its id, series by series and group by group, and stop at the first
   * match. If two items share an id, the later one gets the data of the earlier one wherever this
   * search is used.
   */
  readonly id?: Id;
  /**
   * Both null and undefined are possible, and 0 is a normal number, so test for missing values
   * explicitly instead of by truthiness.
   */
  readonly value?: number | null;
  readonly y?: number | null;
  readonly close?: number | null;
  /**
   * An array holds several labels, as for a range item, whose two ends are labeled separately.
   */
  readonly label?: Label | readonly Label[];
  /**
   * The function form gets a context object and returns the text. A series accepts plain text
   * only.
   */
  readonly shortDesc?: string | ((context: object) => string);
  readonly categories?: readonly string[];
  readonly drilling?: Drilling;
}

/** Data of a series for one group. */
export interface ChartItem extends NestedItem {
  /**
   * Unlike the other coordinates, this one can also be text.
   */
  readonly x?: number | string | null;
  readonly z?: number | null;
  readonly low?: number | null;
  readonly high?: number | null;
  readonly open?: number | null;
  readonly q1?: number | null;
  readonly q2?: number | null;
  readonly q3?: number | null;
  readonly volume?: number | null;
  readonly targetValue?: number | null;
  /**
   * Nested items have no `items` of their own, so nesting ends after this level. Entries can be
   * bare numbers, which have no id or look to read.
   */
  readonly items?: readonly (NestedItem | number)[];
  readonly boxPlot?: BoxPlotStyle;
  /** Data row that the item was created from. Without a template, events report it instead of the item. */
  readonly _itemData?: unknown;
  readonly _noTemplate?: boolean;
}

/**
 * Appears on items, on series and in the style defaults. The skin sets just `whiskerEndLength`, so
 * the other fields stay undefined unless the application gives them.
 */
export interface BoxPlotStyle {
  /**
   * A string carries its unit, like the default "9px".
   */
  readonly whiskerEndLength?: number | string;
  readonly q2Color?: string;
  readonly q3Color?: string;
  readonly whiskerStyle?: StyleOption;
  readonly whiskerEndStyle?: StyleOption;
  readonly medianStyle?: StyleOption;
  readonly q2Style?: StyleOption;
  readonly q3Style?: StyleOption;
}

export interface ChartSeries extends Readonly<Partial<Record<ImageKind, string>>> {
  /**
   * Drill and selection events name the series by this id. The id of the combined slice,
   * `OTHER_ID`, is reserved: drilling it is reported as "multiSeries".
   */
  readonly id?: Id;
  readonly name?: string | null;
  readonly type?: SeriesType;
  /**
   * An entry can be an object, a bare number or null, so check which one it is before reading a
   * field.
   */
  readonly items?: readonly (ChartItem | number | null)[];
  readonly categories?: readonly string[];
  readonly visibility?: 'visible' | 'hidden';
  readonly assignedToY2?: OnOff;
  readonly stackCategory?: string;
  readonly displayInLegend?: MarkerDisplay;
  readonly drilling?: Drilling;
  readonly shortDesc?: string;
  readonly color?: string;
  readonly areaColor?: string;
  readonly borderColor?: string;
  readonly borderWidth?: number | 'auto';
  readonly pattern?: string;
  readonly lineType?: LineType;
  readonly lineWidth?: number;
  readonly lineStyle?: string;
  /**
   * The fields starting with "marker" style the points of a series, and those starting with "area"
   * its filled area, separately from the unprefixed ones.
   */
  readonly markerColor?: string;
  readonly markerShape?: string;
  readonly markerSize?: number | string;
  readonly markerDisplayed?: MarkerDisplay;
  readonly markerClassName?: string;
  readonly markerSvgClassName?: string;
  readonly markerStyle?: StyleOption;
  readonly markerSvgStyle?: StyleOption;
  readonly className?: string;
  readonly svgClassName?: string;
  readonly style?: StyleOption;
  readonly svgStyle?: StyleOption;
  readonly areaClassName?: string;
  readonly areaSvgClassName?: string;
  readonly areaStyle?: StyleOption;
  readonly areaSvgStyle?: StyleOption;
  readonly boxPlot?: BoxPlotStyle;
  /** Distance of a pie's slice from its normal place, from 0 to 1 (as far as possible). */
  readonly pieSliceExplode?: number;
  readonly _itemData?: unknown;
}

/**
 * Keys of `valueFormats`. A kind whose converter must not be copied also needs an entry in the
 * list of kinds beside the chart's defaults.
 */
export type ValueKind =
  | 'close'
  | 'group'
  | 'high'
  | 'label'
  | 'low'
  | 'open'
  | 'q1'
  | 'q2'
  | 'q3'
  | 'series'
  | 'targetValue'
  | 'value'
  | 'volume'
  | 'x'
  | 'y'
  | 'y2'
  | 'z';

export interface ValueFormat {
  /**
   * An object with methods, which has to be passed on by reference because a copy of it wouldn't
   * work.
   */
  readonly converter?: ValueConverter;
  readonly scaling?: Scaling;
  readonly tooltipDisplay?: OnOff | 'auto';
  readonly tooltipLabel?: string | readonly string[];
}

export type SliceLabelType = 'percent' | 'number' | 'text' | 'textAndPercent' | 'none';

/** Content of the center of a pie. */
export interface PieCenterOptions {
  readonly label?: Label;
  readonly labelStyle?: StyleOption;
  readonly converter?: ValueConverter;
  readonly scaling?: Scaling;
  /**
   * Null is allowed as well as undefined, so both have to be treated as no renderer.
   */
  readonly renderer?: ((context: Record<string, unknown>) => unknown) | null;
}

interface TextOptions {
  readonly text?: string;
  readonly style?: StyleOption;
  readonly hAlign?: string;
  /**
   * The skin fills in this spelling, with "start" for the title and the footnote. The subtitle
   * gets no default.
   */
  readonly halign?: string;
}

/** Without sections, the legend lists the chart's series. */
export interface ChartLegendOptions extends LegendOptions {
  /** "auto" hides the legend if there is nothing to tell apart. */
  readonly rendered?: OnOff | 'auto';
  readonly position?: 'auto' | 'start' | 'end' | 'top' | 'bottom';
  /**
   * Width of a legend beside the plot area, or height of one above or below it. In pixels or as a percentage of the
   * chart.
   */
  readonly size?: number | string;
  readonly maxSize?: number | string;
}

/**
 * The skin gives most of these a value. `dataLabelStyle`, `markerColor`, `sliceGaps` and
 * `sliceLabelType` have none, so code that reads them must handle undefined.
 */
export interface ChartStyleDefaults {
  /**
   * At 0 or below, pictures change at once. Otherwise, if bars or lines grow in the first picture,
   * points wait for 70 percent of the duration and pop up during the remaining 30.
   */
  readonly animationDuration?: number | string;
  readonly animationIndicators?: 'all' | 'none';
  readonly barGapRatio?: number | 'auto';
  readonly barSpacing?: 'pixel' | 'subpixel' | 'auto';
  readonly borderColor?: string;
  readonly borderWidth?: number | 'auto';
  readonly boxPlot?: BoxPlotStyle;
  /**
   * Use literal colors: lighter and darker shades are computed from them, which isn't possible
   * with a `var(...)`.
   */
  readonly colors?: readonly string[];
  readonly dataCursor?: Readonly<Record<string, unknown>>;
  readonly dataItemGaps?: number | string;
  readonly dataLabelPosition?: string;
  /**
   * Holds the skin's label style, apart from the public `dataLabelStyle`, so a value found there
   * is known to come from the application.
   */
  readonly _dataLabelStyle?: StyleOption;
  readonly dataLabelStyle?: StyleOption | readonly StyleOption[];
  readonly dataLabelCollision?: 'fitInBounds' | 'none';
  readonly funnelBackgroundColor?: string;
  readonly groupSeparators?: { readonly rendered?: OnOff; readonly color?: string };
  readonly hoverBehaviorDelay?: number | string;
  readonly lineStyle?: string;
  readonly lineType?: LineType;
  readonly lineWidth?: number;
  readonly marqueeBorderColor?: string;
  readonly marqueeColor?: string;
  readonly markerColor?: string;
  readonly markerDisplayed?: MarkerDisplay;
  readonly markerShape?: string;
  readonly markerSize?: number | string;
  readonly maxBarWidth?: number;
  readonly otherColor?: string;
  readonly patterns?: readonly string[];
  readonly pieFeelerColor?: string;
  /**
   * The default of 0 means a full pie without a hole.
   */
  readonly pieInnerRadius?: number;
  readonly selectedInnerColor?: string;
  readonly selectedOuterColor?: string;
  readonly selectionEffect?: 'highlight' | 'explode' | 'highlightAndExplode';
  readonly seriesEffect?: 'color' | 'pattern' | 'gradient';
  readonly shapes?: readonly string[];
  readonly sliceGaps?: number;
  /** Default labels of pie slices. */
  readonly sliceLabelType?: SliceLabelType;
  readonly stackLabelStyle?: StyleOption;
  readonly stockRangeColor?: string;
  readonly threeDEffect?: OnOff;
  readonly _scrollbarHandleColor?: string;
  readonly _scrollbarHeight?: number;
  readonly _scrollbarTrackColor?: string;
}

/** Options of the application, merged with the defaults and the chart's own state. */
export interface ChartOptions extends BaseOptions {
  type?: ChartType;
  /**
   * Must match the key under which the defaults register the skin.
   */
  skin?: string;
  /**
   * Not copied when options are cloned, like `data` and `groups`, because there can be thousands
   * of items.
   */
  series?: readonly ChartSeries[];
  groups?: readonly ChartGroup[];
  /** Set if the items come from a data provider. */
  data?: unknown;
  orientation?: 'horizontal' | 'vertical';
  stack?: OnOff;
  stackLabel?: OnOff;
  coordinateSystem?: 'cartesian' | 'polar';
  polarGridShape?: 'polygon' | 'circle';
  splitDualY?: OnOff | 'auto';
  splitterPosition?: number;
  timeAxisType?: TimeAxisType;
  sorting?: OnOff | 'ascending' | 'descending';
  otherThreshold?: number;
  initialZooming?: 'first' | 'last' | 'none';
  xAxis?: AxisOptions;
  yAxis?: AxisOptions;
  /**
   * Gets the same defaults as the y axis, plus aligned tick marks.
   */
  y2Axis?: AxisOptions;
  title?: TextOptions;
  subtitle?: TextOptions;
  footnote?: TextOptions;
  titleSeparator?: { readonly rendered?: OnOff; readonly upperColor?: string; readonly lowerColor?: string };
  emptyText?: string;
  plotArea?: {
    readonly rendered?: OnOff;
    readonly backgroundColor?: string;
    readonly borderColor?: string;
    readonly borderWidth?: number;
  };
  legend?: ChartLegendOptions;
  /**
   * `content` has the type of the chart options themselves, so an overview is configured like a
   * chart of its own.
   */
  overview?: { readonly rendered?: OnOff; readonly height?: number | string; readonly content?: ChartOptions };
  pieCenter?: PieCenterOptions;
  /**
   * Gaps in pixels for a chart of full size; smaller charts reduce them. The names are plain
   * strings, so the compiler doesn't notice a misspelled one, and a gap that isn't found counts as
   * 0.
   */
  layout?: Readonly<Record<string, number>>;
  valueFormats?: Readonly<Partial<Record<ValueKind, ValueFormat>>>;
  /** `renderer` creates the content of a tooltip. */
  tooltip?: { readonly renderer?: (context: object) => unknown };
  /**
   * May return null or undefined as well as a label, so callers can't rely on getting text.
   */
  dataLabel?: (context: object) => Label | null | undefined;
  stackLabelProvider?: (context: object) => Label | null | undefined;
  styleDefaults?: ChartStyleDefaults;

  selectionMode?: 'single' | 'multiple' | 'none';
  drilling?: OnOff | 'seriesOnly' | 'groupsOnly';
  /**
   * Concerns several series drilled at once, as with the combined slice. The event then lists
   * these series with their data and items, and the second event without a type isn't sent.
   */
  multiSeriesDrilling?: OnOff;
  dragMode?: 'user' | 'pan' | 'zoom' | 'select' | 'off';
  zoomAndScroll?: 'off' | 'live' | 'delayed' | 'liveScrollOnly' | 'delayedScrollOnly';
  zoomDirection?: 'auto' | 'x' | 'y';
  hoverBehavior?: 'dim' | 'none';
  hideAndShowBehavior?: 'withRescale' | 'withoutRescale' | 'none' | 'off';
  highlightMatch?: 'any' | 'all';
  dataCursor?: OnOff | 'auto';
  dataCursorBehavior?: 'smooth' | 'snap' | 'auto';
  /**
   * `x` is left open, so check its type before calculating with it; `y` and `y2` are numbers.
   */
  dataCursorPosition?: { readonly x?: unknown; readonly y?: number; readonly y2?: number };
  /** Updated when the user hides a category in the legend. */
  hiddenCategories?: string[];

  _averageGroupZ?: number;
  /**
   * The skin has no values for this flag and its neighbors, so they are undefined until something
   * sets them, which a truthiness test reads as false.
   */
  _duringZoomAndScroll?: boolean;
  _initialZoomed?: boolean;
  _isOverview?: boolean;
  /** True for the chart inside a spark chart. */
  _isSpark?: boolean;
  _minOverflowCoord?: number;
  _maxOverflowCoord?: number;
}
