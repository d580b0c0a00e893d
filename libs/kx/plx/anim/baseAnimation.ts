import type { Matrix } from '../geom/matrix.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Animator, DEFAULT_DURATION } from './animator.ts';
import type { EasingFunction } from './easing.ts';
import { Playable } from './playable.ts';

/**
 * Nodes that an effect animates. A list is read when the effect starts, so callers can add nodes until then. Undefined
 * items are skipped.
 */
export type Animated = Displayable | readonly (Displayable | undefined)[] | undefined;

/** Base class of effects on nodes. Reads their state when it's first initialized or played. */
export abstract class BaseAnimation extends Playable {
  protected readonly Animator: Animator;
  readonly #objects: Animated;
  readonly #duration: number;
  readonly #matricesToRestore = new Map<Displayable, Matrix>();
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

  /** Reads all destinations before moving any node, since one node can contain another. */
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

  /** Adds the node's destination values to the animator. */
  protected InitEndState(_object: Displayable, _index: number): void {}

  /** Puts the node into its start state. */
  protected InitStartState(_object: Displayable): void {}

  /** Restores the node's current transform at the end, even if the effect is stopped early. */
  protected KeepMatrix(object: Displayable): void {
    this.#matricesToRestore.set(object, object.getMatrix());
  }

  protected OnAnimEnd(): void {
    for (const [object, matrix] of this.#matricesToRestore) object.setMatrix(matrix);
    this.#matricesToRestore.clear();
    this.CallOnEnd();
  }
}
