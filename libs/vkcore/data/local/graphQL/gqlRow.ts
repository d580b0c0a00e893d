import type { CollectionOfRows } from '../../../model/collectionOfRows.ts';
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
