/*
 * Connects a list to its drag and drop code, which is loaded on demand. The loaded code gets a
 * view of the list that adds the current item, the selected items and the end of a drag to what
 * the host offers. Applying the option starts the loading at most once at a time, keeps the
 * resulting context, and then updates the class that marks the list as reorderable.
 */
import type { CurrentItem } from './currentItem.ts';
import type { DndList } from './dnd/hooks.ts';
import type { ListViewDndContext } from './dnd/listViewDndContext.ts';
import type { ListHost } from './listHost.ts';
import type { ListScroll } from './listScroll.ts';
import type { ListSelection } from './listSelection.ts';

interface Parts {
  readonly current: CurrentItem;
  readonly selection: ListSelection;
  readonly scroll: ListScroll;
}

function makeDndList(host: ListHost, { current, selection, scroll }: Parts): DndList {
  return {
    ...host,
    // A getter, so that each access gives the item that is current at that time.
    get currentItem() {
      return current.item;
    },
    get selectedItems() {
      // Where nothing can be selected, the current item stands in for the selection. Otherwise,
      // the items come in the order in which they are shown, not in which they were selected.
      if (!selection.isEnabled) return current.item ? [current.item] : [];
      return host.items.shown.filter(({ key }) => selection.keys.has(key));
    },
    handleDragEnd(element) {
      // The dragged items were hidden, so others may have been at the top.
      scroll.resume();
      const { activeElement } = document;
      const item = host.items.at(element);
      // The focus is restored only if it is nowhere or still in this list, so it isn't taken from
      // another part of the page.
      const canTakeFocus = !activeElement || activeElement === document.body || host.root.contains(activeElement);
      if (item && canTakeFocus) current.restoreFocus(item);
    },
  };
}

/** Loads the code for drag and drop only if the application enables it, because few lists use it. */
export class ListDnd {
  #context: ListViewDndContext | undefined;
  #isLoading = false;

  readonly #list: DndList;

  constructor(
    host: ListHost,
    parts: Parts,
    private readonly create: (list: DndList) => Promise<ListViewDndContext>,
  ) {
    this.#list = makeDndList(host, parts);
  }

  get context(): ListViewDndContext | undefined {
    return this.#context;
  }

  /** Applies the option after the application has set it. */
  async applyOption(signal: AbortSignal): Promise<void> {
    const { root, tasks } = this.#list;
    // A call during loading skips this block, and the first call updates the class once the code
    // has arrived.
    if (!this.#context && !this.#isLoading && this.#list.read('dnd')) {
      this.#isLoading = true;
      try {
        const context = await tasks.run('loading drag and drop', () => this.create(this.#list));
        // If the signal aborts during loading, the context is dropped, and a later call can load
        // it again.
        if (signal.aborted) return;
        this.#context = context;
        context.listen(signal);
      } finally {
        // Also runs when loading fails, so that a later call can try again.
        this.#isLoading = false;
      }
    }
    root.classList.toggle('kx-listview-reorderable', this.#context?.IsItemReOrdering() ?? false);
  }
}
