/*
 * Draws one slice of a pyramid, either as a single flat face or as a solid body with a front, a
 * side and an upper face. The choice is made once in the constructor, and the presence of the two
 * extra faces then steers the other methods. In a solid slice, the front stands for the data: it
 * gets the series color, the stroke, the selection and the hover effects. An animation recomputes
 * the outlines from new parameters, but keeps the geometry, the faces and the label's text.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Container } from '../../../plx/scene/container.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { ColorUtils } from '../../../plx/style/colorUtils.ts';
import type { ChartView } from '../contract.ts';
import { getFunnelPyramidSliceFill } from '../shapes/fills.ts';
import { getColor, getPattern } from '../style/colors.ts';
import { getPyramidOutline, type PyramidGeometry, type PyramidSliceParams } from './pyramidOutline.ts';
import type { SliceShare } from './shares.ts';
import { SliceFace } from './sliceFace.ts';
import { createSliceLabel } from './sliceLabel.ts';
import { getSliceStroke, is3D, styleDataFace } from './sliceLook.ts';

/** How much lighter the top and how much darker the side of a solid body are. */
const SHADES = { top: 0.35, side: 0.25 } as const;

/**
 * Present only in a solid slice. The upper face isn't listed, because it is the slice itself.
 */
interface SolidFaces {
  readonly side: Path;
  readonly front: SliceFace;
}

/** A slice of a pyramid. In a solid one, this shape is the upper face, and contains the other two. */
export class PyramidSlice extends SliceFace {
  readonly #chart: ChartView;
  readonly #series: number;
  readonly #geometry: PyramidGeometry;
  #params: PyramidSliceParams;
  readonly #faces: SolidFaces | undefined;
  readonly #label: Container | undefined;

  constructor(chart: ChartView, share: SliceShare, geometry: PyramidGeometry) {
    const isSolid = is3D(chart);
    const params = { startPercent: share.startPercent, valuePercent: share.valuePercent, ratio3d: isSolid ? 1 : 0 };
    const { front, side, top, bounds } = getPyramidOutline(geometry, params);
    // The slice's own path is the upper face when solid, and the front when flat.
    super(chart.getCtx(), isSolid ? top : front);
    this.#chart = chart;
    this.#series = share.series;
    this.#geometry = geometry;
    this.#params = params;
    if (isSolid) {
      this.#faces = { side: new Path(chart.getCtx(), side), front: new SliceFace(chart.getCtx(), front) };
      // Side, front and label are added in this order so that the front lies above the side and
      // the label above both.
      this.addChild(this.#faces.side);
      this.addChild(this.#faces.front);
    }
    this.#setColorProps(bounds);
    this.#label = this.#createLabel(bounds);
    if (this.#label) this.addChild(this.#label);
  }

  /**
   * Has the order that setAnimParams expects. Unlike in a funnel slice, there is no fill, so the
   * alpha value comes third.
   */
  getAnimParams(): number[] {
    const { startPercent, valuePercent, ratio3d } = this.#params;
    return [startPercent, valuePercent, this.getAlpha(), ratio3d];
  }

  /** The label moves along without changing. */
  setAnimParams([startPercent = 0, valuePercent = 0, alpha = 1, ratio3d = 0]: readonly number[]): void {
    this.#params = { startPercent, valuePercent, ratio3d };
    const { front, side, top, bounds } = getPyramidOutline(this.#geometry, this.#params);
    // Which outline belongs to this path depends on the faces, not on ratio3d. A solid slice
    // therefore keeps its three faces even while ratio3d is 0.
    this.draw(this.#faces ? top : front);
    this.#faces?.side.setCmds(side);
    this.#faces?.front.draw(front);
    this.setAlpha(alpha);
    placeLabel(this.#label, bounds);
  }

  /**
   * In a solid slice, the fill of this shape is only the brighter shade of the upper face, so the
   * fill of the front is returned.
   */
  getPrimaryFill(): Fill | undefined {
    return (this.#faces?.front ?? this).getFill();
  }

  override setSelected(isSelected: boolean): void {
    if (this.#faces) this.#faces.front.setSelected(isSelected);
    else super.setSelected(isSelected);
  }

  /**
   * The result of the front is final even if it is false. The fallback applies only to a flat
   * slice, which has no faces.
   */
  override isSelected(): boolean {
    return this.#faces?.front.isSelected() ?? super.isSelected();
  }

  override showHoverEffect(): void {
    if (this.#faces) this.#faces.front.showHoverEffect();
    else super.showHoverEffect();
  }

  override hideHoverEffect(): void {
    if (this.#faces) this.#faces.front.hideHoverEffect();
    else super.hideHoverEffect();
  }

  /**
   * The bounds are those of the label area, and the fill of the front is created for them. The
   * upper face and the side get plain shades of the data color instead, so that the body looks lit
   * from above.
   */
  #setColorProps(bounds: Rectangle): void {
    const [chart, series] = [this.#chart, this.#series];
    const color = getColor(chart, series, 0);
    const face = this.#faces?.front ?? this;
    face.setFill(getFunnelPyramidSliceFill(chart, series, color, bounds));
    if (this.#faces) {
      this.setSolidFill(ColorUtils.getBrighter(color, SHADES.top));
      this.#faces.side.setSolidFill(ColorUtils.getDarker(color, SHADES.side));
    }
    const stroke = getSliceStroke(chart, series);
    // In a solid slice, only the front gets the stroke; the other two faces are told apart by
    // their shades.
    if (stroke) face.setStroke(stroke);
    styleDataFace(chart, series, face, color);
  }

  #createLabel(bounds: Rectangle): Container | undefined {
    const [chart, series] = [this.#chart, this.#series];
    const hasBackground = getPattern(chart, series, 0) !== undefined;
    // No single text color contrasts with both colors of a pattern, so the label is then black on
    // a background of its own.
    const color = hasBackground ? '#000000' : ColorUtils.getContrastingTextColor(getColor(chart, series, 0));
    const label = createSliceLabel(chart, series, bounds, { color, hasBackground })?.node;
    placeLabel(label, bounds);
    return label;
  }
}

/**
 * Moves the label's origin to the center of the bounds. In a solid pyramid, that center is shifted
 * sideways, because the front leaves room for the side.
 */
function placeLabel(label: Container | undefined, { x, y, w, h }: Rectangle): void {
  label?.setTranslate(x + w / 2, y + h / 2);
}
