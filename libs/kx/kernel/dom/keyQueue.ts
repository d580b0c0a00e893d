/** Minimum time between a queued Escape key and another one that drops all queued keys, in milliseconds. */
const cancelDelay = 1000;

/**
 * Queues keys while the cell or field that they are meant for is still loading. Otherwise, users who type faster than
 * the data arrives would write into the previous cell.
 */
export class KeyQueue {
  #tasks = new Set<Promise<boolean>>();
  #inputs: (KeyboardEvent | (() => void))[] = [];

  constructor(private readonly handleKey: (event: KeyboardEvent) => void) {}

  /** Makes keys wait for a task. Drops them if the task fails or resolves to false. */
  async waitFor(task: Promise<boolean>): Promise<void> {
    const tasks = this.#tasks;
    tasks.add(task);
    const isDone = await task.catch(() => false);
    tasks.delete(task);
    if (tasks !== this.#tasks) return;
    if (!isDone) this.#inputs = [];
    while (!this.isWaiting) {
      const next = this.#inputs.shift();
      if (!next) return;
      if (typeof next === 'function') next();
      else this.handleKey(next);
    }
  }

  get isWaiting(): boolean {
    return this.#tasks.size > 0;
  }

  get hasKeys(): boolean {
    return this.#inputs.length > 0;
  }

  /** Calls back after the queued keys were handled, or immediately if nothing has to wait. */
  runInOrder(callback: () => void): void {
    if (this.isWaiting) this.#inputs.push(callback);
    else callback();
  }

  /** Queues the key if it has to wait. Returns whether it does. */
  enqueue(event: KeyboardEvent): boolean {
    if (!this.isWaiting) return false;
    const firstEscape = this.#inputs.find((input) => typeof input !== 'function' && input.key === 'Escape');
    const isLate = firstEscape instanceof KeyboardEvent && event.timeStamp - firstEscape.timeStamp > cancelDelay;
    if (event.key === 'Escape' && isLate) {
      // The user has waited long enough, whatever the tasks are.
      this.#tasks = new Set();
      this.#inputs = [];
    } else if (!event.repeat) this.#inputs.push(event);
    return true;
  }
}
