/*
 * Moves markers and range markers from their old places to their new ones. The new shape is set to
 * the old place first and then animated to its own. In scatter and bubble charts the old marker
 * can join the same animation as a fading ghost. The ghost is the old shape itself, added to the
 * plot area, so it must be removed when the animation ends.
 */
import { Animator } from '../../../plx/anim/animator.ts';
import { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../../plx/anim/dataAnimationHandler.ts';
import { Playable } from '../../../plx/anim/playable.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { SimpleMarker } from '../../../plx/shapes/simpleMarker.ts';
import { isScatterBubble } from '../chartTypes.ts';
import type { ChartPeer, ChartView } from '../contract.ts';
import { getVal, getXVal, getZVal } from '../data/items.ts';
import { moveFrom } from '../shapes/barAnimations.ts';
import { ChartRangeMarker } from '../shapes/rangeMarker.ts';
import { getAnimIndicators } from '../style/sizes.ts';
import { ChartDataChangeHandler } from './changeHandler.ts';

const GHOST_ALPHA = 0.9;

/**
 * Joins the x value, value and z value into one string, so that three values are compared at once.
 * A missing value leaves an empty part, as in "5,15,".
 */
function valuesOf(chart: ChartView, peer: ChartPeer): string {
  const [series, group] = [peer.getSeriesIndex(), peer.getGroupIndex()];
  return [getXVal, getVal, getZVal].map((getValue) => getValue(chart, series, group)).join();
}

export class ChartDataChangeMarker extends ChartDataChangeHandler<SimpleMarker> {
  override animateDelete(handler: DataAnimationHandler, container: Container): void {
    // The fill has to be set before the marker moves to the container for deleted shapes.
    this.#setOwnFill(this.shape);
    super.animateDelete(handler, container);
  }

  /** If values have changed, a ghost of the old marker moves along and fades out. */
  protected override CreateUpdate({ peer, shape: old }: ChartDataChangeHandler): Playable | undefined {
    const { shape, change } = this;
    if (!(old instanceof SimpleMarker)) return undefined;
    // Both places are read before addMove changes the shape, because its target could no longer be
    // read from it afterwards.
    const [from, to] = [old.getCenterDimensions(), shape.getCenterDimensions()];
    if (from.equals(to)) return undefined;
    const animation = new CustomAnimation(shape.getCtx(), shape, this.UpdateDuration);
    const animator = animation.getAnimator();
    // Places a marker at the old position immediately and animates it to the new one. The new
    // marker and the ghost both use it, so they travel together.
    const addMove = (marker: SimpleMarker) => {
      marker.setCenterDimensions(from);
      animator.addProp(
        Animator.TYPE_RECTANGLE,
        marker,
        marker.getCenterDimensions,
        (place) => marker.setCenterDimensions(place),
        to,
      );
    };
    addMove(shape);
    const { before, chart } = change;
    const hasGhost = isScatterBubble(chart) && getAnimIndicators(chart) !== 'none';
    // A marker can also move while its values stay the same, for example when the axis range
    // changes. It then moves without a ghost.
    if (hasGhost && valuesOf(before, peer) !== valuesOf(chart, this.peer)) {
      this.#setOwnFill(old);
      old.setAlpha(GHOST_ALPHA);
      old.addClassName('kx-chart-animation-marker');
      old.setMouseEnabled(false);
      chart.getPlotArea()?.addChild(old);
      addMove(old);
      // The ghost fades from 0.9 to 0 while it moves.
      animator.addProp(Animator.TYPE_NUMBER, old, old.getAlpha, old.setAlpha, 0);
      Playable.appendOnEnd(animation, () => old.removeFromParent());
    }
    return animation;
  }

  /** Sets the marker's own fill if it inherits one, which it would lose outside its container. */
  #setOwnFill(marker: SimpleMarker): void {
    if (!marker.getFill()) marker.setSolidFill(marker.getDataColor());
  }
}

export class ChartDataChangeRangeMarker extends ChartDataChangeHandler<ChartRangeMarker> {
  protected override CreateUpdate({ shape: old }: ChartDataChangeHandler): Playable | undefined {
    // The parameters of a different kind of shape would not fit this one, so such a pair gets no
    // update.
    if (!(old instanceof ChartRangeMarker)) return undefined;
    return moveFrom(this.shape, this.UpdateDuration, old.getAnimParams());
  }
}
