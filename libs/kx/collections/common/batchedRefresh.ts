import type { BusyTasks } from './busyTasks.ts';

/** Rebuilds a collection only once when the application sets several properties in a row. */
export class BatchedRefresh {
  #isScheduled = false;

  constructor(
    private readonly tasks: BusyTasks,
    private readonly refresh: () => void,
  ) {}

  request(): void {
    if (this.#isScheduled) return;
    this.#isScheduled = true;
    const endTask = this.tasks.begin('refreshing');
    queueMicrotask(() => {
      this.#isScheduled = false;
      try {
        this.refresh();
      } finally {
        endTask();
      }
    });
  }
}
