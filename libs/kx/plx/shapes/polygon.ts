import type { Id } from '../component/contract.ts';
import type { Context } from '../scene/context.ts';
import { Agent } from '../util/agent.ts';
import { PolyShape } from './polyShape.ts';
import type { Shape } from './shape.ts';

export class Polygon extends PolyShape {
  constructor(context: Context, points?: readonly number[], id?: Id) {
    super(context, 'polygon', points, id);
  }

  override copyShape(): Shape {
    return new Polygon(this.getCtx(), this.getPoints());
  }

  /** Screen readers on phones skip polygons, but find a group with a label. */
  protected override GetAriaElem(): SVGElement {
    if (Agent.isTouchDevice()) this.CreateChildGroupElem();
    return super.GetAriaElem();
  }
}
