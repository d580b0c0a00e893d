/*
 * Draws one slice of a funnel, together with its optional bar and its label, and lets an animation
 * reshape it. The constructor turns the share into an outline, then adds the bar, the colors and
 * the label in that order, because the later steps read what the earlier ones have stored. During
 * an animation, new parameters pass through the same outline function, while the geometry, the
 * colors and the label's text stay as they were. Where a bar exists, it stands for the data, so
 * selection and hover effects go to it instead of the outer shape.
 */
import { Matrix } from '../../../plx/geom/matrix.ts';
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import type { ChartView } from '../contract.ts';
import { getFunnelPyramidSliceFill } from '../shapes/fills.ts';
import { getBackgroundColor, getColor, getPattern } from '../style/colors.ts';
import { getStyleDefaults } from '../style/levels.ts';
import { type FunnelGeometry, type FunnelSliceParams, getFunnelOutline } from './funnelOutline.ts';
import type { SliceShare } from './shares.ts';
import { SliceFace } from './sliceFace.ts';
import { createSliceLabel } from './sliceLabel.ts';
import { getSliceStroke, is3D, styleDataFace } from './sliceLook.ts';

const LABEL_PADDING = 4;
/** In a round funnel, slices with a smaller share than `full` have less room for their label. */
const ROUND_LABEL_ROOM = { full: 0.8, width: 50 };

/**
 * A slice of a funnel. If it has a target, its size represents the target, and a bar inside shows how much of it is
 * reached.
 */
export class FunnelSlice extends SliceFace {
  readonly #chart: ChartView;
  readonly #series: number;
  readonly #geometry: FunnelGeometry;
  #params: FunnelSliceParams;
  readonly #bar: SliceFace | undefined;
  readonly #label: Container | undefined;

