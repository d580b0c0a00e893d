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
export interface BarCoords {
  readonly baseline: number;
  readonly end: number;
  readonly x1: number;
  readonly x2: number;
}

export interface BarOptions {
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
export function boxOfBar({ baseline, end, x1, x2 }: BarCoords, options: BarOptions): Rectangle {
  const { axisCoord, gap, isRange } = options;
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
  return options.isHorizontal
    ? new Rectangle(along[0], across[0], along[1], across[1])
    : new Rectangle(across[0], along[0], across[1], along[1]);
}

function drawBar(coords: BarCoords, options: BarOptions, inset = 0): string {
  const { x, y, w, h } = boxOfBar(coords, options);
  const margin = Math.min(inset, w / 2, h / 2);
  if (Math.min(w, h) < MIN_SIZE_FOR_CORNERS) {
    const box = [x + margin, y + margin, w - 2 * margin, h - 2 * margin] as const;
    return PathUtils.rectangleWithBorderRadius(...box, undefined, 0, '0');
  }
  const radius = Math.max(0, CORNER_RADIUS - margin);
  const atEnd = options.hasFreeEnd || options.isRange ? radius : 0;
  const atStart = options.isRange ? radius : 0;
  const [firstRadius, secondRadius] = coords.end > coords.baseline ? [atStart, atEnd] : [atEnd, atStart];
  const corners = options.isHorizontal
    ? ([firstRadius, secondRadius, secondRadius, firstRadius] as const)
    : ([firstRadius, firstRadius, secondRadius, secondRadius] as const);
  return PathUtils.roundedRectangle(x + margin, y + margin, w - 2 * margin, h - 2 * margin, ...corners);
}

type ItemBarOptions = Pick<BarOptions, 'axisCoord' | 'hasFreeEnd' | 'isRange'>;

const completeOptions = (chart: ChartView, options: ItemBarOptions): BarOptions => ({
  ...options,
  isHorizontal: isHorizontal(chart),
  gap: getDataItemGaps(chart) * MAX_DATA_ITEM_GAP,
});

/** Returns the path data and the bounds of a bar that isn't drawn as a separate shape. */
export function outlineBar(
  chart: ChartView,
  coords: BarCoords,
  options: ItemBarOptions,
): readonly [data: string, box: Rectangle] {
  const allOptions = completeOptions(chart, options);
  return [drawBar(coords, allOptions), boxOfBar(coords, allOptions)];
}

/** A bar of a chart with straight axes. */
export class ChartBar extends FramedPath {
  protected override readonly FrameWidths = { inner: 2, outer: 2, outerHovered: 1.25 };
  readonly #options: BarOptions;
  #coords: BarCoords;
  #indicator: Displayable | undefined;

  constructor(chart: ChartView, coords: BarCoords, options: ItemBarOptions) {
    const allOptions = completeOptions(chart, options);
    super(chart.getCtx(), drawBar(coords, allOptions));
    this.#options = allOptions;
    this.#coords = coords;
  }

  /** `isTurned` returns the parameters of the same bar in a chart with the other orientation. */
  getAnimParams(isTurned = false): number[] {
    const { baseline, end, x1, x2 } = this.#coords;
    return isTurned ? [x1, x2, baseline, end] : [baseline, end, x1, x2];
  }

  /** `indicator` is a node that moves along with the end of the bar. */
  setAnimParams([baseline = 0, end = 0, x1 = 0, x2 = 0]: readonly number[], indicator?: Displayable): void {
    this.#coords = { baseline, end, x1, x2 };
    this.#indicator = indicator ?? this.#indicator;
    this.setCmds(drawBar(this.#coords, this.#options));
    const middle = (x1 + x2) / 2;
    if (this.#options.isHorizontal) this.#indicator?.setTranslate(end, middle);
    else this.#indicator?.setTranslate(middle, end);
  }

  getPrimaryFill(): Fill | undefined {
    return this.getFill();
  }

  getDisplayAnim(duration: number): Playable {
    const { axisCoord } = this.#options;
    const { x1, x2 } = this.#coords;
    return moveFrom(this, duration, [axisCoord, axisCoord, x1, x2]);
  }

  getInsertAnim(duration: number): Playable {
    return growFrom(this, duration, this.#getCollapsedParams());
  }

  getDeleteAnim(duration: number): Playable {
    return shrinkTo(this, duration, this.#getCollapsedParams());
  }

  getBoundingBox(): Rectangle {
    return boxOfBar(this.#coords, this.#options);
  }

  /** Returns the side that shows the bar's value. */
  getEndSide(): 'top' | 'bottom' | 'left' | 'right' {
    const isForward = this.#coords.end > this.#coords.baseline;
    if (this.#options.isHorizontal) return isForward ? 'right' : 'left';
    return isForward ? 'bottom' : 'top';
  }

  /** Returns the thickness of the bar, including its gaps. */
  getOriginalBarSize(): number {
    return Math.abs(this.#coords.x2 - this.#coords.x1);
  }

  protected override getOutline(inset: number): string {
    return drawBar(this.#coords, this.#options, inset);
  }

  #getCollapsedParams(): readonly number[] {
    const { baseline, x1, x2 } = this.#coords;
    return [baseline, baseline, x1, x2];
  }
}
