import { isPlainRecord } from '../kernel/plainRecord.ts';

/** One attribute of the rows, or the values that are aggregated. */
export type CubeLevel = { readonly attribute: string } | { readonly dataValue: true };

export interface CubeLayoutEntry {
  /** 0 runs along the columns, 1 along the rows, others select pages. */
  readonly axis: number;
  readonly levels: CubeLevel[];
}

interface Node {
  readonly value: unknown;
  readonly children: Map<unknown, Node>;
  /** The first position below it. */
  start: number;
  extent: number;
}

const createNode = (value: unknown): Node => ({ value, children: new Map(), start: 0, extent: 0 });

/** The positions along one side, grouped by the levels from the outside in. */
export class CubeAxis {
  readonly #root = createNode(undefined);
  /** By level, the values in the order in which the rows first have them: the same below each header. */
  readonly #values: readonly Map<unknown, number>[];
  #paths: readonly (readonly Node[])[] | undefined;

  constructor(readonly levels: readonly CubeLevel[]) {
    this.#values = levels.map(() => new Map());
  }

  /** The paths to which a row belongs: several when the axis spreads the values. */
  getPaths(row: unknown, dataValues: readonly string[]): readonly (readonly unknown[])[] {
    const isSpread = this.levels.some((level) => 'dataValue' in level);
    return (isSpread ? dataValues : [undefined]).map((dataValue) =>
      this.levels.map((level) => {
        if ('dataValue' in level) return dataValue;
        return isPlainRecord(row) ? row[level.attribute] : undefined;
      }),
    );
  }

  add(path: readonly unknown[]): void {
    let node = this.#root;
    for (const [level, value] of path.entries()) {
      const known = this.#values[level];
      if (!known?.has(value)) known?.set(value, known.size);
      const next = node.children.get(value) ?? createNode(value);
      node.children.set(value, next);
      node = next;
    }
    this.#paths = undefined;
  }

  get #positions(): readonly (readonly Node[])[] {
    if (this.#paths) return this.#paths;
    const paths: (readonly Node[])[] = [];
    const walk = (node: Node, path: readonly Node[]) => {
      node.start = paths.length;
      if (node.children.size === 0) paths.push(path);
      const order = this.#values[path.length];
      const placeOf = ({ value }: Node) => order?.get(value) ?? 0;
      const children = [...node.children.values()].sort((one, other) => placeOf(one) - placeOf(other));
      for (const child of children) walk(child, [...path, child]);
      node.extent = paths.length - node.start;
    };
    if (this.#root.children.size > 0 || this.levels.length === 0) walk(this.#root, []);
    this.#paths = paths;
    return paths;
  }

  getExtent(): number {
    return this.#positions.length;
  }

  getPath(index: number): readonly unknown[] | undefined {
    return this.#positions[index]?.map(({ value }) => value);
  }

  /** The header over a position, with the positions that it spans. */
  getHeader(index: number, level: number): { value: unknown; start: number; extent: number } | undefined {
    const node = this.#positions[index]?.[level];
    return node && { value: node.value, start: node.start, extent: node.extent };
  }
}

/** Values of different kinds are different, and a text can't look like two. */
export const toKey = (path: readonly unknown[]): string =>
  JSON.stringify(path.map((value) => [typeof value, value instanceof Date ? value.getTime() : (value ?? null)]));
