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

/** Shapes that know how they come with the first picture: bars and lines grow. */
interface Appearing extends Displayable {
  getDisplayAnim(duration: number): Playable | undefined;
}

/** Of the time that a picture takes to come in. */
const GROWING_SHARE = 0.7;

const appears = (node: Displayable): node is Appearing => 'getDisplayAnim' in node;

export const boundsOf = (chart: Chart) => new Rectangle(0, 0, chart.getWidth(), chart.getHeight());

/** How the chart's own parts come in. Undefined where none of them moves. */
function getOwnDisplayAnim(chart: Chart, duration: number): Playable | undefined {
  if (isPie(chart)) return chart.pieChart?.getDisplayAnim();
  const shapes = [...new Set(chart.getChartObjPeers().flatMap((peer) => peer.getDisplayables?.() ?? []))];
  const animations = shapes.filter(appears).map((shape) => shape.getDisplayAnim(duration));
  const moving = animations.filter((animation) => animation !== undefined);
  const markers = shapes.filter((shape) => shape instanceof Marker && !(shape instanceof ChartMarker));
  // Points pop up once their line has come to them.
  const delay = moving.length > 0 ? duration * GROWING_SHARE : 0;
  if (markers.length > 0) moving.push(new AnimPopIn(chart.getCtx(), markers, true, duration - delay, delay));
  return moving.length > 0 ? new ParallelPlayable(chart.getCtx(), moving) : undefined;
}

interface Transition {
  readonly animation: Playable;
  /** The old picture moves together with the new one. */
  readonly isWhole: boolean;
  /** Holds shapes of items that have gone, until they have faded. */
  readonly deleteContainer?: Container;
}

/** How a picture comes, or takes the place of the one before. Undefined where it is just there. */
export function getTransition(
  chart: Chart,
  next: Container,
  old: Container | undefined,
  before: ChartSnapshot | undefined,
  change: string,
): Transition | undefined {
  const [context, duration, bounds] = [chart.getCtx(), getAnimDur(chart), boundsOf(chart)];
  // The toolkit takes a duration of 0 for none given.
  if (duration <= 0) return undefined;
  if (!old) {
    const name = getAnimOnDisplay(chart);
    const animation =
      BlackBoxAnimationHandler.getInAnimation(context, name, next, bounds, duration) ??
      (name === 'auto' ? getOwnDisplayAnim(chart, duration) : undefined);
    return animation && { animation, isWhole: true };
  }
  if (!before) return undefined;
  const whole = BlackBoxAnimationHandler.getCombinedAnimation(context, change, old, next, bounds, duration);
  if (whole) return { animation: whole, isWhole: true };
  const plotArea = chart.getPlotArea();
  if (change !== 'auto' || !plotArea) return undefined;
  const { w, h } = chart.__getPlotAreaSpace();
  const deleteContainer = createClippedGroup(chart, old, new Rectangle(0, 0, w, h));
  const animation = createAnim(before, chart, change, duration, deleteContainer);
  if (deleteContainer.getNumChildren() > 0) plotArea.addChild(deleteContainer);
  return animation && { animation, isWhole: false, deleteContainer };
}
