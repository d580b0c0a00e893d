import type { Id } from '../../plx/component/contract.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import type { NBoxBand, NBoxCellOptions, NBoxNodeOptions, NBoxOptions } from '../nboxOptions.ts';
import { createGroups, getGroupCategories, type NBoxGroup } from './groups.ts';

interface CellCounts {
  readonly total: readonly number[];
  /** Undefined if no categories are highlighted. */
  readonly highlighted: readonly number[] | undefined;
}

const indexById = (bands: readonly NBoxBand[]) => new Map(bands.map(({ id }, index) => [id, index]));

/** Prepares the data of one render. Cells are numbered row by row, from the bottom. */
export class NBoxModel {
  readonly rows: readonly NBoxBand[];
  readonly columns: readonly NBoxBand[];
  readonly cells: readonly NBoxCellOptions[];
  readonly nodes: readonly NBoxNodeOptions[];
  readonly isGrouped: boolean;
  readonly maximizedRow: number | undefined;
  readonly maximizedColumn: number | undefined;
  /** Whether the options contain a row or column to maximize that is unknown or can't be maximized. */
  readonly hasInvalidMaximum: boolean;
  readonly #rowIndex: ReadonlyMap<string, number>;
  readonly #columnIndex: ReadonlyMap<string, number>;
  #groups: readonly NBoxGroup[] | undefined;
  #counts: { readonly by: readonly string[] | undefined; readonly counts: CellCounts } | undefined;

