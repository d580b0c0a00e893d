/*
 * Animates the slices of funnels and pyramids. The shared base class handles insertion and
 * deletion with one set of flat parameters: a new slice starts from them, and a removed slice ends
 * at them. Updates go from the old slice's parameters, and its fill if that changed, to those of
 * the new slice. Each subclass knows the order of its own shape's parameters, which differs
 * between the two.
 */
import type { DataAnimationHandler } from '../../../plx/anim/dataAnimationHandler.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { FunnelSlice } from '../funnel/funnelSlice.ts';
import { PyramidSlice } from '../funnel/pyramidSlice.ts';
import { growFrom, shrinkTo } from '../shapes/barAnimations.ts';
import { areParamsEqual, ChartDataChangeHandler, getChangedFill, moveShape } from './changeHandler.ts';

/** New slices grow from a line, and removed slices shrink to one. */
abstract class SliceChange<Slice extends FunnelSlice | PyramidSlice> extends ChartDataChangeHandler<Slice> {
  /** Returns the parameters of the slice as a line, before it grows or after it has shrunk. */
  protected abstract getFlatParams(): readonly number[];

  override animateDelete(handler: DataAnimationHandler, container: Container): void {
    // Slices extend beyond the plot area, which would clip them.
    container.setClipPath(undefined);
    super.animateDelete(handler, container);
  }

  protected override CreateInsert(duration: number): Playable {
    return growFrom(this.shape, duration, this.getFlatParams());
  }

  protected override CreateDelete(duration: number): Playable {
    return shrinkTo(this.shape, duration, this.getFlatParams());
  }
}

export class ChartDataChangeFunnel extends SliceChange<FunnelSlice> {
  protected override getFlatParams(): readonly number[] {
    const [start = 0, value = 0, fill = 0, , ratio3d = 0] = this.shape.getAnimParams();
    // The slice collapses to its middle. With a start of 0.2 and a value of 0.4, the line lies at
    // 0.4 with a value of 0. The fourth parameter becomes 0 too, while fill and ratio3d are kept
    // so that they don't change on the way.
    return [start + value / 2, 0, fill, 0, ratio3d];
  }

  protected override CreateUpdate({ shape: old }: ChartDataChangeHandler): Playable | undefined {
    if (!(old instanceof FunnelSlice)) return undefined;
    const [params, fill] = [old.getAnimParams(), getChangedFill(old.getFill(), this.shape.getFill())];
    // A changed fill is reason enough to animate, even if the slice keeps its place and size.
    if (!fill && areParamsEqual(params, this.shape.getAnimParams())) return undefined;
    return moveShape(this.shape, this.UpdateDuration, { params, fill });
  }
}

export class ChartDataChangePyramid extends SliceChange<PyramidSlice> {
  protected override getFlatParams(): readonly number[] {
    const [start = 0, , , ratio3d = 0] = this.shape.getAnimParams();
    // Unlike a funnel slice, this one collapses to its start and not to its middle: a start of 0.3
    // gives a line at 0.3. Only ratio3d is kept besides it.
    return [start, 0, 0, ratio3d];
  }

  protected override CreateUpdate({ shape: old }: ChartDataChangeHandler): Playable | undefined {
    if (!(old instanceof PyramidSlice)) return undefined;
    // Pyramid slices are compared by their primary fill, where funnel slices use getFill.
    const fill = getChangedFill(old.getPrimaryFill(), this.shape.getPrimaryFill());
    const params = old.getAnimParams();
    if (!fill && areParamsEqual(params, this.shape.getAnimParams())) return undefined;
    return moveShape(this.shape, this.UpdateDuration, { params, fill });
  }
}
