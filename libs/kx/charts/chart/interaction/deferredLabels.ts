import { Agent } from '../../../plx/util/agent.ts';

interface Labelled {
  updateAriaLabel(): void;
}

const LABEL_DELAY = 150;

/**
 * Adds labels for screen readers after a delay. On touch devices, screen readers can jump to any item, so all items
 * need labels. Writing hundreds of them immediately would slow down panning.
 */
export class DeferredLabels {
  #items: Labelled[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  add(item: Labelled): void {
    if (Agent.deferAriaCreation()) return;
    this.#items.push(item);
    this.#timer ??= setTimeout(() => this.#write(), LABEL_DELAY);
  }

  /** Called before the picture of the items is removed. */
  clear(): void {
    this.#items = [];
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  #write(): void {
    const items = this.#items;
    this.clear();
    for (const item of items) item.updateAriaLabel();
  }
}