  constructor(private readonly options: NBoxOptions) {
    const { rows = [], columns = [], cells = [], nodes = [], maximizedRow, maximizedColumn } = options;
    [this.rows, this.columns, this.nodes] = [rows, columns, nodes];
    this.#rowIndex = indexById(rows);
    this.#columnIndex = indexById(columns);
    this.cells = rows.flatMap((row) =>
      columns.map((column) => {
        // The last description of a cell applies.
        const found = cells.findLast((cell) => cell.row === row.id && cell.column === column.id);
        return found ?? { row: row.id, column: column.id };
      }),
    );
    const hasGroups = nodes.some((node) => getGroupCategories(node, options.groupAttributes).length > 0);
    this.isGrouped = (options.groupBehavior ?? 'none') !== 'none' && hasGroups;
    const isKnown = (indexes: ReadonlyMap<string, number>, id: string | null | undefined) => !id || indexes.has(id);
    const areIdsKnown = isKnown(this.#rowIndex, maximizedRow) && isKnown(this.#columnIndex, maximizedColumn);
    const canMaximize = areIdsKnown && !(this.isGrouped && options.groupBehavior === 'acrossCells');
    this.hasInvalidMaximum = !canMaximize && Boolean(maximizedRow || maximizedColumn);
    this.maximizedRow = canMaximize && maximizedRow ? this.#rowIndex.get(maximizedRow) : undefined;
    this.maximizedColumn = canMaximize && maximizedColumn ? this.#columnIndex.get(maximizedColumn) : undefined;
  }

  get hasData(): boolean {
    return this.rows.length > 0 && this.columns.length > 0;
  }

  get isWithinCell(): boolean {
    return this.options.groupBehavior === 'withinCell';
  }

  getCellIndex(row: string, column: string): number | undefined {
    const [rowIndex, columnIndex] = [this.#rowIndex.get(row), this.#columnIndex.get(column)];
    return rowIndex === undefined || columnIndex === undefined
      ? undefined
      : rowIndex * this.columns.length + columnIndex;
  }

  getRowOf = (cell: number): number => Math.floor(cell / this.columns.length);

  getColumnOf = (cell: number): number => cell % this.columns.length;

  /** Returns the index of a node's cell. Undefined if the node is hidden, or if there is no such cell. */
  readonly cellOf = (node: NBoxNodeOptions): number | undefined => {
    const { hiddenCategories = [] } = this.options;
    const isHidden = (node.categories ?? []).some((category) => hiddenCategories.includes(category));
    return isHidden ? undefined : this.getCellIndex(node.row, node.column);
  };

  isMaximized(cell: number): boolean {
    return this.getRowOf(cell) === this.maximizedRow && this.getColumnOf(cell) === this.maximizedColumn;
  }

  /** Whether the cell is reduced to make room for a maximized one. */
  isMinimized(cell: number): boolean {
    const { maximizedRow, maximizedColumn } = this;
    const isBeside = (index: number, maximized: number | undefined) => maximized !== undefined && index !== maximized;
    return isBeside(this.getRowOf(cell), maximizedRow) || isBeside(this.getColumnOf(cell), maximizedColumn);
  }

  getCount(cell: number): number {
    return this.#getCounts().total[cell] ?? 0;
  }

  /** Undefined if no categories are highlighted. */
  getHighlightedCount(cell: number): number | undefined {
    return this.#getCounts().highlighted?.[cell];
  }

  /**
   * Counts again when other categories are highlighted, because the n-box then updates the counts without a new model.
   */
  #getCounts(): CellCounts {
    const { highlightedCategories: by } = this.options;
    if (this.#counts && this.#counts.by === by) return this.#counts.counts;
    const total = this.cells.map(() => 0);
    const highlighted = this.cells.map(() => 0);
    for (const node of this.nodes) {
      const cell = this.cellOf(node);
      if (cell === undefined) continue;
      total[cell] = (total[cell] ?? 0) + 1;
      if (this.isHighlighted(node)) highlighted[cell] = (highlighted[cell] ?? 0) + 1;
    }
    const counts = { total, highlighted: this.isHighlighting ? highlighted : undefined };
    this.#counts = { by, counts };
    return counts;
  }

  get isHighlighting(): boolean {
    return (this.options.highlightedCategories ?? []).length > 0;
  }

  isHighlighted(node: NBoxNodeOptions): boolean {
    const { highlightedCategories = [], highlightMatch } = this.options;
    if (highlightedCategories.length === 0) return false;
    const nodeCategories = new Set(node.categories ?? []);
    const isNodeCategory = (category: string) => nodeCategories.has(category);
    return highlightMatch === 'any'
      ? highlightedCategories.some(isNodeCategory)
      : highlightedCategories.every(isNodeCategory);
  }

  /** Puts highlighted nodes before the others. Selected nodes come first in each of the two parts. */
  sortNodes(indexes: readonly number[]): readonly number[] {
    const { selection = [] } = this.options;
    const selected = new KeyAwareSet(selection);
    const rank = (index: number) => {
      const node = this.nodes[index];
      return node ? (this.isHighlighted(node) ? 0 : 2) + (selected.has(node.id) ? 0 : 1) : 0;
    };
    const ranks = new Map(indexes.map((index) => [index, rank(index)]));
    return [...indexes].sort((one, other) => (ranks.get(one) ?? 0) - (ranks.get(other) ?? 0));
  }

  /** Returns the nodes of each cell, in display order. */
  getNodesByCell(): ReadonlyMap<number, readonly number[]> {
    const byCell = new Map<number, number[]>();
    for (const [index, node] of this.nodes.entries()) {
      const cell = this.cellOf(node);
      if (cell === undefined || this.isMinimized(cell)) continue;
      const indexes = byCell.get(cell);
      if (indexes) indexes.push(index);
      else byCell.set(cell, [index]);
    }
    return new Map([...byCell].map(([cell, indexes]) => [cell, this.sortNodes(indexes)]));
  }

  get groups(): readonly NBoxGroup[] {
    this.#groups ??= this.isGrouped ? createGroups(this.nodes, this.cellOf, this.isWithinCell, this.options) : [];
    return this.#groups;
  }

  getMembers({ members }: NBoxGroup): readonly NBoxNodeOptions[] {
    return members.flatMap((index) => this.nodes[index] ?? []);
  }

  /** Returns an empty text if the members have only their appearance in common. */
  getGroupLabel(group: NBoxGroup): string {
    const [first] = this.getMembers(group);
    const { _groupLabels = {}, translations } = this.options;
    if (group.isOther) return translations?.labelOther ?? '';
    if (first?.groupCategory) return first.groupCategory;
    if (!first?._groupCategories) return this.getSharedCategories(group).join(', ');
    return first._groupCategories.map((category) => _groupLabels[category] ?? category).join(', ');
  }

  /** Returns the categories that all members of a group have in common. */
  getSharedCategories(group: NBoxGroup): readonly string[] {
    const [first, ...others] = this.getMembers(group);
    const isShared = (category: string) => others.every(({ categories = [] }) => categories.includes(category));
    return (first?.categories ?? []).filter(isShared);
  }

  /** Returns the position as fractions of the grid, in reading direction and from the bottom. */
  getPosition(node: NBoxNodeOptions): readonly [x: number, y: number] {
    const cell = this.getCellIndex(node.row, node.column) ?? 0;
    const [row, column] = [this.getRowOf(cell), this.getColumnOf(cell)];
    return [
      node.xPercentage ?? (column + 0.5) / this.columns.length,
      node.yPercentage ?? (row + 0.5) / this.rows.length,
    ];
  }

  /** Replaces the ids of groups with those of their members. */
  toNodeIds(ids: readonly Id[]): readonly Id[] {
    const groups = new Map<Id, NBoxGroup>(this.groups.map((group) => [group.id, group]));
    const members = ids.flatMap((id) => {
      const group = groups.get(id);
      return group ? this.getMembers(group).map((member) => member.id) : [];
    });
    return [...new Set([...ids.filter((id) => !groups.has(id)), ...members])];
  }
}
