import type { MultilineText } from '../../../../plx/text/multilineText.ts';
import type { PieChart } from '../pieChart.ts';
import { _adjustForDepth, getMiddleAngle, reflectAngleOverYAxis } from '../pieGeometry.ts';
import type { PieSlice } from '../pieSlice.ts';
import { createOutsideLabel } from './createLabel.ts';
import {
  _calculateFeeler,
  _columnLabels,
  _refineInitialLayout,
  getMaxLabelWidth,
  isOnLeft,
  PieLabelInfo,
  type Side,
} from './labelColumns.ts';
import { _isTextLabel } from './sliceTexts.ts';

/** Distance of a label from the center, relative to the radius. */
const _OUTSIDE_LABEL_DISTANCE = 1.05;
const _MAX_LINES_PER_LABEL = 3;
/** Gap between the last label on one side and the first on the other, above or below the center of the pie. */
const SIDE_GAP = 6;
/** Space below labels with several lines. Without it, the lines could be mistaken for separate labels. */
const MARGIN = 4;
const BOTH_HALVES = { upper: true, lower: true };

class SliceLabelInfo extends PieLabelInfo {
  constructor(
    readonly slice: PieSlice,
    readonly sliceLabel: MultilineText,
    angle: number,
  ) {
    super(angle);
  }

  isText(): boolean {
    return _isTextLabel(this.slice, this.sliceLabel.getTextString());
  }

  /** Breaks the text into lines, and stores its size. Returns false if the text can't be shown. */
  measure(maxWidth: number, maxLines: number): boolean {
    const text = this.sliceLabel;
    text.setMaxLines(maxLines);
    const isShown = text.wrapText(maxWidth, Number.POSITIVE_INFINITY, 1, !this.isText());
    if (!isShown || (text.isTruncated() && !this.isText())) return false;
    const { w, h } = text.getDimensions();
    this.width = w;
    this.initialNumLines = text.getLineCount();
    this.height = h + (this.initialNumLines > 1 ? MARGIN : 0);
    return w > 0 && h > 0;
  }

  override fitColumn(width: number): void {
    this.measure(width, _MAX_LINES_PER_LABEL);
  }
}

const isInFrame = ({ y, height }: PieLabelInfo, { frame }: Side) => y >= frame.y && y + height <= frame.y + frame.h;

/** Places the label next to its slice. Undefined if there isn't enough room. */
function placeNextToSlice(pie: PieChart, slice: PieSlice, side: Side, isAlone: boolean): SliceLabelInfo | undefined {
  const sliceLabel = createOutsideLabel(slice);
  if (!sliceLabel) return undefined;
  const geometry = pie.getGeometry();
  const angle = (getMiddleAngle(slice.getSpan()) + 360) % 360;
  const label = new SliceLabelInfo(slice, sliceLabel, angle);
  const anchor = reflectAngleOverYAxis(geometry, angle, _OUTSIDE_LABEL_DISTANCE);
  if (!label.measure(getMaxLabelWidth(side, anchor.x), _MAX_LINES_PER_LABEL)) return undefined;
  const isBeside = angle < 15 || angle > 345 || (angle > 165 && angle < 195);
  const x = anchor.x + (isBeside ? 0.2 * label.height * (side.isLeft ? -1 : 1) : 0);
  // Further away from the slice there is less room, so the text may need another line.
  if (isBeside && !label.measure(getMaxLabelWidth(side, x), _MAX_LINES_PER_LABEL)) return undefined;
  const { width, height } = label;
  const heightAboveAnchor = isBeside ? height / 2 : angle > 15 && angle < 165 ? height : 0;
  if (isAlone) label.x = x - width / 2;
  else label.x = side.isLeft ? Math.min(x, geometry.cx - SIDE_GAP / 2) : Math.max(x, geometry.cx + SIDE_GAP / 2);
  label.y = anchor.y - heightAboveAnchor + _adjustForDepth(angle, geometry.depth);
  return isInFrame(label, side) ? label : undefined;
}

function _generateInitialLayout(pie: PieChart, sides: readonly Side[]): readonly (readonly SliceLabelInfo[])[] {
  const slices = pie.__getSlices();
  const labels = slices.flatMap((slice) => {
    const position = pie.getSeriesLabelPos(slice.getSeriesIndex());
    if (slice.getSliceLabel() || position === 'none' || position === 'center') return [];
    const isLeft = isOnLeft((getMiddleAngle(slice.getSpan()) + 360) % 360);
    const side = sides.find((one) => one.isLeft === isLeft);
    return (side && placeNextToSlice(pie, slice, side, slices.length === 1)) ?? [];
  });
  return sides.map(({ isLeft }) =>
    labels.filter(({ angle }) => isOnLeft(angle) === isLeft).sort((one, other) => one.position - other.position),
  );
}

function _setLabelsAndFeelers(labels: readonly SliceLabelInfo[], side: Side): void {
  const extras = new Map<SliceLabelInfo, number>();
  for (const label of labels) {
    if (!label.hasFeeler) continue;
    const { extra } = _calculateFeeler(label, side);
    const { sliceLabel, width } = label;
    const neededWidth = label.isText() ? Math.min(2 * sliceLabel.getLineHeight(), width) : width;
    if (getMaxLabelWidth(side, label.x) + extra >= neededWidth) extras.set(label, extra);
  }
  const shift = Math.min(...extras.values()) * (side.isLeft ? 1 : -1);
  let previousBottom = Number.NEGATIVE_INFINITY;
  for (const label of labels) {
    if (label.hasFeeler && !extras.has(label)) continue;
    if (label.hasFeeler) label.x += shift;
    const { slice, sliceLabel } = label;
    const hasRoom = label.measure(getMaxLabelWidth(side, label.x), label.initialNumLines);
    // Labels in the half without columns can still extend into the other half.
    if (!hasRoom || !isInFrame(label, side) || label.y < previousBottom - 1) continue;
    previousBottom = label.y + label.height;
    if (side.isLeft) sliceLabel.alignRight();
    else sliceLabel.alignLeft();
    sliceLabel.setX(label.x).setY(label.y);
    slice.setSliceLabel(sliceLabel);
    if (label.hasFeeler) slice.setOutsideFeelerPoints(_calculateFeeler(label, side).points);
  }
}

/**
 * Places labels outside of the pie. Labels that overlap are stacked beside the pie, with lines to their slices. Those
 * without enough room are omitted.
 */
export function _layoutOutsideLabelsAndFeelers(pie: PieChart): void {
  const [geometry, frame] = [pie.getGeometry(), pie.__getFrame()];
  const sides = [true, false].map((isLeft): Side => ({ isLeft, geometry, frame }));
  const labelsBySide = _generateInitialLayout(pie, sides);
  const refined = sides.map((side, index) => ({ side, ..._refineInitialLayout(labelsBySide[index] ?? [], side) }));
  for (const { side, labels, collision } of refined) {
    const otherCollision = refined.find((one) => one.side !== side)?.collision;
    // If only one half of a side is stacked, the other half is stacked too, unless all labels on the opposite side are
    // next to their slices.
    const stacksBothHalves = collision === 'half' && otherCollision !== 'none';
    _setLabelsAndFeelers(stacksBothHalves ? _columnLabels(labels, side, BOTH_HALVES) : labels, side);
  }
}
