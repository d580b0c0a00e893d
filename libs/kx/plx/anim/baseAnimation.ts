import type { Matrix } from '../geom/matrix.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Animator, DEFAULT_DURATION } from './animator.ts';
import type { EasingFunction } from './easing.ts';
import { Playable } from './playable.ts';

/** What an effect moves. A list is read when the effect starts, so that it can still grow until then. It may have gaps. */
export type Animated = Displayable | readonly (Displayable | undefined)[] | undefined;

/** An effect on some nodes. It looks at them when it is first played. */
export abstract class BaseAnimation extends Playable {
  protected readonly Animator: Animator;
  readonly #objects: Animated;
  readonly #duration: number;
  readonly #kept = new Map<Displayable, Matrix>();
  #isInitialized = false;

  constructor(context: Context, objects: Animated, duration?: number, delay?: number) {
    super(context);
    this.#objects = objects;
    this.#duration = duration || DEFAULT_DURATION;
    this.Animator = new Animator(context, this.#duration, delay);
    this.Animator.setOnEnd(() => this.OnAnimEnd());
  }

  isRunning(): boolean {
    return this.Animator.isRunning();
  }

  override getDuration(): number {
    return this.#duration;
  }

  setEasing(easing: EasingFunction): void {
    this.Animator.setEasing(easing);
  }

  /** All destinations are read before the first node moves, since one can stand inside another. */
  override initialize(): void {
    if (this.#isInitialized) return;
    this.#isInitialized = true;
    const objects = [this.#objects].flat().filter((object) => object !== undefined);
    for (const [index, object] of objects.entries()) this.InitEndState(object, index);
    for (const object of objects) this.InitStartState(object);
  }

  override play(isImmediate = false): void {
    this.initialize();
    this.Animator.play(isImmediate);
  }

  override stop(jumpToEnd = false): void {
    if (jumpToEnd) this.initialize();
    this.Animator.stop(jumpToEnd);
  }

  /** Tells the animator where the node is to be led. */
  protected InitEndState(_object: Displayable, _index: number): void {}

  /** Puts the node where it starts from. */
  protected InitStartState(_object: Displayable): void {}

  /** Gives the node its present transform back at the end, even if the effect is stopped before. */
  protected KeepMatrix(object: Displayable): void {
    this.#kept.set(object, object.getMatrix());
  }

  protected OnAnimEnd(): void {
    for (const [object, matrix] of this.#kept) object.setMatrix(matrix);
    this.#kept.clear();
    this.CallOnEnd();
  }
}
