import type { EndLoading } from '../listview/content/contentHandler.ts';
import type { ListHost } from '../listview/listHost.ts';
import type { ListItem } from '../listview/listItems.ts';

/** Tells screen reader users which rows are on their way, and when they have come. */
export class TreeStatus {
  readonly #element = document.createElement('div');

  constructor(private readonly host: ListHost) {}

  attach(): void {
    this.#element.className = 'kx-helper-hidden-accessible';
    this.#element.role = 'status';
    this.host.root.prepend(this.#element);
  }

  /** Takes what ends the loading of the rows below an item, or of all rows, and returns what also tells of that end. */
  follow(end: () => void, item?: ListItem): EndLoading {
    const { list, root } = this.host;
    const nodeText = item?.content.textContent.replace('chevron_right', '').trim() ?? (list.ariaLabel || root.id);
    let isOver = false;
    this.#element.textContent = this.host.translate('retrievingDataAria', { nodeText });
    return (haveCome) => {
      end();
      if (isOver) return;
      isOver = true;
      this.#element.textContent = haveCome ? this.host.translate('receivedDataAria', { nodeText }) : '';
    };
  }
}
