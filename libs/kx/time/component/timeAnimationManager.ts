import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import { Easing } from '../../plx/anim/easing.ts';
import { AnimFadeIn, AnimFadeOut } from '../../plx/anim/fades.ts';
import { ParallelPlayable } from '../../plx/anim/parallelPlayable.ts';
import { Playable } from '../../plx/anim/playable.ts';
import { SequentialPlayable } from '../../plx/anim/sequentialPlayable.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';

/** Reason for the animation: the chart is displayed for the first time, or its data has changed. */
export type AnimationMode = 'none' | 'onDisplay' | 'dataChange';

type Numbers = readonly number[];

/** Collects changes while a chart is drawn, and animates them. */
export class TimeAnimationManager {
  readonly #context: Context;
  readonly #mode: AnimationMode;
  readonly #duration: number;
  readonly #isStaged: boolean;
  readonly #moves: CustomAnimation;
  #hasMoves = false;
  readonly #appearingNodes: Displayable[] = [];
  readonly #disappearingNodes: Displayable[] = [];
  readonly #endCallbacks: (() => void)[] = [];

  /** The duration is in seconds. If staged, removed nodes fade out first, then others move, then new ones fade in. */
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

  /**
   * Animates numbers to their destination, from `start` or their current values. Without an animation, sets them
   * immediately.
   */
  animate<Target extends object>(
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
    if (this.#mode !== 'none') this.#appearingNodes.push(node);
  }

  /** Calls `remove` after the node has faded out. */
  fadeOut(node: Displayable, remove: () => void): void {
    if (this.#mode !== 'none') this.#disappearingNodes.push(node);
    this.runAtEnd(remove);
  }

  /**
   * Runs the callback when the animation ends, after all earlier callbacks. Without an animation, runs it immediately.
   */
  runAtEnd(callback: () => void): void {
    if (this.#mode === 'none') callback();
    else this.#endCallbacks.push(callback);
  }

  /** Undefined if nothing visible changes. Callbacks of `runAtEnd` then run immediately. */
  getAnimation(): Playable | undefined {
    const fadeOut =
      this.#disappearingNodes.length > 0
        ? new AnimFadeOut(this.#context, this.#disappearingNodes, this.#duration)
        : undefined;
    const fadeIn =
      this.#appearingNodes.length > 0 ? new AnimFadeIn(this.#context, this.#appearingNodes, this.#duration) : undefined;
    const stages = [fadeOut, this.#hasMoves ? this.#moves : undefined, fadeIn].filter((stage) => stage !== undefined);
    const runEndCallbacks = () => {
      for (const callback of this.#endCallbacks) callback();
    };
    if (stages.length === 0) {
      runEndCallbacks();
      return undefined;
    }
    // New nodes must be hidden until their stage begins.
    fadeIn?.initialize();
    const animation = this.#isStaged
      ? new SequentialPlayable(this.#context, stages)
      : new ParallelPlayable(this.#context, stages);
    Playable.appendOnEnd(animation, runEndCallbacks);
    return animation;
  }
}
