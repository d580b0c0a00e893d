import type { ListHost } from '../listview/listHost.ts';
import type { ListItem } from '../listview/listItems.ts';
import { ListPresentation } from '../listview/listPresentation.ts';
import { findNearest } from '../listview/neighbours.ts';

export class TreePresentation extends ListPresentation {
  constructor(
    host: ListHost,
    /** Called when rows become visible or hidden. */
    private readonly handleOtherRows: () => void,
  ) {
    super(host);
  }

  /** Does nothing, because the label of a row is always its own text. */
  override restoreLabel(): void {}

  override handleGroup(): void {
    this.handleOtherRows();
  }

  override findNeighbour(item: ListItem, isBeingRemoved: (item: ListItem) => boolean): ListItem | undefined {
    const { previous, next } = findNearest(this.host.items.shown, item, isBeingRemoved);
    return previous ?? next;
  }

  override async animateGroup(group: ListItem, action: 'expand' | 'collapse'): Promise<void> {
    const { classList } = group.element;
    classList.add('kx-treeview-animated');
    try {
      await super.animateGroup(group, action);
    } finally {
      classList.remove('kx-treeview-animated');
    }
  }
}

/** Marks the first and the last row of each group of adjacent selected rows. */
export function markSelectedRuns(shown: readonly ListItem[]): void {
  const isSelected = (item: ListItem | undefined) => item?.element.classList.contains('kx-selected') === true;
  for (const [index, item] of shown.entries()) {
    const { classList } = item.content;
    classList.toggle('kx-treeview-selected-top', isSelected(item) && !isSelected(shown[index - 1]));
    classList.toggle('kx-treeview-selected-bottom', isSelected(item) && !isSelected(shown[index + 1]));
  }
}
