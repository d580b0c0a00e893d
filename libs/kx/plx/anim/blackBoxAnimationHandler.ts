import { Point } from '../geom/point.ts';
import type { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import { AnimScaleFadeIn } from './animScaleFadeIn.ts';
import type { Animated } from './baseAnimation.ts';
import { CombinedAnimFade, CombinedAnimMoveBy, CombinedAnimScaleFadeIn } from './combinedAnimations.ts';
import { AnimFadeIn } from './fades.ts';
import { AnimMoveBy } from './moves.ts';
import type { Playable } from './playable.ts';

const ALPHA_FADE = 'alphaFade';
const SLIDE_TO_RIGHT = 'slideToRight';
const SLIDE_TO_LEFT = 'slideToLeft';
const ZOOM = 'zoom';

const MIN_SCALE = 0.5;

/** Moves the nodes to their start position beside the bounds, and returns the offset by which they slide in. */
function slide(type: string, objects: Animated, { w }: Rectangle): Point {
  const distance = type === SLIDE_TO_RIGHT ? w : -w;
  for (const object of [objects].flat()) object?.setTranslateX(object.getTranslateX() - distance);
  return new Point(distance, 0);
}

/** Returns the animation for a component's first rendering. Undefined for unknown types. */
function getInAnimation(
  context: Context,
  type: string | undefined,
  objects: Animated,
  bounds: Rectangle,
  duration?: number,
): Playable | undefined {
  switch (type) {
    case ALPHA_FADE:
      return new AnimFadeIn(context, objects, duration);
    case SLIDE_TO_RIGHT:
    case SLIDE_TO_LEFT:
      return new AnimMoveBy(context, objects, slide(type, objects, bounds), duration);
    case ZOOM:
      return new AnimScaleFadeIn(context, objects, bounds, 'C', MIN_SCALE, duration);
    default:
      return undefined;
  }
}

/** Returns the animation that replaces an old rendering with a new one. Undefined for unknown types. */
function getCombinedAnimation(
  context: Context,
  type: string | undefined,
  old: Animated,
  next: Animated,
  bounds: Rectangle,
  duration?: number,
): Playable | undefined {
  switch (type) {
    case ALPHA_FADE:
      return new CombinedAnimFade(context, old, next, duration);
    case SLIDE_TO_RIGHT:
    case SLIDE_TO_LEFT: {
      const offset = slide(type, next, bounds);
      return new CombinedAnimMoveBy(context, old, next, offset, offset, duration);
    }
    case ZOOM:
      return new CombinedAnimScaleFadeIn(context, next, bounds, 'C', MIN_SCALE, duration);
    default:
      return undefined;
  }
}

/** Animations that every component supports by name. They animate its rendering as a whole. */
export const BlackBoxAnimationHandler = {
  ALPHA_FADE,
  SLIDE_TO_RIGHT,
  SLIDE_TO_LEFT,
  ZOOM,
  isSupported: (type: string | undefined): boolean =>
    type === ALPHA_FADE || type === SLIDE_TO_RIGHT || type === SLIDE_TO_LEFT || type === ZOOM,
  getInAnimation,
  getCombinedAnimation,
} as const;
