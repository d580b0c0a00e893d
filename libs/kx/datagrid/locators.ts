import type { SubIdLocator } from '../widget/baseComponent.ts';
import { gridClass } from './classes.ts';
import { findItem } from './engine/findItem.ts';
import type { GridHost } from './engine/host.ts';
import { headerAxes } from './engine/types.ts';

const subId = { cell: 'kx-datagrid-cell', header: 'kx-datagrid-header', label: 'kx-datagrid-header-label' } as const;

/** Sort icons in headers, by the name in the locator. */
const iconClasses: ReadonlyMap<string, string> = new Map([
  ['kx-datagrid-sort-icon', gridClass.sortIcon],
  ['kx-datagrid-sort-ascending', gridClass.ascendingIcon],
  ['kx-datagrid-sort-descending', gridClass.descendingIcon],
  ['kx-datagrid-sort-default', gridClass.unsortedIcon],
]);

const numberIn = (locator: SubIdLocator, name: string, fallback = -1) => {
  const value = Number.parseInt(String(locator[name]), 10);
  return Number.isNaN(value) ? fallback : value;
};

/** Finds a part of a grid by its locator, for scripts that automate the page. */
export function nodeOf({ root, cells, headers, frame }: GridHost, locator: SubIdLocator | null): Element | null {
  if (!locator?.subId) return root;
  if (locator.subId === subId.cell) {
    return cells.at(numberIn(locator, 'rowIndex'), numberIn(locator, 'columnIndex'))?.element ?? null;
  }
  const axis = headerAxes.find((each) => each === locator.axis);
  const level = numberIn(locator, 'level', 0);
  if (!axis || level < 0) return null;
  if (locator.subId === subId.label) return frame.canvas.querySelector(`[data-label="${axis} ${level}"]`);
  const header = headers.at(axis, numberIn(locator, 'index'), level)?.element;
  if (locator.subId === subId.header) return header ?? null;
  const icon = iconClasses.get(String(locator.subId));
  return (icon && header?.querySelector(`.${icon}`)) || null;
}

/** Inverse of `nodeOf`. Null if the node isn't in a cell, header or label of the grid. */
export function locatorOf(host: GridHost, node: Node): SubIdLocator | null {
  const { item } = findItem(host, node) ?? {};
  if (!item) return null;
  if (item.type === 'cell') return { subId: subId.cell, rowIndex: item.row, columnIndex: item.column };
  if (item.type === 'label') return { subId: subId.label, axis: item.axis, level: item.level };
  const element = node instanceof Element ? node : node.parentElement;
  const [name = subId.header] = [...iconClasses].findLast(([, iconClass]) => element?.closest(`.${iconClass}`)) ?? [];
  return { subId: name, axis: item.axis, index: item.index, level: item.level };
}

/** Returns a copy of the context with which the cell, header or label around a node was drawn. */
export function contextOf(host: GridHost, node: Node): object | null {
  const { blocks } = host.parts;
  const { item, element } = findItem(host, node) ?? {};
  if (!item || !element) return null;
  if (item.type === 'label') {
    const label = blocks.contextOfLabel(item.axis, item.level);
    return label ? { ...label, subId: subId.label } : null;
  }
  if (item.type === 'cell') {
    const cell = host.cells.containing(element);
    return cell ? { ...blocks.contextOf(cell), subId: subId.cell } : null;
  }
  const header = host.headers.containing(element);
  return header ? { ...blocks.contextOfHeader(header), subId: subId.header } : null;
}
