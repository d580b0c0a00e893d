/*
 * Lays out the slices in a horizontal coordinate system, whatever the orientation of the chart,
 * and turns the result into place at the end. The values and targets of the visible series become
 * shares, each share becomes a slice, and the slices go into a new plot area. The matrix of that
 * plot area is set last, and only if there was something to draw.
 */
import { Matrix } from '../../../plx/geom/matrix.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { Chart } from '../chart.ts';
import { getSeriesCount, getTargetVal } from '../data/items.ts';
import { getDataItemGaps } from '../style/colors.ts';
import { FunnelSlice } from './funnelSlice.ts';
import { getSliceValues, renderSlices } from './renderSlices.ts';
import { getFunnelShares, getSliceGap } from './shares.ts';
import { is3D } from './sliceLook.ts';

/** Size of a gap, as a share of the funnel's length. */
const _DEFAULT_3D_GAP_RATIO = 1 / 36;
const _DEFAULT_2D_GAP_RATIO = 1 / 70;

/** Moves the funnel to its place. A vertical funnel is drawn horizontally and then rotated. */
function placeFunnel(
  plotArea: Container,
  { x, y, w, h }: Rectangle,
  isHorizontal: boolean,
  isRightToLeft: boolean,
): void {
  const rotation = isRightToLeft ? -Math.PI / 2 : Math.PI / 2;
  // Before the rotation, a vertical funnel is h long and w broad, so its center is at (h / 2, w /
  // 2). Moving that point to the origin first makes the funnel turn about its own center.
  const matrix = isHorizontal
    ? new Matrix().translate(x, y)
    : new Matrix()
        .translate(-h / 2, -w / 2)
        .rotate(rotation)
        .translate(x + w / 2, y + h / 2);
  plotArea.setMatrix(matrix);
}

/** Draws a slice for each series, with the first one at the wide end. */
export function renderFunnel(chart: Chart, container: Container, space: Rectangle): void {
  const isHorizontal = chart.getOptions().orientation === 'horizontal';
  const isRightToLeft = Agent.isRightToLeft(chart.getCtx());
  const [funnelWidth, funnelHeight] = isHorizontal ? [space.w, space.h] : [space.h, space.w];
  const ratio = is3D(chart) ? _DEFAULT_3D_GAP_RATIO : _DEFAULT_2D_GAP_RATIO;
  // With five series, a gap setting of 0.5 and a length of 700, a flat funnel gets gaps of 0.5 *
  // 700 / 70 = 5.
  const gap = getSliceGap(getDataItemGaps(chart), funnelWidth, getSeriesCount(chart), ratio);
  const geometry = { funnelWidth, funnelHeight, gap, isRightToLeft };
  const values = getSliceValues(chart).map((slice) => ({ ...slice, target: getTargetVal(chart, slice.series, 0) }));
  const slices = getFunnelShares(values).map((share) => ({
    series: share.series,
    slice: new FunnelSlice(chart, share, geometry),
  }));
  const plotArea = renderSlices(chart, container, space, slices);
  if (plotArea) placeFunnel(plotArea, space, isHorizontal, isRightToLeft);
}
