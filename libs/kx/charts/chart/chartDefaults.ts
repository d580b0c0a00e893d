/*
 * Supplies the option values that a chart starts from and says which options must be kept by
 * reference when options are copied. One skin's values are built once, when the module loads, and
 * the constructor hands them to the base class under the skin's name. Interface colors go in as
 * CSS variables, while the series palette is literal. Two static methods work apart from any
 * instance: they turn a gap of the layout into whole pixels for a chart's current size. The
 * exported converter paths also form the base of what `getNoCloneObject` returns.
 */
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import type { AxisOptions } from '../axis/axisOptions.ts';
import type { ChartOptions, ValueKind } from './chartOptions.ts';
import { strings } from './chartTexts.ts';

/** Size of a chart below which its gaps shrink proportionally. */
const FULL_SIZE = { width: 300, height: 200 } as const;

// Colors of the page's theme, with fallbacks.
const INK = 'var(--ink, #191a25)';
const INK_2 = 'var(--ink-2, #4f546a)';
const EDGE = 'var(--edge, #7a7f96)';
const LINE = 'var(--line, #dfe2eb)';
const SKY_2 = 'var(--sky-2, #e0e4ee)';
/**
 * Also serves as the inner color of selected shapes and the lower line of the title separator, so
 * a change here reaches both.
 */
const SURFACE = 'var(--surface, #ffffff)';

/**
 * Literal colors, because lighter and darker shades are computed from them. The chart's element replaces them with the
 * theme's colors.
 */
const SERIES = ['#8a2b62', '#5e8cbf', '#191a25', '#9d8536', '#2a6f48', '#d05d7e', '#6054b3', '#3f2507'] as const;

/**
 * The size is a bare number, because "px" is added here. The color goes into the declaration as
 * text, so a `var(...)` with its fallback works as well as a literal color.
 */
const textStyle = (size: number, color: string, weight = 400) =>
  new CSSStyle(`font-size: ${size}px; font-weight: ${weight}; color: ${color};`);

/**
 * A function instead of a constant, so the three axes get separate objects and a change to the
 * defaults of one can't show up in another. The result also has room for additions: the y2 axis
 * spreads it and adds `alignTickMarks`.
 */
const createAxisDefaults = (): AxisOptions => ({
  titleStyle: textStyle(12, INK_2, 600),
  axisLine: { lineColor: EDGE, lineWidth: 1 },
  majorTick: { lineColor: LINE, lineWidth: 1, baselineColor: EDGE, baselineWidth: 1 },
  minorTick: { lineColor: LINE, lineWidth: 1, rendered: 'off' },
  tickLabel: { rendered: 'on', scaling: 'auto', style: textStyle(12, INK_2) },
});

/** Defaults of the skin "mirel". The chart's element overrides the fonts with those of the page's theme. */
const mirel: ChartOptions = {
  skin: CSSStyle.SKIN_MIREL,
  translations: strings,
  emptyText: strings.labelNoData,
  type: 'bar',
  orientation: 'vertical',
  stack: 'off',
  stackLabel: 'off',
  coordinateSystem: 'cartesian',
  polarGridShape: 'circle',
  splitDualY: 'auto',
  timeAxisType: 'disabled',
  sorting: 'off',
  otherThreshold: 0,
  initialZooming: 'none',

  selectionMode: 'none',
  drilling: 'off',
  multiSeriesDrilling: 'off',
  dragMode: 'user',
  zoomAndScroll: 'off',
  zoomDirection: 'auto',
  hoverBehavior: 'none',
  hideAndShowBehavior: 'none',
  highlightMatch: 'all',
  dataCursor: 'auto',
  dataCursorBehavior: 'auto',
  animationOnDisplay: 'none',
  animationOnDataChange: 'none',

  xAxis: createAxisDefaults(),
  yAxis: createAxisDefaults(),
  y2Axis: { ...createAxisDefaults(), alignTickMarks: 'on' },

  title: { style: textStyle(16, INK, 600), halign: 'start' },
  subtitle: { style: textStyle(12, INK_2) },
  footnote: { style: textStyle(12, INK_2), halign: 'start' },
  titleSeparator: { rendered: 'off', upperColor: LINE, lowerColor: SURFACE },
  plotArea: { rendered: 'on' },
  legend: {
    position: 'auto',
    rendered: 'auto',
    textStyle: textStyle(12, INK),
    titleStyle: textStyle(12, INK_2, 600),
  },
  overview: { rendered: 'off' },
  pieCenter: { labelStyle: textStyle(28, INK, 700) },

  styleDefaults: {
    animationDuration: 500,
    animationIndicators: 'all',
    barGapRatio: 'auto',
    barSpacing: 'auto',
    borderColor: 'auto',
    borderWidth: 'auto',
    boxPlot: { whiskerEndLength: '9px' },
    colors: SERIES,
    patterns: [
      'smallDiagonalRight',
      'smallChecker',
      'smallDiagonalLeft',
      'smallTriangle',
      'smallCrosshatch',
      'smallDiamond',
      'largeDiagonalRight',
      'largeChecker',
      'largeDiagonalLeft',
      'largeTriangle',
      'largeCrosshatch',
      'largeDiamond',
    ],
    shapes: ['circle', 'square', 'diamond', 'triangleUp', 'plus', 'triangleDown', 'star', 'human'],
    dataCursor: { lineColor: EDGE, lineWidth: 1, lineStyle: 'solid', markerDisplayed: 'on', markerSize: 9 },
    dataItemGaps: 'auto',
    dataLabelPosition: 'auto',
    _dataLabelStyle: textStyle(12, INK, 600),
    dataLabelCollision: 'fitInBounds',
    funnelBackgroundColor: SKY_2,
    groupSeparators: { rendered: 'on', color: LINE },
    hoverBehaviorDelay: 200,
    lineStyle: 'solid',
    lineType: 'auto',
    lineWidth: 2.5,
    markerDisplayed: 'auto',
    markerShape: 'auto',
    markerSize: 9,
    marqueeBorderColor: EDGE,
    marqueeColor: 'rgba(138,43,98,0.12)',
    maxBarWidth: 28,
    otherColor: EDGE,
    pieFeelerColor: EDGE,
    pieInnerRadius: 0,
    selectedInnerColor: SURFACE,
    selectedOuterColor: INK,
    selectionEffect: 'highlight',
    seriesEffect: 'color',
    stackLabelStyle: textStyle(12, INK, 600),
    stockRangeColor: EDGE,
    threeDEffect: 'off',
    _scrollbarHandleColor: EDGE,
    _scrollbarHeight: 4,
    _scrollbarTrackColor: SKY_2,
  },

  layout: {
    outerGapWidth: 4,
    outerGapHeight: 4,
    titleSubtitleGapWidth: 12,
    titleSubtitleGapHeight: 4,
    titleSeparatorGap: 8,
    titlePlotAreaGap: 12,
    footnoteGap: 8,
    verticalAxisGap: 8,
    legendGapWidth: 16,
    legendGapHeight: 12,
    tickLabelGapHeight: 6,
    tickLabelGapWidth: 8,
  },
};

