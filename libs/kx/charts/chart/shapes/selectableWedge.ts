import type { Context } from '../../../plx/scene/context.ts';
import { drawRingSector, type RingSector } from '../../shapes/ringSector.ts';
import { FramedPath } from './framedPath.ts';

/** A part of a ring that can be selected. */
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

  getSector(): RingSector {
    return this.#sector;
  }

  setSector(sector: RingSector): void {
    this.#sector = sector;
    // Without any area there is no path, but one has to take the place of the last one.
    this.setCmds(drawRingSector(sector) || 'M0 0');
  }

  protected override getOutline(inset: number): string {
    return drawRingSector({ ...this.#sector, inset });
  }
}
