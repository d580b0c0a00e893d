import type { Id } from '../component/contract.ts';
import type { Context } from '../scene/context.ts';
import { PolyShape } from './polyShape.ts';
import type { Shape } from './shape.ts';

export class Polyline extends PolyShape {
  constructor(context: Context, points?: readonly number[], id?: Id) {
    super(context, 'polyline', points, id);
    this._elem.setAttribute('fill', 'none');
  }

  override copyShape(): Shape {
    return new Polyline(this.getCtx(), this.getPoints());
  }

  override requiresStrokeAdjustmentForShadow(): boolean {
    return true;
  }
}
