import { TextUtils } from '../../../../plx/text/textUtils.ts';
import type { PlotPoint } from '../../contract.ts';
import type { PieChart } from '../pieChart.ts';
import { getMiddleAngle, reflectAngleOverYAxis } from '../pieGeometry.ts';
import type { PieSlice } from '../pieSlice.ts';
import { createInsideLabel } from './createLabel.ts';
import { _isTextLabel } from './sliceTexts.ts';

const PADDING = 3;
/**
 * Minimum length of a slice's rim, in pixels. Shorter ones have no room for text, and trying would be slow with
 * hundreds of slices.
 */
const SMALLEST_RIM = 8;

/** Returns the center of a label between the hole and the rim. It's nearer to the rim if the slice is pointed. */
function getAnchor(slice: PieSlice, isAlone: boolean): PlotPoint {
  const geometry = slice.getPieChart().getGeometry();
  if (isAlone) return { x: geometry.cx, y: geometry.cy };
  const inner = geometry.innerRadius / geometry.radiusX;
  const share = Math.max(0.45, 0.65 - 0.45 * inner);
  return reflectAngleOverYAxis(geometry, getMiddleAngle(slice.getSpan()), inner + (1 - inner) * share);
}

/** Returns how far a line of text of this height can extend to both sides within the slice. */
function getRoom(slice: PieSlice, { x, y }: PlotPoint, height: number): readonly [left: number, right: number] {
  const hasRoomAt = (edge: number) => slice.contains(edge, y - height / 2) && slice.contains(edge, y + height / 2);
  let [left, right] = [x, x];
  while (hasRoomAt(left)) left--;
  while (hasRoomAt(right)) right++;
  return [Math.ceil(left + PADDING), Math.floor(right - PADDING)];
}

function layoutLabel(pie: PieChart, slice: PieSlice, isAutomatic: boolean, isAlone: boolean): void {
  const label = createInsideLabel(slice);
  if (!label) return;
  const anchor = getAnchor(slice, isAlone);
  const { w, h } = label.getDimensions();
  label.alignCenter();
  label.alignMiddle();
  label.setX(anchor.x).setY(anchor.y);
  const [left, right] = getRoom(slice, anchor, h);
  let availableWidth = 2 * Math.min(anchor.x - left, right - anchor.x);
  if (availableWidth < w) {
    label.setX((left + right) / 2);
    availableWidth = right - left;
  }
  if (isAutomatic && pie.getSeriesLabelPos(slice.getSeriesIndex()) !== 'center') {
    if (w < availableWidth) slice.setSliceLabel(label);
    return;
  }
  const text = label.getTextString();
  const minChars = _isTextLabel(slice, text) ? 1 : text.length;
  if (TextUtils.fitText(label, availableWidth, h, pie, minChars)) slice.setSliceLabel(label);
}

/** Omits labels without enough room, so that the layout outside of the pie can place them. */
export function _layoutInsideLabels(pie: PieChart, isAutomatic: boolean): void {
  const slices = pie.__getSlices();
  for (const slice of slices) {
    const position = pie.getSeriesLabelPos(slice.getSeriesIndex());
    if (position === 'none' || position === 'outsideSlice') continue;
    if ((slice.getSpan().extent / 180) * Math.PI * pie.getGeometry().radiusX < SMALLEST_RIM) continue;
    layoutLabel(pie, slice, isAutomatic, slices.length === 1);
  }
}
