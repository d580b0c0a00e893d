/*
 * Stacks the visible series from the base to the top of a pyramid that fills the given space. Gaps
 * are measured along the height and based on the count of all series. The slices are built in
 * coordinates that start at 0, and the plot area is then moved to the space.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { Chart } from '../chart.ts';
import { getSeriesCount } from '../data/items.ts';
import { getDataItemGaps } from '../style/colors.ts';
import { PyramidSlice } from './pyramidSlice.ts';
import { getSliceValues, renderSlices } from './renderSlices.ts';
import { getPyramidShares, getSliceGap } from './shares.ts';

const _DEFAULT_GAP_RATIO = 1 / 70;

/** Draws a slice for each series, with the first one at the base. */
export function renderPyramid(chart: Chart, container: Container, space: Rectangle): void {
  const seriesCount = getSeriesCount(chart);
  const geometry = {
    pyramidWidth: space.w,
    pyramidHeight: space.h,
    gap: getSliceGap(getDataItemGaps(chart), space.h, seriesCount, _DEFAULT_GAP_RATIO),
    seriesCount,
    isRightToLeft: Agent.isRightToLeft(chart.getCtx()),
  };
  // The index counts the slices that are really drawn below this one, so a series without a
  // positive value doesn't raise the ones above it.
  const slices = getPyramidShares(getSliceValues(chart)).map((share, numDrawnSeries) => ({
    series: share.series,
    slice: new PyramidSlice(chart, share, { ...geometry, numDrawnSeries }),
  }));
  renderSlices(chart, container, space, slices)?.setTranslate(space.x, space.y);
}
