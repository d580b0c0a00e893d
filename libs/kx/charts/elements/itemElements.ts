/*
 * Declares the tags and property types of four elements that carry settings for parts of a chart.
 * Property sets that several elements share are spread into their definitions, so a change to one
 * of these sets reaches more than one tag. The loop at the end registers the tags as soon as the
 * module is loaded, which is why the chart widgets import it without using a name from it. The
 * global declaration gives the same tags their types in DOM calls such as `querySelector`.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, either, list, number, oneOf, record, string } from '../../elements/property.ts';
import { register } from '../../widget/bridge/customElementBridge.ts';

const text = either(string, number);
const onOff = oneOf('on', 'off', 'auto');
const drilling = oneOf('on', 'off', 'inherit');
/**
 * Separate from `look`, because spark chart items accept a class and a style but not the other
 * settings there.
 */
const classAndStyle = { svgClassName: string, svgStyle: anything() };

const marker = {
  markerDisplayed: onOff,
  markerShape: string,
  markerSize: number,
  source: string,
  sourceHover: string,
  sourceHoverSelected: string,
  sourceSelected: string,
};

const look = {
  ...marker,
  ...classAndStyle,
  borderColor: string,
  borderWidth: number,
  color: string,
  pattern: string,
  boxPlot: record({ medianStyle: anything(), q2Color: string, q3Color: string, whiskerEndLength: text }),
};

// Templates use these elements to describe the items of a chart. No instances are ever created.

export const kxChartItem = element('kx-chart-item', {
  ...look,
  groupId: anything(),
  seriesId: anything(),
  value: number,
  x: anything(),
  y: number,
  z: number,
  low: number,
  high: number,
  open: number,
  close: number,
  q1: number,
  q2: number,
  q3: number,
  volume: number,
  targetValue: number,
  items: list(anything()),
  label: anything(),
  labelPosition: anything(),
  labelStyle: anything(),
  categories: list(string),
  drilling,
  shortDesc: anything(),
});

export const kxChartSeries = element('kx-chart-series', {
  ...look,
  name: string,
  type: oneOf('bar', 'line', 'area', 'lineWithArea', 'candlestick', 'boxPlot', 'auto'),
  areaColor: string,
  areaSvgClassName: string,
  areaSvgStyle: anything(),
  assignedToY2: oneOf('on', 'off'),
  categories: list(string),
  displayInLegend: onOff,
  drilling,
  lineStyle: oneOf('solid', 'dashed', 'dotted'),
  lineType: string,
  lineWidth: number,
  markerColor: string,
  markerSvgClassName: string,
  markerSvgStyle: anything(),
  pieSliceExplode: number,
  shortDesc: string,
  stackCategory: string,
});

export const kxChartGroup = element('kx-chart-group', {
  name: text,
  drilling,
  labelStyle: anything(),
  shortDesc: string,
});

/**
 * Doesn't spread `marker`: here `markerDisplayed` has no 'auto', and there are no image sources
 * for markers.
 */
export const kxSparkChartItem = element('kx-spark-chart-item', {
  ...classAndStyle,
  borderColor: string,
  color: string,
  date: anything(),
  value: number,
  low: number,
  high: number,
  markerDisplayed: oneOf('on', 'off'),
  markerShape: string,
  markerSize: number,
});

// Passes only the tag and its metadata, with no widget class, unlike the charts themselves, which
// go through `defineWidget`.
for (const { tag, metadata } of [kxChartItem, kxChartSeries, kxChartGroup, kxSparkChartItem])
  register(tag, { metadata });

declare global {
  interface HTMLElementTagNameMap {
    'kx-chart-item': ElementOf<typeof kxChartItem>;
    'kx-chart-series': ElementOf<typeof kxChartSeries>;
    'kx-chart-group': ElementOf<typeof kxChartGroup>;
    'kx-spark-chart-item': ElementOf<typeof kxSparkChartItem>;
  }
}
