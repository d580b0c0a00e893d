import type { Context } from '../../plx/scene/context.ts';
import { Path } from '../../plx/shapes/path.ts';
import { drawRingSector } from '../shapes/ringSector.ts';

/** The ring of which a path shows a part. */
export interface Ring {
  readonly cx: number;
  readonly cy: number;
  /** In degrees against the clock, from three o'clock. */
  readonly startAngle: number;
  readonly isMirrored: boolean;
}

/** What can be animated: where the part begins and how far it goes, in degrees from the start of the ring, and both radii. */
export type ArcParams = readonly [offset: number, extent: number, innerRadius: number, radius: number];

/** Parts of a ring run with the clock. Mirrored, they run against it. */
export function drawArc(
  { cx, cy, startAngle, isMirrored }: Ring,
  [offset, extent, innerRadius, radius]: ArcParams,
): string {
  const start = isMirrored ? 180 - startAngle + offset : startAngle - offset - extent;
  return drawRingSector({ cx, cy, radius, innerRadius, start, extent });
}

/** The indicator of a ring. */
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
    // Path data can't be taken back, so an empty part is one without area.
    this.setCmds(drawArc(this.#ring, this.#params) || 'M0 0');
  }
}
