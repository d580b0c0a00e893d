import type { Context } from '../../../plx/scene/context.ts';
import { drawRingSector, type RingSector } from '../../shapes/ringSector.ts';
import { FramedPath } from './framedPath.ts';

/** A sector of a ring that can be selected. */
export class ChartSelectableWedge extends FramedPath {
  static readonly _OUTER_BORDER_WIDTH = 2;
  static readonly _OUTER_BORDER_WIDTH_HOVER = 1.25;
  static readonly _INNER_BORDER_WIDTH = 1;

  protected override readonly FrameWidths = {
    inner: ChartSelectableWedge._INNER_BORDER_WIDTH,
    outer: ChartSelectableWedge._OUTER_BORDER_WIDTH,
    outerHovered: ChartSelectableWedge._OUTER_BORDER_WIDTH_HOVER,
  };
  #sector: RingSector;

  constructor(context: Context, sector: RingSector) {
    super(context, drawRingSector(sector));
    this.#sector = sector;
  }

  setSector(sector: RingSector): void {
    this.#sector = sector;
    // A sector without an area has no path data, but the previous path must be replaced.
    this.setCmds(drawRingSector(sector) || 'M0 0');
  }

  protected override getOutline(inset: number): string {
    return drawRingSector({ ...this.#sector, inset });
  }
}
