import type { Context } from '../scene/context.ts';

type Callback = () => void;

/** An animation or a group of animations. Times are in seconds. */
export abstract class Playable {
  protected readonly Context: Context;
  #onEnd: Callback | undefined;

  constructor(context: Context) {
    this.Context = context;
  }

  /** Adds a callback for the end, which runs after the existing one. */
  static appendOnEnd(
    playable: { getOnEnd(): Callback | undefined; setOnEnd(callback: Callback): void } | undefined,
    callback: Callback | undefined,
  ): void {
    if (!playable || !callback) return;
    const existingCallback = playable.getOnEnd();
    playable.setOnEnd(() => {
      existingCallback?.();
      callback();
    });
  }

  /** Adds a callback that runs before the start values are read, and before the existing callback. */
  static prependOnInit(
    animator: { getOnInit(): Callback | undefined; setOnInit(callback: Callback): void } | undefined,
    callback: Callback | undefined,
  ): void {
    if (!animator || !callback) return;
    const existingCallback = animator.getOnInit();
    animator.setOnInit(() => {
      callback();
      existingCallback?.();
    });
  }

  getOnEnd(): Callback | undefined {
    return this.#onEnd;
  }

  /** The callback is called once, no matter how the animation ends. */
  setOnEnd(callback: Callback | undefined): void {
    this.#onEnd = callback;
  }

  CallOnEnd(): void {
    const callback = this.#onEnd;
    this.#onEnd = undefined;
    callback?.();
  }

  /** Returns the duration without the initial delay. */
  abstract getDuration(): number;

  /** Puts everything into its start state. */
  abstract initialize(): void;

  /** Starts in the next frame, or right now if `isImmediate`. */
  abstract play(isImmediate?: boolean): void;

  /** Stops at the current values, or jumps to the end. */
  abstract stop(jumpToEnd?: boolean): void;
}
