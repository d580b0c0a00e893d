export type ListenerOptions = boolean | AddEventListenerOptions;

export interface ToolkitEvent {
  readonly type: string;
}

/** A listener for one type of event can stand among those for others: it is called with its own type alone. */
export type Listener = { of(event: ToolkitEvent): void }['of'];

export const isCapture = (options: ListenerOptions | undefined) =>
  typeof options === 'object' ? !!options.capture : !!options;

/** The listeners of one node, by type and by phase. */
export class Listeners {
  readonly #lists = new Map<string, Listener[]>();

  /** Whether it is the first one of its type and phase. */
  add(type: string, capture: boolean, listener: Listener): boolean {
    const key = `${type}_${capture}`;
    const list = this.#lists.get(key);
    if (list) list.push(listener);
    else this.#lists.set(key, [listener]);
    return !list;
  }

  /** Whether it was the last one of its type and phase. */
  remove(type: string, capture: boolean, listener: Listener): boolean {
    const key = `${type}_${capture}`;
    const list = this.#lists.get(key);
    const at = list?.indexOf(listener) ?? -1;
    if (!list || at < 0) return false;
    list.splice(at, 1);
    return list.length === 0 && this.#lists.delete(key);
  }

  /** Calls them in their order. One that another of them takes away is not called any more. */
  fire(event: ToolkitEvent, capture: boolean): void {
    const list = this.#lists.get(`${event.type}_${capture}`);
    for (const listener of [...(list ?? [])]) if (list?.includes(listener)) listener(event);
  }
}
