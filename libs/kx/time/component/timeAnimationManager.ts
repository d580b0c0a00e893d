import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import { Easing } from '../../plx/anim/easing.ts';
import { AnimFadeIn, AnimFadeOut } from '../../plx/anim/fades.ts';
import { ParallelPlayable } from '../../plx/anim/parallelPlayable.ts';
import { Playable } from '../../plx/anim/playable.ts';
import { SequentialPlayable } from '../../plx/anim/sequentialPlayable.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';

/** Whether the chart comes into view for the first time, or its data have changed. */
export type AnimationMode = 'none' | 'onDisplay' | 'dataChange';

type Numbers = readonly number[];

/** Gathers while a chart is drawn how it gets from the old picture to the new one. */
export class TimeAnimationManager {
  readonly #context: Context;
  readonly #mode: AnimationMode;
  readonly #duration: number;
  readonly #isStaged: boolean;
  readonly #moves: CustomAnimation;
  #hasMoves = false;
  readonly #comers: Displayable[] = [];
  readonly #goers: Displayable[] = [];
  readonly #endings: (() => void)[] = [];

  /** In seconds. Staged, what goes, what moves and what comes have their turns one after another. */
  constructor(context: Context, mode: AnimationMode = 'none', duration = 0, isStaged = false) {
    this.#context = context;
    this.#mode = mode;
    this.#duration = duration;
    this.#isStaged = isStaged;
    this.#moves = new CustomAnimation(context, undefined, duration);
    this.#moves.setEasing(Easing.cubicInOut);
  }

  getAnimationMode(): AnimationMode {
    return this.#mode;
  }

  /** Leads numbers to others, from `start` or from their present values. Without an animation they are there at once. */
  lead<Target extends object>(
    target: Target,
    getter: (this: Target) => Numbers,
    setter: (this: Target, values: Numbers) => void,
    destination: Numbers,
    start?: Numbers,
  ): void {
    if (this.#mode === 'none') {
      setter.call(target, destination);
      return;
    }
    if (start) setter.call(target, start);
    const current = getter.call(target);
    if (destination.every((value, index) => value === current[index])) return;
    this.#hasMoves = true;
    this.#moves.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, target, getter, setter, destination);
  }

  fadeIn(node: Displayable): void {
    if (this.#mode !== 'none') this.#comers.push(node);
  }

  /** Calls `remove` once the node can't be seen any more. */
  fadeOut(node: Displayable, remove: () => void): void {
    if (this.#mode !== 'none') this.#goers.push(node);
    this.atEnd(remove);
  }

  /** Calls back when all is where it goes, in the order of the calls. Without an animation it is so at once. */
  atEnd(callback: () => void): void {
    if (this.#mode === 'none') callback();
    else this.#endings.push(callback);
  }

  /** Undefined where there is nothing to be seen of it. */
  getAnimation(): Playable | undefined {
    const fadeOut = this.#goers.length > 0 ? new AnimFadeOut(this.#context, this.#goers, this.#duration) : undefined;
    const fadeIn = this.#comers.length > 0 ? new AnimFadeIn(this.#context, this.#comers, this.#duration) : undefined;
    const stages = [fadeOut, this.#hasMoves ? this.#moves : undefined, fadeIn].filter((stage) => stage !== undefined);
    const end = () => {
      for (const callback of this.#endings) callback();
    };
    if (stages.length === 0) {
      end();
      return undefined;
    }
    // What comes last is not to be seen before its turn.
    fadeIn?.initialize();
    const animation = this.#isStaged
      ? new SequentialPlayable(this.#context, stages)
      : new ParallelPlayable(this.#context, stages);
    Playable.appendOnEnd(animation, end);
    return animation;
  }
}
