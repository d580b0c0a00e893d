/** Milliseconds for one task. On a slow phone it may take four times as long without being felt. */
const wanted = { least: 4, most: 10 };

/** So many new rows are drawn in one task that scrolling never waits for a whole block, as far as this phone is quick. */
export class DrawingPace {
  #count = 10;
  #start = 0;

  get count(): number {
    return this.#count;
  }

  /** Called before rows are drawn. */
  start(): void {
    this.#start = performance.now();
  }

  /** Called once they are. */
  end(): void {
    const time = performance.now() - this.#start;
    if (time < wanted.least) this.#count *= 2;
    else if (time > wanted.most) this.#count = Math.max(10, Math.floor(this.#count / 2));
  }
}
