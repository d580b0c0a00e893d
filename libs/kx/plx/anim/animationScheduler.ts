export interface ScheduledAnimation {
  isRunning(): boolean;
  play(): void;
  stop(): void;
  /** Advances the animation to a time, in milliseconds since the epoch. Returns true when it has ended. */
  processTime(now: number): boolean;
}

/** Advances all animations of one drawing in a single frame loop, which stops while there are none. */
export class AnimationScheduler {
  readonly #items = new Set<ScheduledAnimation>();
  #frame: number | undefined;

  addScheduled(item: ScheduledAnimation): void {
    this.#items.add(item);
    this.play();
  }

  removeScheduled(item: ScheduledAnimation): void {
    this.#items.delete(item);
  }

  play(): void {
    if (this.#frame !== undefined) return;
    this.#requestFrame();
    for (const item of this.#items) if (!item.isRunning()) item.play();
  }

  /** Stops all animations at their current values. */
  destroy(): void {
    for (const item of this.#items) item.stop();
    this.#items.clear();
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
  }

  #requestFrame(): void {
    this.#frame = requestAnimationFrame(() => this.#advance());
  }

  #advance(): void {
    const now = Date.now();
    try {
      for (const item of this.#items) this.#advanceItem(item, now);
    } finally {
      this.#frame = undefined;
      if (this.#items.size > 0) this.#requestFrame();
    }
  }

  /** Removes an animation that throws. The others continue in the next frame. */
  #advanceItem(item: ScheduledAnimation, now: number): void {
    let hasEnded = true;
    try {
      hasEnded = item.processTime(now);
    } finally {
      if (hasEnded) this.#items.delete(item);
    }
  }
}
