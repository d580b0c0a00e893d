import type { EventMetadata } from '../elements/metadata.ts';
import type { PropertyChange } from '../elements/propertyChange.ts';

type Entry = { readonly type: string; readonly change: PropertyChange } | { readonly action: Event };

/**
 * Dispatches an event of a component. For a cancelable event, returns a promise that rejects if a listener prevents the
 * event, or a promise passed to `accept` rejects.
 */
export type Action = (detail?: object) => Promise<void> | undefined;

/** Queue for the events of one element. They are dispatched at the end of the task that caused them. */
export class ElementEvents {
  #queue: Entry[] = [];
  #delivery: Promise<void> | undefined;

  constructor(private readonly element: Element) {}

  /**
   * If a property changes several times within a task, reports it only once, with its value before the first change.
   */
  addChange(type: string, change: PropertyChange): void {
    const earlier = change.subproperty ? undefined : this.#takeChange(type);
    void this.#add({ type, change: earlier ? { ...change, previousValue: earlier.previousValue } : change });
  }

  createAction(type: string, { bubbles = false, cancelable = false }: EventMetadata): Action {
    const dispatch = (detail: object) => {
      const action = new CustomEvent(type, { bubbles, cancelable, detail });
      return { action, delivery: this.#add({ action }) };
    };
    if (!cancelable) {
      return (detail) => {
        dispatch({ ...detail });
        return undefined;
      };
    }
    return async (detail) => {
      const promises: Promise<unknown>[] = [];
      const accept = (promise: Promise<unknown>) => {
        promises.push(promise);
      };
      const { action, delivery } = dispatch({ ...detail, accept });
      await delivery;
      if (action.defaultPrevented) return Promise.reject();
      await Promise.all(promises);
    };
  }

  #takeChange(type: string): PropertyChange | undefined {
    const index = this.#queue.findIndex(
      (entry) => 'change' in entry && entry.type === type && !entry.change.subproperty,
    );
    const [earlier] = index < 0 ? [] : this.#queue.splice(index, 1);
    return earlier && 'change' in earlier ? earlier.change : undefined;
  }

  #add(entry: Entry): Promise<void> {
    this.#queue.push(entry);
    this.#delivery ??= Promise.resolve().then(() => this.#deliver());
    return this.#delivery;
  }

  #deliver(): void {
    // Listeners may cause more events, which are dispatched here too.
    for (let entry = this.#queue.shift(); entry; entry = this.#queue.shift()) {
      const event = 'action' in entry ? entry.action : new CustomEvent(entry.type, { detail: entry.change });
      this.element.dispatchEvent(event);
    }
    this.#delivery = undefined;
  }
}
