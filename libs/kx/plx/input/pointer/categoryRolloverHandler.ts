import type { ComponentEvent, Peer } from '../../component/contract.ts';

export type HighlightEvent = Extract<ComponentEvent, { type: 'categoryHighlight' }>;

interface RolloverOptions {
  /** Time for which the user must hover over the first item, in milliseconds. */
  readonly firstDelay: number;
  /** Whether one shared category is enough to keep an item bright. By default, it must have all of them. */
  readonly isAnyMatch?: boolean;
  readonly alpha?: number;
}

const LEAVE_DELAY = 250;
const HIGHLIGHT_MODE_END = 1000;
const DIMMED_ALPHA = 0.35;

/**
 * Dims all items that don't share the categories of the one under the pointer. For the first item, this happens after a
 * delay, and for the next ones almost immediately.
 */
export class CategoryRolloverHandler {
  readonly #callback: (event: HighlightEvent) => void;
  #hoverDelay = 50;
  #isHighlighting = false;
  #next: ReturnType<typeof setTimeout> | undefined;
  #end: ReturnType<typeof setTimeout> | undefined;

  constructor(callback: (event: HighlightEvent) => void) {
    this.#callback = callback;
  }

  /** Without categories, all items are bright again. */
  static highlight(
    categories: readonly string[],
    peers: readonly Peer[],
    isAnyMatch = false,
    alpha = DIMMED_ALPHA,
  ): void {
    for (const peer of peers) {
      if (!peer.getCategories) continue;
      const own = new Set(peer.getCategories());
      const isShared = (category: string) => own.has(category);
      const isBright = categories.length === 0 || (isAnyMatch ? categories.some(isShared) : categories.every(isShared));
      const shown = isBright ? 1 : alpha || DIMMED_ALPHA;
      if (peer.highlight) peer.highlight(!isBright, shown);
      else for (const node of peer.getDisplayables?.() ?? []) node.setAlpha(shown);
    }
  }

  /**
   * Replaces a pending event. The component may draw other items before the event is processed, so it passes a function
   * that returns them.
   */
  processEvent(event: HighlightEvent, getPeers: () => readonly Peer[], options: RolloverOptions): void {
    const isOver = event._highlightType === 'over';
    // Applications must be notified of the end even if new data has left no items.
    if (isOver && getPeers().length === 0) return;
    clearTimeout(this.#next);
    if (isOver) clearTimeout(this.#end);
    const run = isOver
      ? this.GetRolloverCallback(event, getPeers, options)
      : this.GetRolloutCallback(event, getPeers, options);
    const firstDelay = isOver ? options.firstDelay : LEAVE_DELAY;
    this.#next = setTimeout(run, this.#isHighlighting ? this.#hoverDelay : firstDelay);
  }

  setHoverDelay(delay: number): void {
    this.#hoverDelay = delay;
  }

  /** Cancels pending events. */
  destroy(): void {
    clearTimeout(this.#next);
    clearTimeout(this.#end);
  }

  protected GetRolloverCallback(
    event: HighlightEvent,
    getPeers: () => readonly Peer[],
    options: RolloverOptions,
  ): () => void {
    return () => {
      this.SetHighlightMode(true);
      CategoryRolloverHandler.highlight(event.categories, getPeers(), options.isAnyMatch, options.alpha);
      this.FireCallback(event);
    };
  }

  protected GetRolloutCallback(
    event: HighlightEvent,
    getPeers: () => readonly Peer[],
    options: RolloverOptions,
  ): () => void {
    return () => {
      CategoryRolloverHandler.highlight(event.categories, getPeers(), options.isAnyMatch, options.alpha);
      this.SetHighlightModeTimeout();
      this.FireCallback(event);
    };
  }

  protected FireCallback(event: HighlightEvent): void {
    this.#callback(event);
  }

  protected SetHighlightMode(isOn: boolean): void {
    this.#isHighlighting = isOn;
  }

  protected SetHighlightModeTimeout(): void {
    clearTimeout(this.#end);
    this.#end = setTimeout(() => this.SetHighlightMode(false), HIGHLIGHT_MODE_END);
  }
}
