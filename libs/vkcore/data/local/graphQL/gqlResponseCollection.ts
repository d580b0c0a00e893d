import { CollectionOfRows } from '../../../model/collectionOfRows.ts';
import type { Row } from '../../../model/row.ts';

/** A record in a GraphQL answer, with its related records. */
export class GQLRow {
  readonly #related = new Map<string, CollectionOfRows>();

  constructor(
    private readonly resource: string,
    private readonly row: Row,
  ) {}

  getResource(): string {
    return this.resource;
  }

  getRow(): Row {
    return this.row;
  }

  addRelatedObjects(resource: string, records: CollectionOfRows): void {
    if (resource) this.#related.set(resource, records);
  }

  /** Returns the resources in the order in which they were added. */
  getRelatedResources(): readonly string[] {
    return [...this.#related.keys()];
  }

  getRelatedObjectsForKey(resource: string): CollectionOfRows | undefined {
    return this.#related.get(resource);
  }
}

export class GQLResponseCollection {
  /** Whether the server may have more records. */
  hasMore = false;
  /** Time when the device stored the answer. Undefined if it comes directly from the server. */
  cachedAt: number | undefined;
  readonly #rows: GQLRow[] = [];

  addRow(row: GQLRow): void {
    this.#rows.push(row);
  }

  getRows(): readonly GQLRow[] {
    return this.#rows;
  }

  getRowCount(): number {
    return this.#rows.length;
  }

  /** Returns all records, each followed by its related records. */
  getAllRowsFromResponse(): CollectionOfRows {
    return collect(
      this.#rows.flatMap((row) => [
        row.getRow(),
        ...row.getRelatedResources().flatMap((name) => row.getRelatedObjectsForKey(name)?.rows ?? []),
      ]),
    );
  }

  getTopLevelRowsFromResponse(): CollectionOfRows {
    const { hasMore, cachedAt } = this;
    const facts = { hasMore, cachedAt, isCachedAnswer: cachedAt !== undefined };
    return Object.assign(collect(this.#rows.map((row) => row.getRow())), facts);
  }

  getDetailRowAsCollectionOfRows(): CollectionOfRows {
    return collect(this.#rows.slice(0, 1).map((row) => row.getRow()));
  }

  getDetailGraphQLRow(): GQLRow | undefined {
    return this.#rows[0];
  }
}

function collect(rows: Row[]): CollectionOfRows {
  const page = new CollectionOfRows();
  page.setRows(rows);
  return page;
}
