import { isPlainRecord } from '../kernel/plainRecord.ts';

/** An attribute of the rows, or the names of the aggregated data values. */
export type CubeLevel = { readonly attribute: string } | { readonly dataValue: true };

export interface CubeLayoutEntry {
  /** Axis 0 contains the columns, axis 1 the rows. Other axes select pages. */
  readonly axis: number;
  readonly levels: CubeLevel[];
}

interface Node {
  readonly value: unknown;
  readonly children: Map<unknown, Node>;
  /** Index of the first position on the axis that belongs to this node. */
  start: number;
  extent: number;
}

const createNode = (value: unknown): Node => ({ value, children: new Map(), start: 0, extent: 0 });

/** The positions along an axis, grouped by its levels from the outermost to the innermost. */
export class CubeAxis {
  readonly #root = createNode(undefined);
  /**
   * For each level, its values in the order in which they first appear in the rows. The order is the same below each
   * header.
   */
  readonly #valueOrders: readonly Map<unknown, number>[];
  #cachedPositions: readonly (readonly Node[])[] | undefined;

  constructor(readonly levels: readonly CubeLevel[]) {
    this.#valueOrders = levels.map(() => new Map());
  }

  /** Returns the paths that a row belongs to. There are several if the axis has a level for data values. */
  getPaths(row: unknown, dataValues: readonly string[]): readonly (readonly unknown[])[] {
    const hasDataValueLevel = this.levels.some((level) => 'dataValue' in level);
    return (hasDataValueLevel ? dataValues : [undefined]).map((dataValue) =>
      this.levels.map((level) => {
        if ('dataValue' in level) return dataValue;
        return isPlainRecord(row) ? row[level.attribute] : undefined;
      }),
    );
  }

  add(path: readonly unknown[]): void {
    let node = this.#root;
    for (const [level, value] of path.entries()) {
      const order = this.#valueOrders[level];
      if (!order?.has(value)) order?.set(value, order.size);
      const next = node.children.get(value) ?? createNode(value);
      node.children.set(value, next);
      node = next;
    }
    this.#cachedPositions = undefined;
  }

  get #positions(): readonly (readonly Node[])[] {
    if (this.#cachedPositions) return this.#cachedPositions;
    const paths: (readonly Node[])[] = [];
    const walk = (node: Node, path: readonly Node[]) => {
      node.start = paths.length;
      if (node.children.size === 0) paths.push(path);
      const order = this.#valueOrders[path.length];
      const orderOf = ({ value }: Node) => order?.get(value) ?? 0;
      const children = [...node.children.values()].sort((one, other) => orderOf(one) - orderOf(other));
      for (const child of children) walk(child, [...path, child]);
      node.extent = paths.length - node.start;
    };
    if (this.#root.children.size > 0 || this.levels.length === 0) walk(this.#root, []);
    this.#cachedPositions = paths;
    return paths;
  }

  getExtent(): number {
    return this.#positions.length;
  }

  getPath(index: number): readonly unknown[] | undefined {
    return this.#positions[index]?.map(({ value }) => value);
  }

  /** Returns the header of a position, with the range of positions that it spans. */
  getHeader(index: number, level: number): { value: unknown; start: number; extent: number } | undefined {
    const node = this.#positions[index]?.[level];
    return node && { value: node.value, start: node.start, extent: node.extent };
  }
}

/**
 * Returns a text that identifies a path. It includes the type of each value, because 1 and "1" are different. JSON
 * escapes separators within values.
 */
export const toKey = (path: readonly unknown[]): string =>
  JSON.stringify(path.map((value) => [typeof value, value instanceof Date ? value.getTime() : (value ?? null)]));
