type Listener<Event> = (event: Event) => void;

/**
 * Listeners that end together. An AbortSignal does the same, but adding a listener with one takes five times as long, which
 * shows in forms: they have dozens of fields with a dozen listeners each.
 */
export class ListenerGroup {
  #removals: (() => void)[] = [];

  add<Type extends keyof HTMLElementEventMap>(
    target: HTMLElement,
    type: Type,
    listener: Listener<HTMLElementEventMap[Type]>,
  ): void;
  add(target: HTMLElement, type: string, listener: Listener<Event>): void;
  add(target: HTMLElement, type: string, listener: Listener<Event>): void {
    target.addEventListener(type, listener);
    this.#removals.push(() => target.removeEventListener(type, listener));
  }

  /** Others can be added afterwards. */
  end(): void {
    const removals = this.#removals;
    this.#removals = [];
    for (const remove of removals) remove();
  }
}
