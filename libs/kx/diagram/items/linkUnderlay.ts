import type { PathCommands } from '../../plx/geom/pathCommands.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Path } from '../../plx/shapes/path.ts';
import { createConnector, placeConnector } from './connectors.ts';

type End = 'start' | 'end';

/** A wide line beneath a link. An invisible one makes the link easier to hit, a visible one shows the link's state. */
export class DiagramLinkUnderlay extends Path {
  #points: PathCommands;
  readonly #connectors = new Map<End, { readonly type: string; readonly shape: Path }>();
  #arrowWidth = 2;

  constructor(context: Context, points: PathCommands, stroke: Stroke) {
    super(context, points);
    this.#points = points;
    this.setFill();
    super.setStroke(stroke);
  }

  /** Adds a slightly larger copy of the connector at an end of the link. */
  addConnector(type: string | undefined, end: End, width: number): void {
    const old = this.#connectors.get(end);
    if (old) this.removeChild(old.shape);
    this.#connectors.delete(end);
    const shape = type && createConnector(this.getCtx(), type, new Stroke(undefined));
    if (!shape) return;
    this.#paint(type, shape);
    this.#connectors.set(end, { type, shape });
    placeConnector(shape, this.#points, end, width);
    this.addChild(shape);
  }

  setRoute(points: PathCommands, commands: PathCommands, width: number): void {
    this.#points = points;
    this.setCommandsArray(commands);
    for (const [end, { shape }] of this.#connectors) placeConnector(shape, points, end, width);
  }

  /** Arrows have their own outline width, since the width of the line would be too large for them. */
  override setStroke(stroke?: Stroke, arrowWidth = 2): void {
    super.setStroke(stroke);
    this.#arrowWidth = arrowWidth;
    for (const { type, shape } of this.#connectors.values()) this.#paint(type, shape);
  }

  #paint(type: string, connector: Path): void {
    const stroke = this.getStroke();
    const isArrow = type === 'arrow' || type === 'arrowConcave';
    const [color, alpha] = [stroke?.getColor(), stroke?.getAlpha()];
    connector.setStroke(new Stroke(color, alpha, isArrow ? this.#arrowWidth : stroke?.getWidth(), true));
    if (isArrow) connector.setSolidFill(color ?? 'none', alpha);
    else connector.setFill();
  }
}
