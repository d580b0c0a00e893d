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
/** Time without highlighted items after which the delay for the first item applies again, in milliseconds. */
const HIGHLIGHT_MODE_END = 1000;
const DIMMED_ALPHA = 0.35;

/**
 * Dims all items that don't share the categories of the one under the pointer. For the first item, this happens after a
 * delay, and for the next ones almost immediately.
 */
export class CategoryRolloverHandler {
  readonly #callback: (event: HighlightEvent) => void;
  #hoverDelay = 50;
  /** While this is true, the next items are highlighted almost immediately. */
  #isHighlighting = false;
  #pendingTimer: ReturnType<typeof setTimeout> | undefined;
  #highlightModeTimer: ReturnType<typeof setTimeout> | undefined;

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
      const peerCategories = new Set(peer.getCategories());
      const isShared = (category: string) => peerCategories.has(category);
      const isBright = categories.length === 0 || (isAnyMatch ? categories.some(isShared) : categories.every(isShared));
      const peerAlpha = isBright ? 1 : alpha || DIMMED_ALPHA;
      if (peer.highlight) peer.highlight(!isBright, peerAlpha);
      else for (const node of peer.getDisplayables?.() ?? []) node.setAlpha(peerAlpha);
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
    clearTimeout(this.#pendingTimer);
    if (isOver) clearTimeout(this.#highlightModeTimer);
    const run = isOver
      ? this.GetRolloverCallback(event, getPeers, options)
      : this.GetRolloutCallback(event, getPeers, options);
    const firstDelay = isOver ? options.firstDelay : LEAVE_DELAY;
    this.#pendingTimer = setTimeout(run, this.#isHighlighting ? this.#hoverDelay : firstDelay);
  }

  setHoverDelay(delay: number): void {
    this.#hoverDelay = delay;
  }

  /** Cancels pending events. */
  destroy(): void {
    clearTimeout(this.#pendingTimer);
    clearTimeout(this.#highlightModeTimer);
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
    clearTimeout(this.#highlightModeTimer);
    this.#highlightModeTimer = setTimeout(() => this.SetHighlightMode(false), HIGHLIGHT_MODE_END);
  }
}
