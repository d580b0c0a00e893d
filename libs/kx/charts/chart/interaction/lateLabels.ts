import { Agent } from '../../../plx/util/agent.ts';

interface Labelled {
  updateAriaLabel(): void;
}

const WAIT = 150;

/**
 * By touch a screen reader goes wherever it likes, so that all items need their texts. They get them once the picture has come to
 * rest, since hundreds of texts would hold up a chart that is panned.
 */
export class LateLabels {
  #items: Labelled[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;

  add(item: Labelled): void {
    if (Agent.deferAriaCreation()) return;
    this.#items.push(item);
    this.#timer ??= setTimeout(() => this.#write(), WAIT);
  }

  /** Forgets items whose picture goes. */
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
