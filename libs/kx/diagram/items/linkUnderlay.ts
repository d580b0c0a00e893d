import type { PathCommands } from '../../plx/geom/pathCommands.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Path } from '../../plx/shapes/path.ts';
import { createConnector, placeConnector } from './connectors.ts';

type End = 'start' | 'end';

/** A wide line below a link: unseen, it makes the link easy to hit; seen, it shows that the link is hovered or selected. */
export class DiagramLinkUnderlay extends Path {
  #points: PathCommands;
  readonly #connectors = new Map<End, { readonly type: string; readonly shape: Path }>();

  constructor(context: Context, points: PathCommands, stroke: Stroke) {
    super(context, points);
    this.#points = points;
    this.setFill();
    super.setStroke(stroke);
  }

  /** Repeats the sign at an end of the link, somewhat larger. */
  addConnector(type: string | undefined, end: End, width: number): void {
    const old = this.#connectors.get(end);
    if (old) this.removeChild(old.shape);
    this.#connectors.delete(end);
    const shape = createConnector(this.getCtx(), type, this.#getConnectorStroke(type));
    if (!shape || !type) return;
    this.#connectors.set(end, { type, shape });
    placeConnector(shape, this.#points, end, width);
    this.addChild(shape);
  }

  setRoute(points: PathCommands, commands: PathCommands, width: number): void {
    this.#points = points;
    this.setCommandsArray(commands);
    for (const [end, { shape }] of this.#connectors) placeConnector(shape, points, end, width);
  }

  override setStroke(stroke?: Stroke): void {
    super.setStroke(stroke);
    // Called by the base constructor as well.
    for (const { type, shape } of this.#connectors?.values() ?? []) {
      const own = this.#getConnectorStroke(type);
      shape.setStroke(own);
      if (type !== 'arrowOpen') shape.setSolidFill(own.getColor() ?? 'none', own.getAlpha());
    }
  }

  #getConnectorStroke(type: string | undefined): Stroke {
    const band = this.getStroke();
    const isFilled = type === 'arrow' || type === 'arrowConcave';
    return new Stroke(band?.getColor(), band?.getAlpha(), isFilled ? 2 : band?.getWidth());
  }
}
