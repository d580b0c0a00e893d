/*
 * Settles the border and the selection look of a slice. Both functions read the style of a series
 * at group index 0, so a slice stands for the first item of its series. Whether the chart is 3D
 * decides if a border appears without a configured color.
 */
import { Stroke } from '../../../plx/scene/stroke.ts';
import type { ChartView } from '../contract.ts';
import { applyCustomStyle } from '../shapes/look.ts';
import {
  getBorderColor,
  getDefaultBorderWidth,
  getSelectedInnerColor,
  getSelectedOuterColor,
  getUserBorderWidth,
  isSelectable,
} from '../style/colors.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { getMarkerClassName, getMarkerStyle } from '../style/markers.ts';
import type { SliceFace } from './sliceFace.ts';

const _BORDER_COLOR = '#FFFFFF';

export const is3D = (chart: ChartView) => getStyleDefaults(chart).threeDEffect === 'on';

/** Flat slices only have a border if the application sets one. */
export function getSliceStroke(chart: ChartView, series: number): Stroke | undefined {
  const color = getBorderColor(chart, series, 0) ?? (is3D(chart) ? _BORDER_COLOR : undefined);
  // A border width alone draws nothing on a flat slice: without a color the function ends here,
  // before any width is read.
  if (!color) return undefined;
  return new Stroke(color, 1, getUserBorderWidth(chart, series, 0) ?? getDefaultBorderWidth(chart, series, 0));
}

/** Sets the look of the face that shows the value and can be selected. */
export function styleDataFace(chart: ChartView, series: number, face: SliceFace, color: string): void {
  applyCustomStyle(face, getMarkerClassName(chart, series, 0), getMarkerStyle(chart, series, 0));
  face.setFrameColors(color, getSelectedInnerColor(chart), getSelectedOuterColor(chart));
  if (isSelectable(chart, series, 0)) face.setSelectable(true);
}
