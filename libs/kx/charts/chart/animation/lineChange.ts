/*
 * Morphs a line or area from its old coordinates to its new ones. The line and base parameters are
 * joined into one flat list of numbers, which the animator interpolates and writes back to the new
 * shape on each step. Arrows for changed points are handed to the shape for the duration, then
 * removed when its real coordinates are restored.
 */
import { Animator } from '../../../plx/anim/animator.ts';
import { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import { Playable } from '../../../plx/anim/playable.ts';
import type { ChartPeer } from '../contract.ts';
import { ChartLineArea } from '../shapes/lineArea.ts';
import { areParamsEqual, ChartDataChangeHandler, type DataChange } from './changeHandler.ts';
import { type Indicator, makeIndicator } from './indicator.ts';

export class ChartDataChangeLineArea extends ChartDataChangeHandler<ChartLineArea> {
  constructor(peer: ChartPeer, shape: ChartLineArea, change: DataChange) {
    super(peer, shape, change);
    // The suffix keeps the line and the area of the same series apart.
    this.setId(`${peer.getSeries()}/${shape.isArea() ? 'area' : 'line'}`);
  }

  /** A new point emerges from its neighbors, and a removed point merges into them. */
  protected override CreateUpdate({ peer, shape: old }: ChartDataChangeHandler): Playable | undefined {
    const { shape } = this;
    if (!(old instanceof ChartLineArea)) return undefined;
    // Each shape receives the other one, so that the two parameter lists can cover the same
    // points.
    const [line, base] = shape.getAnimParams(old);
    const from = old.getAnimParams(shape).flat();
    const to = [...line, ...base];
    // Numbers are interpolated pair by pair, which needs lists of equal length.
    if (from.length !== to.length || areParamsEqual(from, to)) return undefined;

    const animation = new CustomAnimation(shape.getCtx(), shape, this.UpdateDuration);
    let params: readonly number[] = from;
    const move = (next: readonly number[]) => {
      params = next;
      // Splits the flat list where the new line ends: with 6 line numbers, the first 6 go to the
      // line and the rest to the base.
      shape.setAnimParams(next.slice(0, line.length), next.slice(line.length));
    };
    const indicators = this.#createIndicators(peer);
    shape.setIndicators(indicators);
    // Puts the new shape at the old coordinates at once, or it would show its final form before
    // the first step.
    move(from);
    animation.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, shape, () => params, move, to);
    Playable.appendOnEnd(animation, () => {
      shape.setIndicators(new Map());
      for (const { indicator } of indicators.values()) indicator.removeFromParent();
      shape.resetCoords();
    });
    return animation;
  }

  #createIndicators(old: ChartPeer): ReadonlyMap<number, Indicator> {
    const indicators = new Map<number, Indicator>();
    // Areas get no arrows, so a series that has both an area and a line shows them once.
    if (this.shape.isArea()) return indicators;
    for (const { groupIndex, filtered } of this.shape.getCoords()) {
      if (filtered) continue;
      const createPosition = (peer: ChartPeer) => ({
        getSeriesIndex: () => peer.getSeriesIndex(),
        getGroupIndex: () => groupIndex,
        getNestedDataItemIndex: () => -1,
      });
      const indicator = makeIndicator(this.change, createPosition(old), createPosition(this.peer));
      if (indicator) indicators.set(groupIndex, indicator);
    }
    return indicators;
  }
}