/**
 * Kinds whose converter gets an entry in `converterPaths`. The type rejects a misspelled name but
 * doesn't report a missing one, so a new kind with a converter has to be added here by hand.
 */
const kinds: readonly ValueKind[] = [
  'close',
  'high',
  'label',
  'low',
  'open',
  'q1',
  'q2',
  'q3',
  'targetValue',
  'value',
  'volume',
  'x',
  'y',
  'y2',
  'z',
];
/**
 * `true` marks the end of a path: the value found there is kept as it is, while the objects around
 * it, such as `tickLabel`, can still be copied. The three axes share this constant, so it must not
 * be changed in place.
 */
const axisConverterPaths = { tickLabel: { converter: true } } as const;

/** Converters are objects with methods, and copies of them wouldn't work. */
export const converterPaths: NoClonePaths = {
  pieCenter: { converter: true },
  xAxis: axisConverterPaths,
  yAxis: axisConverterPaths,
  y2Axis: axisConverterPaths,
  valueFormats: Object.fromEntries(kinds.map((kind) => [kind, { converter: true }])),
};

/**
 * Lists just the two methods that the gap calculation needs, so the static methods accept any
 * object that has them, not only a chart.
 */
type Sized = { getWidth(): number; getHeight(): number };

/**
 * Joins the skin's values with the chart's copying rules. Instances share the same `mirel` object,
 * since it belongs to the module.
 */
export class ChartDefaults extends BaseComponentDefaults<ChartOptions> {
  constructor(context?: Pick<Context, 'dataProviderProps'>) {
    // The shorthand makes the constant's name the key of the skin, so renaming the constant would
    // also rename the skin.
    super({ mirel }, context);
  }

  /** Returns a gap of the layout in pixels, reduced in small charts. */
  static getGapWidth(chart: Sized, gap = 0): number {
    // For a gap of 12, a chart 150 wide gives 12 * 0.5 = 6, and one 600 wide gives 12, because the
    // factor stops at 1. Rounding up keeps a small gap visible: 4 at a width of 60 is 0.8 and
    // becomes 1.
    return Math.ceil(gap * Math.min(1, chart.getWidth() / FULL_SIZE.width));
  }

  /**
   * Counterpart for vertical gaps, which depend on the height alone, so a wide but low chart
   * shrinks these and keeps its horizontal ones. A gap missing from the layout counts as 0.
   */
  static getGapHeight(chart: Sized, gap = 0): number {
    // At a height of 100 the factor is 0.5, so a gap of 12 becomes 6 and one of 5 becomes 3.
    return Math.ceil(gap * Math.min(1, chart.getHeight() / FULL_SIZE.height));
  }

  /**
   * Builds a new object with every call, so `converterPaths` stays unchanged. `true` at the top
   * level covers the whole option, including everything nested in it. Code that receives these
   * options therefore must not modify the items in place, or it would modify the application's
   * data.
   */
  override getNoCloneObject(): NoClonePaths {
    // Data can have thousands of items, so it isn't copied.
    return { ...converterPaths, data: true, series: true, groups: true };
  }
}
