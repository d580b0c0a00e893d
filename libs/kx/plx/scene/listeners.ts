export type ListenerOptions = boolean | AddEventListenerOptions;

export interface ToolkitEvent {
  readonly type: string;
}

/** This type lets listeners for different event types share a list. Each is only called with events of its own type. */
export type Listener = { of(event: ToolkitEvent): void }['of'];

export const isCapture = (options: ListenerOptions | undefined) =>
  typeof options === 'object' ? !!options.capture : !!options;

/** Listeners of one node, by event type and phase. */
export class Listeners {
  readonly #lists = new Map<string, Listener[]>();

  /** Returns true for the first listener of its type and phase. */
  add(type: string, capture: boolean, listener: Listener): boolean {
    const key = `${type}_${capture}`;
    const list = this.#lists.get(key);
    if (list) list.push(listener);
    else this.#lists.set(key, [listener]);
    return !list;
  }

  /** Returns true if it was the last listener of its type and phase. */
  remove(type: string, capture: boolean, listener: Listener): boolean {
    const key = `${type}_${capture}`;
    const list = this.#lists.get(key);
    const index = list?.indexOf(listener) ?? -1;
    if (!list || index < 0) return false;
    list.splice(index, 1);
    return list.length === 0 && this.#lists.delete(key);
  }

  /** Calls the listeners in order, but skips those that another listener has just removed. */
  fire(event: ToolkitEvent, capture: boolean): void {
    const list = this.#lists.get(`${event.type}_${capture}`);
    for (const listener of [...(list ?? [])]) if (list?.includes(listener)) listener(event);
  }
}
