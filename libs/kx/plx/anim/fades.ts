/*
 * Animates the opacity of nodes through the animator of the base class, which asks for the end
 * values of all nodes before it applies any start state.
 */
import type { Displayable } from '../scene/displayable.ts';
import { Animator } from './animator.ts';
import { BaseAnimation } from './baseAnimation.ts';

export class AnimFadeIn extends BaseAnimation {
  protected override InitEndState(object: Displayable, _index: number): void {
    this.Animator.addProp(Animator.TYPE_NUMBER, object, object.getAlpha, object.setAlpha, 1);
  }

  /**
   * Whatever alpha the node had before, it fades in from 0 to 1.
   */
  protected override InitStartState(object: Displayable): void {
    object.setAlpha(0);
  }
}

export class AnimFadeOut extends BaseAnimation {
  protected override InitEndState(object: Displayable): void {
    this.Animator.addProp(Animator.TYPE_NUMBER, object, object.getAlpha, object.setAlpha, 0);
  }
}
