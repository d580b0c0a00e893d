import type { Animator } from './animator.ts';
import { BaseAnimation } from './baseAnimation.ts';

/** An effect whose animator is told by its owner what to do. Without that it is a pause. */
export class CustomAnimation extends BaseAnimation {
  getAnimator(): Animator {
    return this.Animator;
  }
}
