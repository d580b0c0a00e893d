import { computed, observable, type ReadonlyObservable } from 'kxs/kxobservable';

/** Layers in front of the screen. The back button closes the topmost one before it leaves the screen. */
export class FrontLayer {
  readonly #layers = observable<readonly (() => void)[]>([]);
  /**
   * Closes the topmost layer, such as the menu or a search. Undefined while none is open. Popups don't count as layers.
   */
  readonly close = computed(() => this.#layers.value.at(-1));
  /** Leaves the screen. Only set by screens that have to ask the user first. */
  leave: (() => void) | undefined;
  /** Number of open alerts and sheets. They handle the back button themselves, like all popups. */
  readonly dialogCount = observable(0);

  get isOpen(): boolean {
    return this.close.value !== undefined || this.dialogCount.value > 0;
  }

  /** Returns a function that removes the layer. Call it when the layer has closed. */
  add(close: () => void): () => void {
    const layer = () => close();
    this.#layers.value = [...this.#layers.peek(), layer];
    return () => {
      this.#layers.value = this.#layers.peek().filter((each) => each !== layer);
    };
  }

  /** Adds a layer while `isOpen` is true. Returns a function that ends this. */
  follow(isOpen: ReadonlyObservable<boolean>, close: () => void): () => void {
    let remove: (() => void) | undefined;
    const update = () => {
      if (isOpen.peek() === Boolean(remove)) return;
      if (remove) remove();
      remove = remove ? undefined : this.add(close);
    };
    const unsubscribe = isOpen.subscribe(update);
    update();
    return () => {
      unsubscribe();
      remove?.();
    };
  }
}
