import { AnimPopIn } from '../../plx/anim/animPopIn.ts';
import { BlackBoxAnimationHandler } from '../../plx/anim/blackBoxAnimationHandler.ts';
import { ParallelPlayable } from '../../plx/anim/parallelPlayable.ts';
import type { Playable } from '../../plx/anim/playable.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Marker } from '../../plx/shapes/marker.ts';
import { createAnim } from './animation/dataChange.ts';
import type { Chart } from './chart.ts';
import type { ChartSnapshot } from './chartSnapshot.ts';
import { isPie } from './chartTypes.ts';
import { createClippedGroup } from './plot/plotArea.ts';
import { ChartMarker } from './shapes/chartMarker.ts';
import { getAnimDur, getAnimOnDisplay } from './style/sizes.ts';

/** Shapes with their own animation in the first picture, such as bars and lines, which grow. */
interface WithDisplayAnimation extends Displayable {
  getDisplayAnim(duration: number): Playable | undefined;
}

/** Share of the animation's duration after which points start to appear. */
const GROWING_SHARE = 0.7;

const hasDisplayAnimation = (node: Displayable): node is WithDisplayAnimation => 'getDisplayAnim' in node;

export const boundsOf = (chart: Chart) => new Rectangle(0, 0, chart.getWidth(), chart.getHeight());

/** Returns the animation of the chart's own parts in the first picture. Undefined if none of them moves. */
function getOwnDisplayAnim(chart: Chart, duration: number): Playable | undefined {
  if (isPie(chart)) return chart.pieChart?.getDisplayAnim();
  const shapes = [...new Set(chart.getChartObjPeers().flatMap((peer) => peer.getDisplayables?.() ?? []))];
  const animations = shapes.filter(hasDisplayAnimation).map((shape) => shape.getDisplayAnim(duration));
  const partAnimations = animations.filter((animation) => animation !== undefined);
  const markers = shapes.filter((shape) => shape instanceof Marker && !(shape instanceof ChartMarker));
  // Points pop up after their line has grown.
  const delay = partAnimations.length > 0 ? duration * GROWING_SHARE : 0;
  if (markers.length > 0) partAnimations.push(new AnimPopIn(chart.getCtx(), markers, true, duration - delay, delay));
  return partAnimations.length > 0 ? new ParallelPlayable(chart.getCtx(), partAnimations) : undefined;
}

interface Transition {
  readonly animation: Playable;
  /** True if whole pictures are animated, so that the old one is still needed. */
  readonly isWhole: boolean;
  /** Contains the shapes of deleted items until they have faded out. */
  readonly deleteContainer?: Container;
}

/**
 * Returns the animation that introduces a picture or replaces the previous one. Undefined if the picture appears at
 * once.
 */
export function getTransition(
  chart: Chart,
  newPicture: Container,
  oldPicture: Container | undefined,
  before: ChartSnapshot | undefined,
  dataChangeAnimation: string,
): Transition | undefined {
  const [context, duration, bounds] = [chart.getCtx(), getAnimDur(chart), boundsOf(chart)];
  // The toolkit treats a duration of 0 as not set.
  if (duration <= 0) return undefined;
  if (!oldPicture) {
    const name = getAnimOnDisplay(chart);
    const animation =
      BlackBoxAnimationHandler.getInAnimation(context, name, newPicture, bounds, duration) ??
      (name === 'auto' ? getOwnDisplayAnim(chart, duration) : undefined);
    return animation && { animation, isWhole: true };
  }
  if (!before) return undefined;
  const pictureAnimation = BlackBoxAnimationHandler.getCombinedAnimation(
    context,
    dataChangeAnimation,
    oldPicture,
    newPicture,
    bounds,
    duration,
  );
  if (pictureAnimation) return { animation: pictureAnimation, isWhole: true };
  const plotArea = chart.getPlotArea();
  if (dataChangeAnimation !== 'auto' || !plotArea) return undefined;
  const { w, h } = chart.__getPlotAreaSpace();
  const deleteContainer = createClippedGroup(chart, oldPicture, new Rectangle(0, 0, w, h));
  const animation = createAnim(before, chart, dataChangeAnimation, duration, deleteContainer);
  if (deleteContainer.getNumChildren() > 0) plotArea.addChild(deleteContainer);
  return animation && { animation, isWhole: false, deleteContainer };
}
