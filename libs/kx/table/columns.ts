/*
 * Turns the column definitions of the application into complete columns with defaults, a resolved
 * `sortable` and an id. `TableColumns` computes them on first access and returns the same array
 * until `reload`, so callers can compare `all` by identity to notice a reload. The options are
 * read through the owner each time, but changed ones take effect only after `reload`.
 */
import { equals } from '../kernel/keyUtils.ts';
import type { ColumnDefinition, TableOptions } from './tableOptions.ts';

const generatedPrefix = '_hdrCol';

/** Column definition, completed by `columnsDefault`. */
export interface Column extends ColumnDefinition {
  readonly id: string;
}

interface ColumnOwner {
  readonly columns: TableOptions['columns'];
  readonly columnsDefault: TableOptions['columnsDefault'];
  /** Whether the data can be sorted. */
  readonly canSort: boolean;
}

/**
 * Zero and false count as set.
 */
const isSet = (value: unknown) => value !== undefined && value !== null && value !== '';

function completeColumns(owner: ColumnOwner): readonly Column[] {
  const columns = owner.columns ?? [];
  const defaults = owner.columnsDefault ?? {};
  const [first, ...others] = columns;
  const hasContent = (definition: ColumnDefinition) => isSet(definition.headerText) || isSet(definition.field);
  // A single definition without id, header text or field, not even in the defaults, stands for no
  // columns: `[{}]` gives an empty list, whereas `[{}, {}]` gives two columns.
  if (!first || (others.length === 0 && !isSet(first.id) && !hasContent(first) && !hasContent(defaults))) return [];
  return columns.map((definition, index): Column => {
    const column = { ...defaults, ...definition };
    const isAuto = !column.sortable || column.sortable === 'auto';
    // Missing or `auto` becomes `enabled` if the data can be sorted. Otherwise `auto` stays as it
    // is, and a missing value becomes null.
    const sortable = isAuto && owner.canSort ? 'enabled' : (column.sortable ?? null);
    // An empty id is replaced too. The generated one depends on the position, so the third column
    // gets `_hdrCol2`.
    return { ...column, sortable, id: column.id || `${generatedPrefix}${index}` };
  });
}

/**
 * Leaves out undefined values, so that a property set to undefined equals a missing one.
 */
const members = (column: object) => Object.entries(column).filter(([, value]) => value !== undefined);

/** Compares all properties, except for generated ids. */
function isSameColumn(first: Column, second: Column): boolean {
  const [some, others] = [members(first), members(second)];
  return (
    some.length === others.length &&
    some.every(([name, value]) => {
      const other: unknown = Reflect.get(second, name);
      const isGenerated = (id: unknown) => String(id).startsWith(generatedPrefix);
      // Values are compared by identity, so a renderer created anew makes the column differ.
      // Generated ids match each other whatever their number.
      return other === value || (name === 'id' && isGenerated(value) && isGenerated(other));
    })
  );
}

/** Columns of a table, including their defaults. Cached until `reload` is called. */
export class TableColumns {
  #columns: readonly Column[] | undefined;

  constructor(private readonly owner: ColumnOwner) {}

  get all(): readonly Column[] {
    this.#columns ??= completeColumns(this.owner);
    return this.#columns;
  }

  at(index: number): Column | undefined {
    return this.all[index];
  }

  indexOf(id: unknown): number {
    return this.all.findIndex((column) => equals(column.id, id));
  }

  /** Call this when the definitions have changed. Returns whether the columns are different now. */
  reload(): boolean {
    // Undefined if the columns were never read. The lengths then differ, and the result is true.
    const before = this.#columns;
    this.#columns = undefined;
    const after = this.all;
    return (
      before?.length !== after.length || !after.every((column, index) => isSameColumn(column, before[index] ?? column))
    );
  }
}
