/*
 * Runs several animations as one and leaves it to subclasses how the children start and stop. A
 * delayed play() initializes the group at once and leaves Start() to the pending request. An
 * immediate play() cancels that request, so the group doesn't start twice.
 */
import type { Context } from '../scene/context.ts';
import { NextFrame } from './nextFrame.ts';
import { Playable } from './playable.ts';

type Children = Playable | undefined | readonly (Playable | undefined)[];

/** Animations that are played as one. */
export abstract class PlayableGroup extends Playable {
  protected readonly children: readonly Playable[];
  readonly #pendingStart = new NextFrame();

  /** Accepts single animations and lists. Undefined items are skipped. */
  constructor(context: Context, ...children: readonly Children[]) {
    super(context);
    this.children = children.flat().filter((child) => child !== undefined);
  }

  override play(isImmediate = false): void {
    if (this.children.length === 0) {
      // No child can report an end here, so the group reports its own.
      this.#pendingStart.request(() => this.CallOnEnd());
    } else if (isImmediate) {
      this.#pendingStart.cancel();
      this.Start();
    } else {
      this.initialize();
      this.#pendingStart.request(() => this.Start());
    }
  }

  /** Also ends animations that haven't started yet. */
  override stop(jumpToEnd = false): void {
    // Must come first, or a pending start could run after the stop.
    this.#pendingStart.cancel();
    this.StopChildren(jumpToEnd);
    this.CallOnEnd();
  }

  protected abstract Start(): void;

  protected abstract StopChildren(jumpToEnd: boolean): void;
}
