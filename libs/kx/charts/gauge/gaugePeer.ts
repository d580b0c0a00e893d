/*
 * Supplies the datatip of a gauge from the description of a threshold, or else of the gauge. It
 * reads the options at each call, so the text follows later changes.
 */
import { SimpleObjPeer } from '../../plx/input/simpleObjPeer.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import type { Gauge } from './gauge.ts';
import { getDescription } from './gaugeTexts.ts';

/** Says what the value means, or the one that the user points at. */
export class GaugePeer extends SimpleObjPeer {
  readonly #gauge: Gauge;

  constructor(gauge: Gauge) {
    super();
    this.#gauge = gauge;
  }

  override getDatatip(_target?: Displayable, x?: number, y?: number): string | undefined {
    // Coordinates are compared with undefined because 0 is a valid position.
    const isPointedAt = this.#gauge.getEventManager()?.__isMouseEditing() && x !== undefined && y !== undefined;
    return getDescription(this.#gauge.getOptions(), isPointedAt ? this.#gauge.GetValueAt(x, y) : undefined);
  }
}
