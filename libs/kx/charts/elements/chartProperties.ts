/*
 * Defines the `kx-chart` element by handing `element` a tag name, a table of property descriptors,
 * and the methods, events and slots. Small descriptors come first and are combined into larger
 * ones: line options go into the axis parts, the axis parts into the value axis, and that into the
 * three axes of the chart. Everything is built once, when the module loads, so a change to a
 * shared descriptor reaches each property that uses it. Types imported from the chart and axis
 * options tie the descriptors to the options at compile time only.
 */
import { element } from '../../elements/element.ts';
import { anything, either, list, number, object, oneOf, onlyBound, record, string } from '../../elements/property.ts';
import { plxMethods, plxProperties } from '../../plx/base/index.ts';
import type { DataProvider } from '../../providers/contract.ts';
import type { ChartGroup, OnOff, ReferenceObject, ValueConverter } from '../axis/axisOptions.ts';
import type { ChartOptions, ChartSeries, ChartStyleDefaults, SliceLabelType } from '../chart/chartOptions.ts';
import { strings } from '../chart/chartTexts.ts';

/**
 * The states are strings, and 'off' is truthy in JavaScript. Code that reads such a property must
 * compare it with 'on' or 'off' and not test it like a boolean.
 */
const onOff = oneOf('on', 'off');
/**
 * Kept apart from `onOff` because the third state is accepted for some parts only: the ticks of an
 * axis take 'auto', for example, while its axis line and tick labels don't.
 */
const onOffAuto = oneOf('on', 'off', 'auto');
/**
 * Takes both forms, so 40 and '25%' each fit the declared types.
 */
const size = either(string, number);
/**
 * Carries no description of its content, so a misspelled style name inside it can't be noticed
 * from this table.
 */
const style = anything();
/**
 * Takes a single converter. The tick labels of an axis declare their own descriptor instead of
 * this one, because they also accept a list of converters.
 */
const converter = object<ValueConverter>();
/**
 * Has no default here, unlike the descriptor with the same names for gauges, which falls back to
 * 'none'.
 */
const animation = oneOf('auto', 'alphaFade', 'slideToLeft', 'slideToRight', 'zoom', 'none');
/**
 * Shared by the title, the subtitle and the footnote, so an option added here appears on all
 * three.
 */
const text = record({ text: string, style, halign: string });

/**
 * A plain object and not a `record`, so that its entries can be spread into the records of the
 * axis line and the ticks, next to the options that only those have.
 */
const line = { lineColor: string, lineWidth: number, lineStyle: string };
/**
 * Also left as a plain object for spreading. The limits `min`, `max`, `viewportMin` and
 * `viewportMax` may be numbers or strings; that union is a type argument, which is erased at run
 * time.
 */
const axis = {
  title: string,
  titleStyle: style,
  rendered: onOff,
  size,
  maxSize: size,
  axisLine: record({ ...line, rendered: onOff }),
  majorTick: record({
    ...line,
    rendered: onOffAuto,
    baselineColor: string,
    baselineWidth: number,
    baselineStyle: string,
  }),
  minorTick: record({ ...line, rendered: onOffAuto }),
  tickLabel: record({
    converter: anything<ValueConverter | readonly ValueConverter[]>(),
    position: oneOf('inside', 'outside'),
    rendered: onOff,
    rotation: oneOf('auto', 'none'),
    scaling: string,
    style,
  }),
  referenceObjects: list(object<ReferenceObject>()),
  viewportMin: anything<number | string>(),
  viewportMax: anything<number | string>(),
  min: anything<number | string>(),
  max: anything<number | string>(),
};
/**
 * Adds the options of a numeric scale. The x axis is built from this object as well, so an option
 * added here appears on all three axes. In contrast to `min` and `max`, `dataMin` and `dataMax`
 * are declared as numbers only.
 */
const valueAxis = {
  ...axis,
  baselineScaling: oneOf('zero', 'min'),
  dataMin: number,
  dataMax: number,
  minStep: number,
  minorStep: number,
  scale: oneOf('linear', 'log'),
  step: number,
};

/** Leaves out internal options, such as `_dataLabelStyle`. */
type PublicName<Name> = Exclude<Name, `_${string}`>;

/**
 * Used for most entries of `valueFormats`. The entries `group` and `series` have smaller records
 * of their own without a converter or scaling, and `series` takes a single string as its tooltip
 * label, not a list.
 */
const valueFormat = record({
  converter,
  scaling: string,
  tooltipDisplay: onOffAuto,
  tooltipLabel: either(string, list(string)),
});

/**
 * The `satisfies` clause on `styleDefaults` makes the compiler reject a missing or unknown name,
 * so a public option added to `ChartStyleDefaults` must be added here too; names that start with
 * an underscore are exempt. The entries of `translations` come from the keys of `strings`, so a
 * new chart text needs no change here. Selection, hidden and highlighted categories start as empty
 * lists and are marked for writeback, as is the data cursor position. `plxProperties` is spread
 * first, so a property of the same name further down would replace the shared one.
 */
