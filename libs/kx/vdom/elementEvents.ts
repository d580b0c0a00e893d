import type { EventMetadata } from '../elements/metadata.ts';
import type { PropertyChange } from '../elements/propertyChange.ts';

type Entry = { readonly type: string; readonly change: PropertyChange } | { readonly action: Event };

/** Makes one event of a component happen. For one that can be cancelled it tells how the page took it. */
export type Action = (detail?: object) => Promise<void> | undefined;

/** The events of one element, which the page hears at the end of the task that caused them. */
export class ElementEvents {
  #queue: Entry[] = [];
  #delivery: Promise<void> | undefined;

  constructor(private readonly element: Element) {}

  /** A property that gets several values within a task is told of once, with the value before the first of them. */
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
      const accepted: Promise<unknown>[] = [];
      const accept = (promise: Promise<unknown>) => {
        accepted.push(promise);
      };
      const { action, delivery } = dispatch({ ...detail, accept });
      await delivery;
      if (action.defaultPrevented) return Promise.reject();
      await Promise.all(accepted);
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
    // Listeners may cause more, which belongs to this delivery too.
    for (let entry = this.#queue.shift(); entry; entry = this.#queue.shift()) {
      const event = 'action' in entry ? entry.action : new CustomEvent(entry.type, { detail: entry.change });
      this.element.dispatchEvent(event);
    }
    this.#delivery = undefined;
  }
}
