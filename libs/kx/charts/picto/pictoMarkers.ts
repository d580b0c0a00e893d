/*
 * Draws pictograms as shapes or as images, and animates them when the data changes. Both marker
 * classes pass each kind of change on to the same helpers, which build an animation from the
 * handler's total duration and add it to the handler, with 0 for disappearing, 1 for moving and 2
 * for appearing markers. A marker that replaces an old one takes over the look of the old one
 * first and then changes into its own.
 */
import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { AnimFadeIn, AnimFadeOut } from '../../plx/anim/fades.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import { ImageMarker, type ImageMarkerOptions } from '../../plx/shapes/imageMarker.ts';
import type { Marker } from '../../plx/shapes/marker.ts';
import { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';

/** Parts of the total duration of a data change. Appearing and disappearing is faster than moving. */
const MOVE_SHARE = 0.75;
/**
 * With a total duration of 1000, a fade takes 500 and a move takes 750.
 */
const FADE_SHARE = 0.5;

/**
 * Puts the new marker where the old one was and animates it back to its own place. An old peer of
 * another kind is left alone, and the new marker then appears without a move.
 */
function moveFrom(marker: Marker, handler: DataAnimationHandler, old: Peer): void {
  if (!(old instanceof SimpleMarker || old instanceof ImageMarker)) return;
  // The final values have to be read before the setters below overwrite them with the old marker's
  // values.
  const [dimensions, fill, oldFill] = [marker.getCenterDimensions(), marker.getFill(), old.getFill()];
  const animation = new CustomAnimation(marker.getCtx(), marker, MOVE_SHARE * handler.getAnimDur());
  const animator = animation.getAnimator();
  marker.setCenterDimensions(old.getCenterDimensions());
  animator.addProp(Animator.TYPE_RECTANGLE, marker, marker.getCenterDimensions, marker.setCenterDimensions, dimensions);
  // Only shapes blend their fill. Equal fills need no animation, and if either fill is missing,
  // the marker has its own fill from the start.
  if (marker instanceof SimpleMarker && fill && oldFill && !fill.equals(oldFill)) {
    marker.setFill(oldFill);
    animator.addProp(Animator.TYPE_FILL, marker, marker.getFill, marker.setFill, fill);
  }
  // The new marker now covers the same place, so the old one would show up as a duplicate.
  old.setAlpha(0);
  handler.add(animation, 1);
}

const fadeOut = (marker: Marker, handler: DataAnimationHandler) =>
  handler.add(new AnimFadeOut(marker.getCtx(), marker, FADE_SHARE * handler.getAnimDur()), 0);
const fadeIn = (marker: Marker, handler: DataAnimationHandler) =>
  handler.add(new AnimFadeIn(marker.getCtx(), marker, FADE_SHARE * handler.getAnimDur()), 2);

/** Minimum size of pictograms that are aligned with whole pixels. Smaller ones would touch each other. */
const SMALLEST_ON_PIXELS = 12;

/** A pictogram that is a shape. */
export class PictoChartMarker extends SimpleMarker implements Peer {
  constructor(context: Context, shape: string, cx: number, cy: number, size: number, id: Id) {
    // A size of exactly 12 is still aligned, a size of 11.5 isn't.
    const isOnWholePixels = size >= SMALLEST_ON_PIXELS;
    super(context, shape === 'none' ? undefined : shape, cx, cy, size, size, { isOnWholePixels, id });
  }

  animateUpdate(handler: DataAnimationHandler, old: Peer): void {
    moveFrom(this, handler, old);
  }

  animateDelete(handler: DataAnimationHandler): void {
    fadeOut(this, handler);
  }

  animateInsert(handler: DataAnimationHandler): void {
    fadeIn(this, handler);
  }
}

/** A pictogram that is an image, or a different one for each of its states. */
export class PictoChartImageMarker extends ImageMarker implements Peer {
  constructor(context: Context, cx: number, cy: number, size: number, images: ImageMarkerOptions) {
    super(context, cx, cy, size, size, images);
  }

  animateUpdate(handler: DataAnimationHandler, old: Peer): void {
    moveFrom(this, handler, old);
  }

  animateDelete(handler: DataAnimationHandler): void {
    fadeOut(this, handler);
  }

  animateInsert(handler: DataAnimationHandler): void {
    fadeIn(this, handler);
  }
}
