type Listener<Event> = (event: Event) => void;

/**
 * Listeners that are removed together. Adding a listener with an AbortSignal takes five times as long. That is
 * noticeable in forms, which have dozens of fields with a dozen listeners each.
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

  /** Removes all listeners. New ones can be added afterwards. */
  end(): void {
    const removals = this.#removals;
    this.#removals = [];
    for (const remove of removals) remove();
  }
}
