import type { Animator } from './animator.ts';
import { BaseAnimation } from './baseAnimation.ts';

/** An effect whose owner sets up the animator. Without any properties, it's a pause. */
export class CustomAnimation extends BaseAnimation {
  getAnimator(): Animator {
    return this.Animator;
  }
}
