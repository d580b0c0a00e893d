/*
 * Builds the list of legend entries for a chart from its series and reference objects. Each
 * visible series becomes an entry by merging its look (line, box plot or marker) with its id,
 * label, color and drilling state. Reference objects with a text that opt in are turned into
 * entries of the same shape, so the legend needn't tell them apart. Nothing is stored here: each
 * call reads the current chart again.
 */
import type { LegendItem } from '../../legend/legendOptions.ts';
import { isHorizontal, isPie, isScatterBubble } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getSeriesIndices, getSeriesItem, getSeriesLabel } from '../data/items.ts';
import { getRefObjCategories, getRefObjColor, getRefObjs, getRefObjType } from '../data/referenceObjects.ts';
import { getCategories, getSeriesType, isSeriesDrillable } from '../data/series.ts';
import { getRenderedSeriesIndices, hasOtherSeries, OTHER_ID } from '../data/shares.ts';
import { getBorderColor, getColor, getPattern, getUserBorderWidth } from '../style/colors.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getLineStyle, getLineType } from '../style/lines.ts';
import { getMarkerShape } from '../style/markers.ts';

/** Line width in the legend, which fits next to the squares of other series. */
const LINE_WIDTH = 3;

/**
 * The type decides which fields are set: a drawn line gets a line sample, a box plot its own
 * symbol, and everything else a marker with an optional pattern and border.
 */
function getLook(chart: ChartView, series: number): Partial<LegendItem> {
  const type = getSeriesType(chart, series);
  const { className, svgClassName, style, svgStyle } = getSeriesItem(chart, series) ?? {};
  const customStyle = {
    ...((className || svgClassName) && { className: className || svgClassName }),
    ...((style ?? svgStyle) && { style: style ?? svgStyle }),
  };
  // A line series whose line type is "none" shows no line in the chart, so it falls through to the
  // marker below.
  if (type === 'line' && getLineType(chart, series) !== 'none') {
    return { ...customStyle, type: 'line', lineWidth: LINE_WIDTH, lineStyle: getLineStyle(chart, series) };
  }
  if (type === 'boxPlot') return { type: isHorizontal(chart) ? '_horizontalBoxPlot' : '_verticalBoxPlot' };
  // The border width only counts together with a border color, and is 1 if the user set none.
  const [pattern, borderColor] = [getPattern(chart, series), getBorderColor(chart, series)];
  return {
    ...customStyle,
    markerShape: isScatterBubble(chart) || type === 'line' ? getMarkerShape(chart, series) : 'square',
    ...(pattern && { pattern }),
    ...(borderColor && { borderColor, _borderWidth: getUserBorderWidth(chart, series) ?? 1 }),
  };
}

/**
 * The id is the first category of the series.
 */
function getSeriesEntry(chart: ChartView, series: number): LegendItem {
  const { shortDesc } = getSeriesItem(chart, series) ?? {};
  return {
    ...getLook(chart, series),
    id: getCategories(chart, series)[0],
    text: getSeriesLabel(chart, series),
    color: getColor(chart, series),
    drilling: isSeriesDrillable(chart, series) ? 'on' : 'off',
    ...(shortDesc && { shortDesc }),
  };
}

/**
 * Reference objects are left out unless `displayInLegend` is "on", whereas series are shown unless
 * theirs is "off".
 */
function getReferenceEntries(chart: ChartView): LegendItem[] {
  return getRefObjs(chart)
    .filter(({ displayInLegend, text }) => displayInLegend === 'on' && text)
    .map((object) => ({
      ...(getRefObjType(object) === 'line'
        ? { type: 'line', lineWidth: LINE_WIDTH, lineStyle: object.lineStyle ?? 'solid' }
        : { markerShape: 'square' }),
      id: getRefObjCategories(object)[0],
      text: object.text ?? '',
      color: getRefObjColor(object),
      ...(object.shortDesc && { shortDesc: object.shortDesc }),
    }));
}

/** Returns an entry for each series, in drawing order, followed by the reference objects. */
export function getLegendItems(chart: ChartView): readonly LegendItem[] {
  // A pie lists its rendered series; other charts list all indices.
  const indices = isPie(chart) ? getRenderedSeriesIndices(chart) : getSeriesIndices(chart);
  const items = indices
    .filter((series) => getSeriesItem(chart, series)?.displayInLegend !== 'off')
    .map((series) => getSeriesEntry(chart, series));
  // The combined slice has no series of its own, so its entry is put together by hand, after the
  // real series.
  if (isPie(chart) && hasOtherSeries(chart)) {
    const { otherColor } = getStyleDefaults(chart);
    const text = chart.getOptions().translations?.labelOther ?? '';
    items.push({ id: OTHER_ID, text, markerShape: 'square', ...(otherColor && { color: otherColor }) });
  }
  return [...items, ...getReferenceEntries(chart)];
}
