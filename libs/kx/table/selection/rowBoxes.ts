import { BatchedRefresh } from '../../collections/common/batchedRefresh.ts';
import '../../collections/selector/selector.ts';
import { KeySetImpl } from '../../providers/keys/keySet.ts';
import { tableClass } from '../classes.ts';
import { lastUntil } from '../data/tableScrollPosition.ts';
import type { TableHost } from '../host.ts';
import { type TableRow, textOfKey } from '../rows.ts';

type Selector = HTMLElementTagNameMap['kx-selector'];

/** `onToggle` is called after the user has clicked the check box, which already shows its new state. */
export function makeSelector(host: TableHost, className: string, label: string, onToggle: () => void): Selector {
  const selector = document.createElement('kx-selector');
  selector.className = className;
  selector.dataset.kxBindingProvider = 'none';
  selector.setAttribute('aria-label', host.translate(label));
  selector.addEventListener('selectedKeysChanged', (event) => {
    if (event instanceof CustomEvent && event.detail.updatedFrom === 'internal') onToggle();
  });
  return selector;
}

/**
 * The check boxes at the start of the rows. Creating one takes longer than all other cells of its row, so only visible
 * rows get one, and the active row, where keys can reach it.
 */
export class RowBoxes {
  readonly #batchedRefresh: BatchedRefresh;

  constructor(
    private readonly host: TableHost,
    private readonly isSelected: (key: unknown) => boolean,
    private readonly toggle: (key: unknown) => void,
  ) {
    this.#batchedRefresh = new BatchedRefresh(host.tasks, () => this.show());
  }

  connect(resources: AbortSignal): void {
    // Scrolling an element around the table also changes which rows are visible.
    const onScroll = ({ target }: Event) => {
      const { root } = this.host;
      if (target instanceof Node && (target.contains(root) || root.contains(target))) this.show();
    };
    document.addEventListener('scroll', onScroll, { capture: true, passive: true, signal: resources });
  }

  /** Calls `show` soon. If several rows are rendered one after another, their positions are measured only once. */
  request(): void {
    if (this.host.hasSelectorColumn) this.#batchedRefresh.request();
  }

  /** Creates missing check boxes of visible rows and the active one, and updates existing ones. */
  show(): void {
    const { hasSelectorColumn, tasks, parts, rows } = this.host;
    if (!hasSelectorColumn) return;
    const { current } = parts.active;
    const activeRow = current?.type === 'row' ? rows.at(current.index) : undefined;
    const rowsWithNewBox = [...this.#rowsInView, ...(activeRow ? [activeRow] : [])].filter((row) => this.#showIn(row));
    if (rowsWithNewBox.length > 0) void tasks.run('making check boxes', () => parts.body.finish(rowsWithNewBox));
  }

  /** Includes rows above and below that will soon be visible. */
  get #rowsInView(): readonly TableRow[] {
    const { rows, parts } = this.host;
    const { visibleRange } = parts.layout;
    // For a high table that scrolls with the page, this is the part in the window, or the nearest one, which may soon
    // scroll into view.
    const height = Math.min(visibleRange.bottom - visibleRange.top, innerHeight);
    if (height <= 0) return [];
    const top = Math.max(visibleRange.top, Math.min(0, visibleRange.bottom - height));
    const topOf = (index: number) => rows.at(index)?.element.getBoundingClientRect().top ?? 0;
    const first = lastUntil(rows.length, topOf, top - height / 2);
    return rows.all.slice(first, lastUntil(rows.length, topOf, top + height * 1.5) + 1);
  }

  /** Returns whether the check box was newly created. */
  #showIn(row: TableRow): boolean {
    const { key } = row;
    const cell = this.host.frame.selectorCellOf(row);
    const box = cell?.querySelector('kx-selector');
    const isSelected = this.isSelected(key);
    const selectedKeys = new KeySetImpl(isSelected ? [key] : []);
    if (box && box.selectedKeys?.has(key) !== isSelected) box.selectedKeys = selectedKeys;
    if (!cell || box) return false;
    const selector = makeSelector(this.host, tableClass.rowSelector, 'labelSelectRow', () => this.toggle(key));
    Object.assign(selector, { rowKey: key, selectionMode: 'multiple', selectedKeys });
    selector.id = `${this.host.id}_table_selector_${textOfKey(key)}`;
    cell.append(selector);
    return true;
  }
}
