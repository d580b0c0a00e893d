/*
 * Turns clicks, ranges, check boxes and changed options into a selection of rows or columns. The
 * `selected` option of the host is the state that everything here reads. Actions of the user pass
 * through `#change`, which can refuse them, and then `#apply`, which writes the options and
 * updates rows, boxes and headers. Changed options reach `#apply` through `#validate` or `#narrow`
 * instead. `settle` starts the first validation when the data is no longer awaited; before that,
 * `applyOption` only notes which option governs.
 */
import { areKeySetsEqual, containsKey } from '../../collections/common/keyLists.ts';
import { selectOnly, toggleSelected } from '../../collections/selection.ts';
import { compareValues } from '../../kernel/equality.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { MutationPart } from '../../providers/events.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { type KeySet, KeySetImpl, KeySetUtils } from '../../providers/keys/keySet.ts';
import { tableClass } from '../classes.ts';
import type { TableHost } from '../host.ts';
import type { SelectionPart } from '../parts.ts';
import type { TableRow } from '../rows.ts';
import { RangeHandles } from './rangeHandles.ts';
import {
  emptySelection,
  isEmptySelection,
  type Selectable,
  type SelectedSets,
  toRanges,
  toSelectedSets,
} from './ranges.ts';
import { makeSelector, RowBoxes } from './rowBoxes.ts';

type Axis = 'row' | 'column';

const selectedClass = 'kx-selected';

/** Selects rows or columns, and writes the selection into the table's options. */
export class TableSelection implements SelectionPart {
  /** Whichever of these two options was set last. It determines the selection. */
  #governing: 'selected' | 'selection' | undefined;
  #isValidated = false;
  /** Key of the row in which the selection started. */
  #anchor: unknown;
  #headerSelector: HTMLElementTagNameMap['kx-selector'] | undefined;
  /** Data of selected rows that aren't displayed. */
  readonly #hiddenRowData = new KeyMap<unknown, unknown>();

  readonly #handles: RangeHandles;
  readonly #boxes: RowBoxes;
  /**
   * Switched by the context menu. While it is true, `#apply` hides the handles for extending a
   * range.
   */
  isNonContiguous = false;

  constructor(private readonly host: TableHost) {
    this.#handles = new RangeHandles(host);
    // Reads the selection at the time of the call, so a box created later, for example during
    // scrolling, shows the current state.
    const isSelected = (key: unknown) => this.#selected.row.has(key);
    this.#boxes = new RowBoxes(host, isSelected, (key) => this.#toggle(key));
  }

