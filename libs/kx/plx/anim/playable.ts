import type { Context } from '../scene/context.ts';

type Callback = () => void;

/** An animation or a group of them. Times are seconds. */
export abstract class Playable {
  protected readonly Context: Context;
  #onEnd: Callback | undefined;

  constructor(context: Context) {
    this.Context = context;
  }

  /** Adds what is to be done at the end, after what is done there already. */
  static appendOnEnd(
    playable: { getOnEnd(): Callback | undefined; setOnEnd(callback: Callback): void } | undefined,
    callback: Callback | undefined,
  ): void {
    if (!playable || !callback) return;
    const earlier = playable.getOnEnd();
    playable.setOnEnd(() => {
      earlier?.();
      callback();
    });
  }

  /** Adds what is to be done before the first values are taken, ahead of what is done there already. */
  static prependOnInit(
    animator: { getOnInit(): Callback | undefined; setOnInit(callback: Callback): void } | undefined,
    callback: Callback | undefined,
  ): void {
    if (!animator || !callback) return;
    const later = animator.getOnInit();
    animator.setOnInit(() => {
      callback();
      later?.();
    });
  }

  getOnEnd(): Callback | undefined {
    return this.#onEnd;
  }

  /** Called once, however the animation ends. */
  setOnEnd(callback: Callback | undefined): void {
    this.#onEnd = callback;
  }

  CallOnEnd(): void {
    const callback = this.#onEnd;
    this.#onEnd = undefined;
    callback?.();
  }

  /** Without the delay before it. */
  abstract getDuration(): number;

  /** Puts everything where it starts from. */
  abstract initialize(): void;

  /** Starts with the next frame, unless it is to start at once. */
  abstract play(isImmediate?: boolean): void;

  /** Leaves everything where it is, or takes it to the end. */
  abstract stop(jumpToEnd?: boolean): void;
}
