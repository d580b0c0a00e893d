/*
 * Animates a bar from its old position and color to the new ones when the chart's data changes.
 * The handler compares both shapes first and creates no animation if they look the same. Otherwise
 * moveShape sets the new shape back to the old state and lets it run to its own, together with an
 * indicator if there is one.
 */
import { Animator } from '../../../plx/anim/animator.ts';
import { Playable } from '../../../plx/anim/playable.ts';
import { isHorizontal } from '../chartTypes.ts';
import { ChartBar } from '../shapes/bar.ts';
import { ChartPolarBar } from '../shapes/polarBar.ts';
import { areParamsEqual, ChartDataChangeHandler, getChangedFill, moveShape } from './changeHandler.ts';
import { makeIndicator } from './indicator.ts';

type Bar = ChartBar | ChartPolarBar;

const isBar = (shape: unknown): shape is Bar => shape instanceof ChartBar || shape instanceof ChartPolarBar;

export class ChartDataChangeBar extends ChartDataChangeHandler<Bar> {
  protected override CreateUpdate({ peer, shape: old }: ChartDataChangeHandler): Playable | undefined {
    const { shape, change } = this;
    // Straight and polar bars have different coordinates, so one can't be animated into the other.
    if (!isBar(old) || old instanceof ChartPolarBar !== shape instanceof ChartPolarBar) return undefined;
    // True if the chart switches between horizontal and vertical bars. Only straight bars take
    // this into account when they report their old coordinates.
    const isTurned = isHorizontal(change.before) !== isHorizontal(change.chart);
    const params = old instanceof ChartBar ? old.getAnimParams(isTurned) : old.getAnimParams();
    // Selected bars can have a different look.
    const keepsFill = peer.isSelected?.() || this.peer.isSelected?.();
    // Undefined also if both fills are equal, so the position alone then decides whether there is
    // anything to animate.
    const fill = keepsFill ? undefined : getChangedFill(old.getPrimaryFill(), shape.getPrimaryFill());
    if (!fill && areParamsEqual(params, shape.getAnimParams())) return undefined;

    const indicator = makeIndicator(change, peer, this.peer)?.indicator;
    // This call overwrites the position of the new shape, so the comparison above has to come
    // first.
    const animation = moveShape(shape, this.UpdateDuration, { params, fill, indicator });
    if (indicator) {
      const { TYPE_NUMBER } = Animator;
      // The indicator fades out while the bar moves and leaves the scene at the end.
      animation.getAnimator().addProp(TYPE_NUMBER, indicator, indicator.getAlpha, indicator.setAlpha, 0);
      Playable.appendOnEnd(animation, () => indicator.removeFromParent());
    }
    return animation;
  }
}
