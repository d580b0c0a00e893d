/*
 * Builds transitions between two renderings out of simpler effects, which the constructors pass to
 * the parallel group they extend. The classes keep no state of their own: they only decide which
 * nodes an effect gets and when it starts. Playing, stopping and the end callback come from the
 * group.
 */
import type { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import { DEFAULT_DURATION } from './animator.ts';
import { AnimScaleFadeIn } from './animScaleFadeIn.ts';
import type { Animated } from './baseAnimation.ts';
import type { CompassPoint } from './compass.ts';
import { AnimFadeIn, AnimFadeOut } from './fades.ts';
import { AnimMoveBy, type Points } from './moves.ts';
import { ParallelPlayable } from './parallelPlayable.ts';

// Effects that replace an old rendering with a new one.

export class CombinedAnimFade extends ParallelPlayable {
  constructor(context: Context, old: Animated, next: Animated, duration = DEFAULT_DURATION, delay = 0) {
    // The new nodes start when the old ones are half faded. With duration 1 and delay 0, the old
    // ones fade from 0 to 1 s and the new ones from 0.5 to 1.5 s.
    super(
      context,
      new AnimFadeOut(context, old, duration, delay),
      new AnimFadeIn(context, next, duration, duration / 2 + delay),
    );
  }
}

export class CombinedAnimMoveBy extends ParallelPlayable {
  constructor(
    context: Context,
    old: Animated,
    next: Animated,
    oldOffsets: Points,
    nextOffsets: Points,
    duration?: number,
    delay?: number,
  ) {
    // Offsets are relative, so the caller must put the new nodes at their start position first.
    super(
      context,
      new AnimMoveBy(context, old, oldOffsets, duration, delay),
      new AnimMoveBy(context, next, nextOffsets, duration, delay),
    );
  }
}

/** The old rendering stays in place while the new one grows over it. */
export class CombinedAnimScaleFadeIn extends ParallelPlayable {
  constructor(
    context: Context,
    next: Animated,
    bounds: Rectangle,
    from?: CompassPoint,
    minScale?: number,
    duration?: number,
    delay = 0,
  ) {
    // The delay needs its default of 0, since adding undefined would give NaN.
    super(context, new AnimScaleFadeIn(context, next, bounds, from, minScale, duration, 0.3 + delay));
  }
}
