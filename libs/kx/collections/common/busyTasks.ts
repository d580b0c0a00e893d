import { Context } from '../../kernel/busy/context.ts';

/** Holds a single busy state for a component while any of its tasks is running. */
export class BusyTasks {
  readonly #descriptions = new Set<{ readonly description: string }>();
  #release: (() => void) | undefined;

  constructor(private readonly element: Element) {}

  /** Returns a function that ends the task. Calling it again has no effect. */
  begin(description: string): () => void {
    const task = { description };
    this.#descriptions.add(task);
    this.#release ??= Context.getContext(this.element)
      .getBusyContext()
      .addBusyState({
        description: () =>
          `${this.element.id || this.element.localName}: ${[...this.#descriptions].map((each) => each.description).join(', ')}`,
      });
    return () => {
      this.#descriptions.delete(task);
      if (this.#descriptions.size > 0) return;
      this.#release?.();
      this.#release = undefined;
    };
  }

  async run<Result>(description: string, work: () => Promise<Result>): Promise<Result> {
    const end = this.begin(description);
    try {
      return await work();
    } finally {
      end();
    }
  }
}
