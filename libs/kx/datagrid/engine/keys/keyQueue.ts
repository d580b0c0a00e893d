/** Minimum time between two presses of the Escape key that cancel all waiting, in milliseconds. */
const cancelDelay = 1000;

/**
 * Queues keys while the cell or field that they are meant for is still loading. Otherwise, users who type faster than
 * the data arrives would write into the previous cell.
 */
export class KeyQueue {
  #works = new Set<Promise<boolean>>();
  #events: KeyboardEvent[] = [];

  constructor(private readonly act: (event: KeyboardEvent) => void) {}

  /** Makes keys wait for a task. Drops them if the task fails or resolves to false. */
  async waitFor(work: Promise<boolean>): Promise<void> {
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

  /** Queues the key if it has to wait. Returns whether it does. */
  enqueue(event: KeyboardEvent): boolean {
    if (this.#works.size === 0) return false;
    const first = this.#events.find(({ key }) => key === 'Escape');
    if (event.key === 'Escape' && first && event.timeStamp - first.timeStamp > cancelDelay) {
      // The user has waited long enough, whatever the tasks are.
      this.#works = new Set();
      this.#events = [];
    } else if (!event.repeat) this.#events.push(event);
    return true;
  }
}