export const kxChart = element(
  'kx-chart',
  {
    ...plxProperties,
    type: string.as<NonNullable<ChartOptions['type']>>(),
    /** Name by which a template in the slot "itemTemplate" refers to its row. */
    as: string.or(''),
    /** Rows that the "itemTemplate" turns into items. */
    data: object<DataProvider>(),
    series: anything<readonly ChartSeries[]>(),
    groups: anything<readonly ChartGroup[]>(),

    orientation: oneOf('horizontal', 'vertical'),
    stack: onOff,
    stackLabel: onOff,
    stackLabelProvider: onlyBound<ChartOptions['stackLabelProvider']>(),
    dataLabel: onlyBound<ChartOptions['dataLabel']>(),
    coordinateSystem: oneOf('polar', 'cartesian'),
    polarGridShape: oneOf('polygon', 'circle'),
    splitDualY: onOffAuto,
    splitterPosition: number,
    timeAxisType: oneOf('enabled', 'mixedFrequency', 'skipGaps', 'disabled', 'auto'),
    sorting: oneOf('ascending', 'descending', 'on', 'off'),
    otherThreshold: number,
    initialZooming: oneOf('first', 'last', 'none'),

    xAxis: record({ ...valueAxis, viewportStartGroup: anything(), viewportEndGroup: anything() }),
    yAxis: record(valueAxis),
    y2Axis: record({ ...valueAxis, alignTickMarks: onOff, position: string }),
    title: text,
    subtitle: text,
    footnote: text,
    titleSeparator: record({ rendered: onOff, upperColor: string, lowerColor: string }),
    emptyText: string,
    plotArea: record({ rendered: onOff, backgroundColor: string, borderColor: string, borderWidth: number }),
    legend: record({
      rendered: onOffAuto,
      position: oneOf('start', 'end', 'bottom', 'top', 'auto'),
      sections: list(object()),
      title: string,
      titleHalign: string,
      titleStyle: style,
      textStyle: style,
      size,
      maxSize: size,
      scrolling: oneOf('off', 'asNeeded'),
      symbolHeight: number,
      symbolWidth: number,
    }),
    overview: record({ rendered: onOff, height: size, content: object<ChartOptions>() }),
    pieCenter: record({
      converter,
      label: size,
      labelStyle: style,
      renderer: onlyBound<(context: object) => unknown>(),
      scaling: string,
    }),
    valueFormats: record({
      close: valueFormat,
      group: record({ tooltipDisplay: onOffAuto, tooltipLabel: either(string, list(string)) }),
      high: valueFormat,
      label: valueFormat,
      low: valueFormat,
      open: valueFormat,
      q1: valueFormat,
      q2: valueFormat,
      q3: valueFormat,
      series: record({ tooltipDisplay: onOffAuto, tooltipLabel: string }),
      targetValue: valueFormat,
      value: valueFormat,
      volume: valueFormat,
      x: valueFormat,
      y: valueFormat,
      y2: valueFormat,
      z: valueFormat,
    }),
    tooltip: record({ renderer: onlyBound<(context: object) => unknown>() }),
    styleDefaults: record({
      animationDuration: number,
      animationIndicators: oneOf('none', 'all'),
      barGapRatio: anything<number | 'auto'>(),
      barSpacing: oneOf('pixel', 'subpixel', 'auto'),
      borderColor: string,
      borderWidth: anything<number | 'auto'>(),
      boxPlot: object(),
      colors: list(string),
      dataCursor: object(),
      dataItemGaps: size,
      dataLabelCollision: string,
      dataLabelPosition: anything(),
      dataLabelStyle: style,
      funnelBackgroundColor: string,
      groupSeparators: record({ rendered: onOff, color: string }),
      hoverBehaviorDelay: number,
      lineStyle: string,
      lineType: string,
      lineWidth: number,
      markerColor: string,
      markerDisplayed: onOffAuto,
      markerShape: string,
      markerSize: number,
      marqueeBorderColor: string,
      marqueeColor: string,
      maxBarWidth: number,
      otherColor: string,
      patterns: list(string),
      pieFeelerColor: string,
      pieInnerRadius: number,
      selectedInnerColor: string,
      selectedOuterColor: string,
      selectionEffect: oneOf('explode', 'highlightAndExplode', 'highlight'),
      seriesEffect: oneOf('color', 'pattern', 'gradient'),
      shapes: list(string),
      sliceGaps: number,
      sliceLabelType: string.as<SliceLabelType>(),
      stackLabelStyle: style,
      stockRangeColor: string,
      threeDEffect: onOff.as<OnOff>(),
    } satisfies Record<PublicName<keyof ChartStyleDefaults>, unknown>),

    selection: list(anything()).or([]).writeback(),
    selectionMode: oneOf('none', 'single', 'multiple'),
    hiddenCategories: list(string).or([]).writeback(),
    highlightedCategories: list(string).or([]).writeback(),
    highlightMatch: oneOf('any', 'all'),
    hideAndShowBehavior: oneOf('withRescale', 'withoutRescale', 'none'),
    hoverBehavior: oneOf('dim', 'none'),
    drilling: oneOf('on', 'seriesOnly', 'groupsOnly', 'off'),
    multiSeriesDrilling: onOff,
    dragMode: oneOf('pan', 'zoom', 'select', 'off', 'user'),
    zoomAndScroll: oneOf('delayedScrollOnly', 'liveScrollOnly', 'delayed', 'live', 'off'),
    zoomDirection: oneOf('x', 'y', 'auto'),
    dataCursor: onOffAuto,
    dataCursorBehavior: oneOf('smooth', 'snap', 'auto'),
    dataCursorPosition: record({ x: anything(), y: number, y2: number }).writeback(),
    dnd: object(),
    animationOnDisplay: animation,
    animationOnDataChange: animation,
    translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
  },
  {
    methods: plxMethods,
    events: [
      'kxDrill',
      'kxGroupDrill',
      'kxItemDrill',
      'kxMultiSeriesDrill',
      'kxSelectInput',
      'kxSeriesDrill',
      'kxViewportChange',
      'kxViewportChangeInput',
    ],
    slots: ['itemTemplate', 'seriesTemplate', 'groupTemplate', 'tooltipTemplate', 'pieCenterTemplate'],
  },
);