  constructor(chart: ChartView, share: SliceShare, geometry: FunnelGeometry) {
    const { startPercent, valuePercent, fillPercent } = share;
    // An animation can also pass values between 0 and 1 for ratio3d, which bend the ends of the
    // slice gradually.
    const params = { startPercent, valuePercent, fillPercent, ratio3d: is3D(chart) ? 1 : 0 };
    const { slice, bar, sliceBounds, barBounds } = getFunnelOutline(geometry, params);
    super(chart.getCtx(), slice);
    this.#chart = chart;
    this.#series = share.series;
    this.#geometry = geometry;
    this.#params = params;
    if (bar !== undefined) {
      this.#bar = new SliceFace(chart.getCtx(), bar);
      this.addChild(this.#bar);
    }
    // Has to follow the creation of the bar, since the bar's existence decides which shape gets
    // the data color. The label is added last so that it lies above the bar.
    this.#setColorProps(sliceBounds);
    this.#label = this.#createLabel(sliceBounds, barBounds);
    if (this.#label) this.addChild(this.#label);
  }

  /**
   * The order of the numbers has to match the destructuring in setAnimParams. A slice without a
   * target reports a fill of 0, which setAnimParams ignores because there is no bar.
   */
  getAnimParams(): number[] {
    const { startPercent, valuePercent, fillPercent = 0, ratio3d } = this.#params;
    return [startPercent, valuePercent, fillPercent, this.getAlpha(), ratio3d];
  }

  /** The label moves along without changing. */
  setAnimParams([startPercent = 0, valuePercent = 0, fill = 0, alpha = 1, ratio3d = 0]: readonly number[]): void {
    // Without a bar, the fill stays undefined whatever number comes in. Otherwise the slice would
    // be treated as having a target from then on.
    this.#params = { startPercent, valuePercent, fillPercent: this.#bar && fill, ratio3d };
    const { slice, bar, sliceBounds } = getFunnelOutline(this.#geometry, this.#params);
    this.draw(slice);
    if (bar !== undefined) this.#bar?.draw(bar);
    this.setAlpha(alpha);
    this.#placeLabel(this.#label, sliceBounds);
  }

  override setSelected(isSelected: boolean): void {
    if (this.#bar) this.#bar.setSelected(isSelected);
    else super.setSelected(isSelected);
  }

  /**
   * A bar that isn't selected returns false, which `??` keeps, so the outer shape is asked only if
   * there is no bar.
   */
  override isSelected(): boolean {
    return this.#bar?.isSelected() ?? super.isSelected();
  }

  override showHoverEffect(): void {
    if (this.#bar) this.#bar.showHoverEffect();
    else super.showHoverEffect();
  }

  override hideHoverEffect(): void {
    if (this.#bar) this.#bar.hideHoverEffect();
    else super.hideHoverEffect();
  }

  #getEmptyColor(): string {
    return getBackgroundColor(this.#chart) ?? getStyleDefaults(this.#chart).funnelBackgroundColor ?? '#FFFFFF';
  }

  /**
   * With a bar, the data color goes to the bar and the outer shape gets the empty color. The
   * stroke goes to the outer shape in both cases.
   */
  #setColorProps(bounds: Rectangle): void {
    const [chart, series] = [this.#chart, this.#series];
    const color = getColor(chart, series, 0);
    const face = this.#bar ?? this;
    face.setFill(getFunnelPyramidSliceFill(chart, series, color, bounds));
    if (this.#bar) this.setFill(getFunnelPyramidSliceFill(chart, series, this.#getEmptyColor(), bounds, true));
    const stroke = getSliceStroke(chart, series);
    if (stroke) this.setStroke(stroke);
    styleDataFace(chart, series, face, color);
  }

  #createLabel(bounds: Rectangle, barBounds: Rectangle): Container | undefined {
    const [chart, series] = [this.#chart, this.#series];
    const { valuePercent, ratio3d } = this.#params;
    // A round slice with a share of 0.3 gives up (0.8 - 0.3) * 50 = 25 of its label length. From a
    // share of 0.8 on, or in a flat funnel, nothing is reserved.
    const reservedLength = ratio3d * Math.max(0, ROUND_LABEL_ROOM.full - valuePercent) * ROUND_LABEL_ROOM.width;
    // Width and height are swapped because the text runs along the funnel's height.
    const labelSpace = { w: bounds.h - reservedLength - 2 * LABEL_PADDING, h: bounds.w };
    const [dataColor, emptyColor] = [getColor(chart, series, 0), this.#getEmptyColor()];
    // The label is centered in the slice, so the color behind that center decides the text color.
    // Without a target, both bounds are the same and the data color counts.
    const isOnBar = barBounds.containsPoint(bounds.x + bounds.w / 2, bounds.y + bounds.h / 2);
    const hasPattern = getPattern(chart, series, 0) !== undefined;
    const contrastingColor = ColorUtils.getContrastingTextColor(isOnBar ? dataColor : emptyColor);
    const color = hasPattern ? '#000000' : contrastingColor;
    const label = createSliceLabel(chart, series, labelSpace, { color, hasBackground: hasPattern });
    // If the bar ends behind the label, one half of the label would be unreadable.
    const isAcrossBarEnd = !!label && Math.abs(barBounds.y - (bounds.y + bounds.h / 2)) < label.width / 2;
    // In a slice 100 high and filled to 0.6, the bar ends 10 from the center, so a label wider
    // than 20 crosses that end and is created again in black with a background. A label on a
    // pattern already has both.
    const readableLabel =
      isAcrossBarEnd && !hasPattern
        ? createSliceLabel(chart, series, labelSpace, { color: '#000000', hasBackground: true })
        : label;
    this.#placeLabel(readableLabel?.node, bounds);
    return readableLabel?.node;
  }

  /** Writes the label across the funnel, so that it's upright in a vertical funnel. */
  #placeLabel(label: Container | undefined, { x, y, w, h }: Rectangle): void {
    // This is the reverse of the rotation that a vertical funnel gets as a whole, so the two
    // cancel out. A horizontal funnel isn't rotated, and its labels stay sideways.
    const rotation = this.#geometry.isRightToLeft ? Math.PI / 2 : -Math.PI / 2;
    label?.setMatrix(new Matrix().rotate(rotation).translate(x + w / 2, y + h / 2));
  }
}
