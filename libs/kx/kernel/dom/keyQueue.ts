/** Minimum time between a queued Escape key and another one that drops all queued keys, in milliseconds. */
const cancelDelay = 1000;

/**
 * Queues keys while the cell or field that they are meant for is still loading. Otherwise, users who type faster than
 * the data arrives would write into the previous cell.
 */
export class KeyQueue {
  #tasks = new Set<Promise<boolean>>();
  #events: KeyboardEvent[] = [];

  constructor(private readonly handleKey: (event: KeyboardEvent) => void) {}

  /** Makes keys wait for a task. Drops them if the task fails or resolves to false. */
  async waitFor(task: Promise<boolean>): Promise<void> {
    const tasks = this.#tasks;
    tasks.add(task);
    const isDone = await task.catch(() => false);
    tasks.delete(task);
    if (tasks !== this.#tasks) return;
    if (!isDone) this.#events = [];
    while (this.#tasks.size === 0) {
      const next = this.#events.shift();
      if (!next) return;
      this.handleKey(next);
    }
  }

  get hasKeys(): boolean {
    return this.#events.length > 0;
  }

  /** Queues the key if it has to wait. Returns whether it does. */
  enqueue(event: KeyboardEvent): boolean {
    if (this.#tasks.size === 0) return false;
    const firstEscape = this.#events.find(({ key }) => key === 'Escape');
    if (event.key === 'Escape' && firstEscape && event.timeStamp - firstEscape.timeStamp > cancelDelay) {
      // The user has waited long enough, whatever the tasks are.
      this.#tasks = new Set();
      this.#events = [];
    } else if (!event.repeat) this.#events.push(event);
    return true;
  }
}
