import type { ChangeTree } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';

export const ConflictDataType = { ATTRIBUTE: 0, CHILD: 1, CHILD_ATTRIBUTES: 2 } as const;

type Content =
  | readonly [typeof ConflictDataType.ATTRIBUTE, unknown]
  /** Conflicts of the child items, by their keys. */
  | readonly [typeof ConflictDataType.CHILD, ConflictSet]
  | readonly [typeof ConflictDataType.CHILD_ATTRIBUTES, RecordValues];

/** One side of a conflict: the value of an attribute, a child collection or an item. */
export class ConflictData {
  constructor(
    /** Name of an attribute or a child collection, or key of an item. */
    readonly id: string,
    readonly content: Content,
  ) {}

  get type(): Content[0] {
    return this.content[0];
  }

  get value(): unknown {
    return this.content[1];
  }

  /** Returns undefined unless this is a child collection. */
  getChildren(): ConflictSet | undefined {
    const [type, value] = this.content;
    return type === ConflictDataType.CHILD ? value : undefined;
  }

  /**
   * Returns the value in the format of the queue and the transaction log. A child collection becomes a list with an
   * element for each attribute in conflict.
   */
  toPlainValue(): unknown {
    const [type, value] = this.content;
    if (type !== ConflictDataType.CHILD) return value;
    return [...value.getNewData().values()].flatMap(({ id, content }) =>
      content[0] === ConflictDataType.CHILD_ATTRIBUTES
        ? Object.entries(content[1]).map(([name, itemValue]) => ({ _id: id, [name]: itemValue }))
        : [],
    );
  }

  toString(): string {
    const [type, value] = this.content;
    const parts =
      type === ConflictDataType.CHILD_ATTRIBUTES ? Object.entries(value).map((pair) => pair.join(': ')) : [value];
    return `${this.id} [${parts.join(', ')}]`;
  }
}

type Pair = readonly [original: ConflictData, server: ConflictData];

/**
 * Conflicts between a write and the server's record, by the name of the attribute or child collection. For the items of
 * a child collection, by their keys.
 */
export class ConflictSet {
  readonly #pairs = new Map<string, Pair>();
  /** Keys of the items that another user has deleted. */
  readonly deletedItems = new Set<string>();
  /** Names of the user's changes that rely on values in conflict. */
  readonly dependentNames = new Set<string>();

  constructor(
    private readonly originalEtag: string,
    private readonly newDataEtag: string,
    private readonly changeObject: ChangeTree,
  ) {}

  add(key: string, original: ConflictData, server: ConflictData): void {
    this.#pairs.set(key, [original, server]);
  }

  /** Turns a conflict into a change that relies on the other ones. */
  makeDependent(key: string): void {
    this.#pairs.delete(key);
    this.dependentNames.add(key);
  }

  /** Returns the keys in the order in which they were added. */
  keys(): readonly string[] {
    return [...this.#pairs.keys()];
  }

  get(key: string): Pair | undefined {
    return this.#pairs.get(key);
  }

  /** Returns the keys of changed items that another user has deleted, by the name of their collection. */
  findDeletions(): ReadonlyMap<string, readonly string[]> {
    const deletions = this.keys().map((name) => {
      const { deletedItems = [] } = this.get(name)?.[1].getChildren() ?? {};
      return [name, [...deletedItems]] as const;
    });
    return new Map(deletions.filter(([, keys]) => keys.length > 0));
  }

  /** Returns the names of attributes and child collections that another user has changed in another way. */
  findChanges(): readonly string[] {
    return this.keys().filter((name) => {
      const items = this.get(name)?.[1].getChildren();
      return !items?.keys().every((key) => items.deletedItems.has(key));
    });
  }

  getEtags(): readonly [string, string] {
    return [this.originalEtag, this.newDataEtag];
  }

  getChangeObject(): ChangeTree {
    return this.changeObject;
  }

  getOriginalData(): ReadonlyMap<string, ConflictData> {
    return new Map([...this.#pairs].map(([key, [original]]) => [key, original]));
  }

  getNewData(): ReadonlyMap<string, ConflictData> {
    return new Map([...this.#pairs].map(([key, [, server]]) => [key, server]));
  }

  /** Returns the server's values that are in conflict, for `Row.setConflictValues`. Null if there are none. */
  getServerValues(): RecordValues | null {
    if (this.#pairs.size === 0) return null;
    return Object.fromEntries([...this.getNewData()].map(([key, data]) => [key, data.toPlainValue()]));
  }

  toString(): string {
    return [...this.#pairs].map(([key, sides]) => [`key: ${key}`, ...sides].join('\n  ')).join('\n');
  }
}
