import type { Context } from '../../plx/scene/context.ts';
import { Path } from '../../plx/shapes/path.ts';
import { drawRingSector } from '../shapes/ringSector.ts';

/** Position of the whole ring that an arc is a part of. */
export interface Ring {
  readonly cx: number;
  readonly cy: number;
  /** In degrees, counterclockwise from three o'clock. */
  readonly startAngle: number;
  readonly isMirrored: boolean;
}

/** Parameters that can be animated: offset from the start of the ring and extent, both in degrees, and both radii. */
export type ArcParams = readonly [offset: number, extent: number, innerRadius: number, radius: number];

/** Returns the path of a part of a ring. It runs clockwise, or counterclockwise if the ring is mirrored. */
export function drawArc(
  { cx, cy, startAngle, isMirrored }: Ring,
  [offset, extent, innerRadius, radius]: ArcParams,
): string {
  const start = isMirrored ? 180 - startAngle + offset : startAngle - offset - extent;
  return drawRingSector({ cx, cy, radius, innerRadius, start, extent });
}

/** The indicator of a ring gauge. */
export class GaugeArcPath extends Path {
  readonly #ring: Ring;
  #params: ArcParams;

  constructor(context: Context, ring: Ring, params: ArcParams) {
    super(context);
    this.#ring = ring;
    this.#params = params;
    this.#draw();
  }

  getAnimParams(): readonly number[] {
    return this.#params;
  }

  setAnimParams(params: readonly number[]): void {
    const [offset, extent, innerRadius, radius] = params;
    if (offset === undefined || extent === undefined || innerRadius === undefined || radius === undefined) return;
    this.#params = [offset, extent, innerRadius, radius];
    this.#draw();
  }

  getCollapsedParams(): readonly number[] {
    const [offset, , innerRadius, radius] = this.#params;
    return [offset, 0, innerRadius, radius];
  }

  #draw(): void {
    // `setCmds` ignores empty path data, so an arc without extent becomes a path without area.
    this.setCmds(drawArc(this.#ring, this.#params) || 'M0 0');
  }
}
