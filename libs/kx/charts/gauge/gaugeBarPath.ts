/*
 * Draws the bar of a gauge as a rectangle with rounded corners and lets an animation change its
 * size. The coordinates are the only state that changes: both `setCoords` and the animation
 * parameters replace them and redraw the path at once.
 */
import { PathUtils } from '../../plx/geom/pathUtils.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Path } from '../../plx/shapes/path.ts';
import type { BarCoords } from './barLayout.ts';

const ROUNDING = '15%';

/** A border radius in percent refers to the thickness of the bar. */
export function drawBar({ x1, x2, y1, y2 }: BarCoords, isVertical: boolean, borderRadius: string | undefined): string {
  const [width, height] = [Math.abs(x2 - x1), Math.abs(y2 - y1)];
  const thickness = isVertical ? width : height;
  // The ends may come in either order: x1 = 80 and x2 = 20 give x = 20 and width = 60.
  const [x, y] = [Math.min(x1, x2), Math.min(y1, y2)];
  return PathUtils.rectangleWithBorderRadius(x, y, width, height, borderRadius, thickness, ROUNDING);
}

/** The indicator of a bar gauge. */
export class GaugeBarPath extends Path {
  readonly #isVertical: boolean;
  readonly #borderRadius: string | undefined;
  #coords: BarCoords;

  constructor(context: Context, coords: BarCoords, isVertical: boolean, borderRadius?: string) {
    super(context);
    this.#isVertical = isVertical;
    this.#borderRadius = borderRadius;
    this.#coords = coords;
    this.setCoords(coords);
  }

  setCoords(coords: BarCoords): void {
    this.#coords = coords;
    this.setCmds(drawBar(coords, this.#isVertical, this.#borderRadius));
  }

  getAnimParams(): readonly number[] {
    const { x1, x2, y1, y2 } = this.#coords;
    return [x1, x2, y1, y2];
  }

  setAnimParams(params: readonly number[]): void {
    const [x1, x2, y1, y2] = params;
    // An incomplete array is ignored, so the bar keeps its last shape.
    if (x1 === undefined || x2 === undefined || y1 === undefined || y2 === undefined) return;
    this.setCoords({ x1, x2, y1, y2 });
  }

  getCollapsedParams(): readonly number[] {
    const { x1, x2, y1, y2 } = this.#coords;
    // A vertical bar grows from y2 and a horizontal one from x1: horizontal coordinates 10 to 70
    // collapse to 10 and 10, with the thickness unchanged.
    return this.#isVertical ? [x1, x2, y2, y2] : [x1, x1, y1, y2];
  }
}
