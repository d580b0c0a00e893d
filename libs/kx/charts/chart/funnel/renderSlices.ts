import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Chart } from '../chart.ts';
import { getSeriesIndices, getVal } from '../data/items.ts';
import { getInitialSelection } from '../data/selection.ts';
import { isDataItemRendered } from '../data/series.ts';
import { ChartObjPeer } from '../interaction/chartObjPeer.ts';
import { setInitialSelection } from '../interaction/eventUtils.ts';
import { renderEmptyText } from '../renderer/emptyText.ts';
import type { SliceValue } from './shares.ts';
import type { SliceFace } from './sliceFace.ts';

/** Returns the values of the visible series. Funnels and pyramids only use the first group. */
export function getSliceValues(chart: Chart): readonly SliceValue[] {
  return getSeriesIndices(chart)
    .filter((series) => isDataItemRendered(chart, series, 0))
    .map((series) => ({ series, value: getVal(chart, series, 0) }));
}

/** Adds the slices to a new plot area. If there are none, shows a text instead and returns undefined. */
export function renderSlices(
  chart: Chart,
  container: Container,
  space: Rectangle,
  slices: readonly { readonly series: number; readonly slice: SliceFace }[],
): Container | undefined {
  if (slices.length === 0) {
    renderEmptyText(chart, container, space);
    return undefined;
  }
  const plotArea = new Container(chart.getCtx());
  container.addChild(plotArea);
  chart.setPlotArea(plotArea);
  for (const { series, slice } of slices) {
    plotArea.addChild(slice);
    ChartObjPeer.associate(slice, chart, series, 0);
  }
  setInitialSelection(chart, getInitialSelection(chart));
  const { highlightedCategories = [] } = chart.getOptions();
  if (highlightedCategories.length > 0) chart.highlight(highlightedCategories);
  return plotArea;
}
