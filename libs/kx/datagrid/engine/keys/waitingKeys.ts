/** Milliseconds between two presses of the Escape key after which nothing is waited for any longer. */
const patience = 1000;

/**
 * Keeps the keys that the user presses while the cell or field that they are meant for is still on its way. A user who writes
 * down a column faster than the data come would otherwise write into the cell before.
 */
export class WaitingKeys {
  #works = new Set<Promise<boolean>>();
  #events: KeyboardEvent[] = [];

  constructor(private readonly act: (event: KeyboardEvent) => void) {}

  /** Has keys wait for something. When it comes to nothing, so do they. */
  async hold(work: Promise<boolean>): Promise<void> {
    const works = this.#works;
    works.add(work);
    const isDone = await work.catch(() => false);
    works.delete(work);
    if (works !== this.#works) return;
    if (!isDone) this.#events = [];
    while (this.#works.size === 0) {
      const next = this.#events.shift();
      if (!next) return;
      this.act(next);
    }
  }

  get hasKeys(): boolean {
    return this.#events.length > 0;
  }

  /** Returns whether the key has to wait. */
  take(event: KeyboardEvent): boolean {
    if (this.#works.size === 0) return false;
    const first = this.#events.find(({ key }) => key === 'Escape');
    if (event.key === 'Escape' && first && event.timeStamp - first.timeStamp > patience) {
      // Whatever it is, the user has waited long enough.
      this.#works = new Set();
      this.#events = [];
    } else if (!event.repeat) this.#events.push(event);
    return true;
  }
}
