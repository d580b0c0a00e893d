import type { Playable } from '../../../plx/anim/playable.ts';
import { PathUtils } from '../../../plx/geom/pathUtils.ts';
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Fill } from '../../../plx/scene/fill.ts';
import { isHorizontal } from '../chartTypes.ts';
import type { ChartView } from '../contract.ts';
import { getDataItemGaps } from '../style/colors.ts';
import { growFrom, moveFrom, shrinkTo } from './barAnimations.ts';
import { FramedPath } from './framedPath.ts';

/** Coordinates of a bar. `baseline` and `end` are on the value axis, `x1` and `x2` on the group axis. */
export interface BarPlace {
  readonly baseline: number;
  readonly end: number;
  readonly x1: number;
  readonly x2: number;
}

export interface BarForm {
  /** Coordinate of the value axis's baseline. A bar that starts elsewhere is on top of another one. */
  readonly axisCoord: number;
  readonly isHorizontal: boolean;
  /** Gap between neighboring bars that would otherwise touch, in pixels. */
  readonly gap: number;
  /** True if no other bar is on top of this one. */
  readonly hasFreeEnd: boolean;
  /** True if the bar shows a range of values, so that both ends are free. */
  readonly isRange: boolean;
}

/** Thinner and shorter bars have no gaps, because they need every pixel. */
export const MIN_BAR_WIDTH_FOR_GAPS = 8;
const MIN_BAR_LENGTH_FOR_GAPS = 4;
const MAX_DATA_ITEM_GAP = 4;
const CORNER_RADIUS = 4;
const MIN_SIZE_FOR_CORNERS = 3;

/** Returns the bounds of a bar without its gaps. */
export function boxOfBar({ baseline, end, x1, x2 }: BarPlace, form: BarForm): Rectangle {
  const { axisCoord, gap, isRange } = form;
  const startsOnOtherBar = !isRange && baseline !== axisCoord && Math.abs(end - baseline) >= MIN_BAR_LENGTH_FOR_GAPS;
  const start = startsOnOtherBar
    ? baseline + Math.sign(end - baseline) * Math.min(gap, Math.abs(end - baseline) / 2)
    : baseline;
  const [left, width] = [Math.min(x1, x2), Math.abs(x2 - x1)];
  const sideGap = width > MIN_BAR_WIDTH_FOR_GAPS ? gap / 2 : 0;
  const [across, along] = [
    [left + sideGap, width - 2 * sideGap],
    [Math.min(start, end), Math.abs(end - start)],
  ] as const;
  return form.isHorizontal
    ? new Rectangle(along[0], across[0], along[1], across[1])
    : new Rectangle(across[0], along[0], across[1], along[1]);
}

function drawBar(place: BarPlace, form: BarForm, inset = 0): string {
  const { x, y, w, h } = boxOfBar(place, form);
  const margin = Math.min(inset, w / 2, h / 2);
  if (Math.min(w, h) < MIN_SIZE_FOR_CORNERS) {
    const box = [x + margin, y + margin, w - 2 * margin, h - 2 * margin] as const;
    return PathUtils.rectangleWithBorderRadius(...box, undefined, 0, '0');
  }
  const radius = Math.max(0, CORNER_RADIUS - margin);
  const atEnd = form.hasFreeEnd || form.isRange ? radius : 0;
  const atStart = form.isRange ? radius : 0;
  const [firstRadius, secondRadius] = place.end > place.baseline ? [atStart, atEnd] : [atEnd, atStart];
  const corners = form.isHorizontal
    ? ([firstRadius, secondRadius, secondRadius, firstRadius] as const)
    : ([firstRadius, firstRadius, secondRadius, secondRadius] as const);
  return PathUtils.roundedRectangle(x + margin, y + margin, w - 2 * margin, h - 2 * margin, ...corners);
}

type ItemForm = Pick<BarForm, 'axisCoord' | 'hasFreeEnd' | 'isRange'>;

const formOf = (chart: ChartView, form: ItemForm): BarForm => ({
  ...form,
  isHorizontal: isHorizontal(chart),
  gap: getDataItemGaps(chart) * MAX_DATA_ITEM_GAP,
});

/** Returns the path data and the bounds of a bar without its own shape. */
export function outlineBar(chart: ChartView, place: BarPlace, form: ItemForm): readonly [data: string, box: Rectangle] {
  const fullForm = formOf(chart, form);
  return [drawBar(place, fullForm), boxOfBar(place, fullForm)];
}

/** A bar of a chart with straight axes. */
export class ChartBar extends FramedPath {
  protected override readonly FrameWidths = { inner: 2, outer: 2, outerHovered: 1.25 };
  readonly #form: BarForm;
  #place: BarPlace;
  #indicator: Displayable | undefined;

  constructor(chart: ChartView, place: BarPlace, form: ItemForm) {
    const fullForm = formOf(chart, form);
    super(chart.getCtx(), drawBar(place, fullForm));
    this.#form = fullForm;
    this.#place = place;
  }

  /** `isTurned` returns the parameters of the same bar in a chart with the other orientation. */
  getAnimParams(isTurned = false): number[] {
    const { baseline, end, x1, x2 } = this.#place;
    return isTurned ? [x1, x2, baseline, end] : [baseline, end, x1, x2];
  }

  /** `indicator` is a node that moves along with the end of the bar. */
  setAnimParams([baseline = 0, end = 0, x1 = 0, x2 = 0]: readonly number[], indicator?: Displayable): void {
    this.#place = { baseline, end, x1, x2 };
    this.#indicator = indicator ?? this.#indicator;
    this.setCmds(drawBar(this.#place, this.#form));
    const middle = (x1 + x2) / 2;
    if (this.#form.isHorizontal) this.#indicator?.setTranslate(end, middle);
    else this.#indicator?.setTranslate(middle, end);
  }

  getPrimaryFill(): Fill | undefined {
    return this.getFill();
  }

  getDisplayAnim(duration: number): Playable {
    const { axisCoord } = this.#form;
    const { x1, x2 } = this.#place;
    return moveFrom(this, duration, [axisCoord, axisCoord, x1, x2]);
  }

  getInsertAnim(duration: number): Playable {
    return growFrom(this, duration, this.#getCollapsedParams());
  }

  getDeleteAnim(duration: number): Playable {
    return shrinkTo(this, duration, this.#getCollapsedParams());
  }

  getBoundingBox(): Rectangle {
    return boxOfBar(this.#place, this.#form);
  }

  /** Returns the side that shows the bar's value. */
  getEndSide(): 'top' | 'bottom' | 'left' | 'right' {
    const isForward = this.#place.end > this.#place.baseline;
    if (this.#form.isHorizontal) return isForward ? 'right' : 'left';
    return isForward ? 'bottom' : 'top';
  }

  /** Returns the thickness of the bar, including its gaps. */
  getOriginalBarSize(): number {
    return Math.abs(this.#place.x2 - this.#place.x1);
  }

  protected override getOutline(inset: number): string {
    return drawBar(this.#place, this.#form, inset);
  }

  #getCollapsedParams(): readonly number[] {
    const { baseline, x1, x2 } = this.#place;
    return [baseline, baseline, x1, x2];
  }
}