  connect(resources: AbortSignal): void {
    this.#boxes.connect(resources);
    resources.addEventListener('abort', () => this.#handles.hide());
  }

  get selectedColumns(): readonly number[] {
    const { column } = this.#selected;
    return this.host.columns.all.flatMap(({ id }, index) => (column.has(id) ? [index] : []));
  }

  /**
   * A range starts here. If the stored anchor is no longer selected, the first selected key
   * replaces it: the first displayed one for an add-all set, otherwise the first in the set.
   */
  get anchorKey(): unknown {
    const { row } = this.#selected;
    if (this.#anchor !== undefined && row.has(this.#anchor)) return this.#anchor;
    return row.isAddAll() ? this.host.rows.all.find(({ key }) => row.has(key))?.key : [...row.values()][0];
  }

  isRowSelected(key: unknown): boolean {
    // In the mode `none`, a row doesn't count as selected even if the option contains its key.
    return this.#modeOf('row') !== 'none' && this.#selected.row.has(key);
  }

  select(
    target: { readonly row: TableRow | undefined } | { readonly column: number },
    { isToggle }: { isToggle: boolean },
  ): void {
    const { rows, columns } = this.host;
    const isRow = 'row' in target;
    const axis = isRow ? 'row' : 'column';
    const key = isRow ? target.row?.key : columns.at(target.column)?.id;
    const mode = this.#modeOf(axis);
    // A click on a header changes nothing if columns can't be selected. A click on a row goes on
    // even without a selectable row, because it still deselects the columns.
    if (!isRow && mode === 'none') return;
    const before = this.#selected;
    const others: SelectedSets = isRow
      ? { ...before, column: emptySelection.column }
      : { ...before, row: emptySelection.row };
    const keys =
      key === undefined || mode === 'none' ? others[axis] : this.#selectKey(others[axis], key, axis, isToggle);
    if (isRow) {
      this.#anchor = key;
      // `#writeFirstSelectedRow` can't find this row among the displayed ones, so its data has to
      // be stored before `#change` leads there.
      if (target.row && !rows.get(key)) this.#hiddenRowData.set(key, target.row.data);
    }
    this.#change({ ...others, [axis]: keys });
  }

  selectRange(axis: Axis, from: number, to: number, order?: readonly unknown[]): void {
    if (this.#modeOf(axis) === 'none') return;
    const { rows, columns } = this.host;
    const allKeys = order ?? (axis === 'row' ? rows.all.map(({ key }) => key) : columns.all.map(({ id }) => id));
    // Both ends are included. An upward range is reversed to keep its start in front: from 3 to 1
    // gives the keys at 3, 2 and 1, so the first selected row is the one at 3.
    const keys = from <= to ? allKeys.slice(from, to + 1) : allKeys.slice(to, from + 1).reverse();
    const before = this.#selected[axis];
    // Keeps the previous set if it has the same keys, because `#change` detects by identity that
    // nothing has changed.
    const isSame = areKeySetsEqual(before, new KeySetImpl(keys));
    this.#change({ ...emptySelection, [axis]: isSame ? before : new KeySetImpl(keys) });
  }

  offerRange(row: number): void {
    if (this.isRowSelected(this.host.rows.at(row)?.key)) this.#handles.show(row);
  }

  selectAll(): void {
    if (this.#modeOf('row') !== 'multiple' || this.host.read('selectAllControl') === 'hidden') return;
    const { row } = this.#selected;
    // An add-all set with exceptions isn't complete. If one row has been deselected, the next call
    // therefore selects all rows again, and only the one after it clears them.
    const isAll = row.isAddAll() && row.deletedValues().size === 0;
    this.#change({ ...emptySelection, row: isAll ? row.clear() : row.addAll() });
  }

  clearRows(): void {
    this.#change({ ...this.#selected, row: emptySelection.row });
  }

  applyOption(option: 'selected' | 'selection' | 'selectionMode' | 'selectionRequired'): void {
    if (option === 'selected' || option === 'selection') this.#governing = option;
    if (option === 'selectionMode') this.#narrow();
    else if (this.#isValidated) void this.#validate();
  }

  settle(): void {
    this.#handles.place();
    this.#boxes.show();
    // The header may have been rendered again.
    this.#showColumns();
    // Ranges can be turned into keys only when the rows are known. The flag is set before the
    // asynchronous validation, so another `settle` doesn't start a second one.
    if (this.#isValidated || this.host.parts.data.isWaiting) return;
    this.#isValidated = true;
    void this.#validate();
  }

  show(rows: readonly TableRow[]): void {
    const selected = this.#modeOf('row') === 'none' ? emptySelection.row : this.#selected.row;
    for (const { element, key } of rows) {
      const isSelected = selected.has(key);
      // Changing a row also changes its cells, which can remove the marks of selected columns. The
      // loop below adds those again, so it has to come second.
      if (element.classList.contains(selectedClass) === isSelected) continue;
      for (const each of [element, ...element.cells]) each.classList.toggle(selectedClass, isSelected);
      element.ariaSelected = String(isSelected);
    }
    for (const column of this.selectedColumns) {
      for (const row of rows) this.host.frame.cell(row, column)?.classList.add(selectedClass);
    }
  }

  requestBoxes(): void {
    this.#boxes.request();
  }

  handleRemoval(keys: Iterable<unknown>): void {
    const { row, column } = this.#selected;
    // An add-all set doesn't list its rows. Deleting keys from it would record them as exceptions
    // instead.
    if (row.isAddAll()) return;
    const remaining = row.delete(keys);
    if (remaining !== row) this.#apply({ row: remaining, column });
    if (this.#isRequired) this.#selectFirst();
  }

  updateIndexes(): void {
    const selected = this.#selected;
    if (!this.#isValidated || isEmptySelection(selected)) return;
    // Ranges contain indexes, which shift when rows are added above although the keys stay the
    // same. With three new rows, index 1 becomes 4. The options are written only if the ranges
    // differ.
    if (!compareValues(toRanges(selected, this.#selectable), this.host.read('selection'))) this.#apply(selected);
  }

  handleUpdate({ keys, data }: MutationPart): void {
    const first = this.host.read('firstSelectedRow');
    // Keys and data correspond by position. Only rows that are already remembered are updated, so
    // the map doesn't grow with each mutation.
    [...keys].forEach((key, index) => {
      const row = data?.[index];
      if (this.#hiddenRowData.has(key)) this.#hiddenRowData.set(key, row);
      if (first && first.key !== null && equals(first.key, key)) {
        this.host.write({ firstSelectedRow: { key, data: row } }, { writesBack: true });
      }
    });
  }

  makeHeaderSelector(): HTMLElement {
    const selector = makeSelector(this.host, tableClass.headerSelector, 'labelSelectAllRows', () => {
      const keys = selector.selectedKeys;
      // Any state of the box other than all rows clears the selection.
      this.#change({ ...emptySelection, row: keys?.isAddAll() ? keys : emptySelection.row });
      // The click has already changed the box. If `#change` refuses, this makes it show the actual
      // selection again.
      this.#showHeader();
    });
    this.#headerSelector = selector;
    Object.assign(selector, { selectionMode: 'all' });
    this.#showHeader();
    return selector;
  }

  #toggle(key: unknown): void {
    const { row } = this.#selected;
    this.#change({ ...emptySelection, row: row.has(key) ? row.delete([key]) : row.add([key]) });
    // If the row has to stay selected, its check box has to stay checked.
    this.#boxes.show();
  }

  get #selected(): SelectedSets {
    const { row, column } = this.host.read('selected') ?? {};
    // Missing sets are replaced by the shared empty ones, so that comparisons by identity also
    // work for an empty selection.
    return { row: row ?? emptySelection.row, column: column ?? emptySelection.column };
  }

  get #isRequired(): boolean {
    return this.host.read('selectionRequired') === true;
  }

  get #selectable(): Selectable {
    const { rows, columns } = this.host;
    return {
      rows: rows.all,
      columns: columns.all.map(({ id }) => id),
      indexOfRow: (key) => rows.get(key)?.index,
      indexOfColumn: (key) => columns.indexOf(key),
    };
  }

  #modeOf(axis: Axis): 'none' | 'single' | 'multiple' {
    return this.host.read('selectionMode')?.[axis] ?? 'none';
  }

  #selectKey(keys: KeySet, key: unknown, axis: Axis, isToggle: boolean): KeySet {
    const rules = { mode: this.#modeOf(axis) };
    if (isToggle) return toggleSelected(keys, key, rules);
    const isLegacy = this.host.theme.layout === 'legacy';
    const isAlone = !keys.isAddAll() && keys.values().size === 1;
    // In the older layout, clicking the only selected row deselects it.
    return isLegacy && keys.has(key) && (isAlone || rules.mode === 'single')
      ? keys.delete([key])
      : selectOnly(keys, key, rules);
  }

  /** Applies a change by the user. A required selection can't become empty. */
  #change(next: SelectedSets): void {
    const { row, column } = this.#selected;
    if (this.host.read('disabled')) return;
    // Identity is sufficient, because callers pass on the original set where nothing changes.
    if ((next.row === row && next.column === column) || (this.#isRequired && isEmptySelection(next))) return;
    this.#apply(next);
    this.host.parts.announcer.announceActive();
  }

  /**
   * Doesn't check `disabled` or `selectionRequired`, so validation can use it too. The options are
   * written first, because the display methods after that read the selection from them.
   */
  #apply(next: SelectedSets, selection = toRanges(next, this.#selectable)): void {
    this.#governing = 'selected';
    this.host.write({ selected: next, selection }, { writesBack: true });
    this.show(this.host.rows.all);
    this.#boxes.show();
    this.#showHeader();
    this.#showColumns();
    this.#writeFirstSelectedRow();
    // Selected columns alone don't justify handles, so only the rows are examined.
    if (isEmptySelection({ ...next, column: emptySelection.column }) || this.isNonContiguous) this.#handles.hide();
  }

  async #validate(): Promise<void> {
    const { host } = this;
    const selection = host.read('selection');
    // Ranges count if they were set last. If neither option has been set through `applyOption`,
    // they count only when there are some and no keys are selected.
    const usesRanges =
      this.#governing === 'selection' ||
      (!this.#governing && Boolean(selection?.length) && isEmptySelection(this.#selected));
    let selected = usesRanges ? toSelectedSets(selection, this.#selectable) : this.#selected;
    // If a required key doesn't exist, it is dropped here. Should nothing remain, `#selectFirst`
    // fills the gap below.
    if (this.#isRequired) selected = await this.#dropUnknown(selected);
    this.#apply(selected);
    if (this.#isRequired) this.#selectFirst();
  }

  /** Reduces the selection to what the current mode allows. */
  #narrow(): void {
    const before = this.#selected;
    const [rows, columns] = [this.host.rows.all.map(({ key }) => key), this.host.columns.all.map(({ id }) => id)];
    const row = narrowTo(this.#modeOf('row'), before.row, rows);
    const column = narrowTo(this.#modeOf('column'), before.column, columns);
    // `narrowTo` returns the same set if the mode allows it, so identity shows whether anything
    // has to be written.
    if (row !== before.row || column !== before.column) this.#apply({ row, column });
  }

  /**
   * Removes rows and columns that don't exist from a required selection. Rows that aren't displayed are looked up in
   * the data.
   */
  async #dropUnknown({ row, column }: SelectedSets): Promise<SelectedSets> {
    const { rows, columns, parts, tasks } = this.host;
    this.#hiddenRowData.clear();
    const unknownColumns = column.isAddAll() ? [] : [...column.values()].filter((id) => columns.indexOf(id) < 0);
    const hiddenKeys = row.isAddAll() ? [] : [...row.values()].filter((key) => !rows.get(key));
    if (hiddenKeys.length > 0) {
      const find = async () => (await parts.data.lookUp(hiddenKeys)) ?? [];
      // A failed lookup counts as finding nothing, so the hidden keys are then removed from the
      // selection.
      const found = await tasks.run('is validating selection-required keys.', find).catch(() => []);
      for (const { data, metadata } of found) this.#hiddenRowData.set(metadata.key, data);
    }
    return {
      row: row.delete(hiddenKeys.filter((key) => !this.#hiddenRowData.has(key))),
      column: column.delete(unknownColumns),
    };
  }

  /**
   * Prefers the first row. The first column is used only if there is no row or rows can't be
   * selected, and without either the selection stays empty.
   */
  #selectFirst(): void {
    if (!isEmptySelection(this.#selected)) return;
    const { rows, columns } = this.host;
    const [row, column] = [rows.at(0), columns.at(0)];
    if (row && this.#modeOf('row') !== 'none') this.#apply({ ...emptySelection, row: new KeySetImpl([row.key]) });
    else if (column && this.#modeOf('column') !== 'none') {
      this.#apply({ ...emptySelection, column: new KeySetImpl([column.id]) });
    }
  }

  #writeFirstSelectedRow(): void {
    const { rows, read, write } = this.host;
    const { row } = this.#selected;
    const [first] = row.isAddAll() ? rows.all.filter(({ key }) => row.has(key)).map(({ key }) => key) : row.values();
    const key = first ?? null;
    const before = read('firstSelectedRow');
    const data = rows.get(key)?.data ?? this.#hiddenRowData.get(key) ?? null;
    // Data is compared by identity, so the option is also written if the same key now has another
    // data object.
    if (!equals(before?.key ?? null, key) || before?.data !== data)
      write({ firstSelectedRow: { key, data } }, { writesBack: true });
  }

  #showHeader(): void {
    if (!this.#headerSelector) return;
    const { row } = this.#selected;
    const { rows, parts } = this.host;
    // The length is checked because `every` is true for an empty table. While more rows can be
    // loaded, the displayed ones aren't all.
    const areAllSelected = rows.length > 0 && !parts.data.hasMore && rows.all.every(({ key }) => row.has(key));
    const isPartial = !areAllSelected && KeySetUtils.toArray(row).length !== 0;
    // Also checks the box if the user has selected every row individually.
    Object.assign(this.#headerSelector, {
      selectedKeys: areAllSelected ? row.addAll() : row,
      indeterminate: isPartial,
    });
  }

  #showColumns(): void {
    const { frame, rows, columns, parts } = this.host;
    const selected = this.selectedColumns;
    for (const index of columns.all.keys()) {
      const header = frame.headerCell(index);
      const isSelected = containsKey(selected, index);
      if (!header || header.classList.contains(selectedClass) === isSelected) continue;
      header.classList.toggle(selectedClass, isSelected);
      for (const row of rows.all) {
        // A cell whose column is deselected stays marked if its row is selected.
        frame.cell(row, index)?.classList.toggle(selectedClass, isSelected || this.isRowSelected(row.key));
      }
      const { element } = parts.addRow;
      if (element) frame.cell({ element }, index)?.classList.toggle(selectedClass, isSelected);
    }
  }
}

/**
 * Returns the given set itself if it already fits. For the mode `single`, an add-all set is
 * reduced to the first selected key in `all`: if the first of five rows is excluded, the second
 * remains.
 */
function narrowTo(mode: 'none' | 'single' | 'multiple', keys: KeySet, all: readonly unknown[]): KeySet {
  if (mode === 'multiple' || isEmpty(keys)) return keys;
  if (mode === 'none') return keys.clear();
  if (!keys.isAddAll() && keys.values().size === 1) return keys;
  const first = keys.isAddAll() ? all.find((key) => keys.has(key)) : [...keys.values()][0];
  return first === undefined ? keys.clear() : new KeySetImpl([first]);
}

/**
 * An add-all set counts as not empty, even if no rows are displayed.
 */
const isEmpty = (keys: KeySet) => !keys.isAddAll() && keys.values().size === 0;
