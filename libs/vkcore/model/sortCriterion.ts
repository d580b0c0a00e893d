import type { Attribute } from './attribute.ts';
import type { ChildSortCriterion } from './childSort.ts';
import type { SortCriterionJson } from './definitionJson.ts';

/** A sort order for the lists of a type. */
export class SortCriterion {
  readonly id: string;
  readonly columnName: string;
  readonly name: string;
  readonly sortOrder: string;

  constructor(json: SortCriterionJson) {
    this.id = json.id;
    this.columnName = json.columnName;
    this.name = json.name ?? json.columnName;
    this.sortOrder = json.sortOrder ?? 'asc';
  }

  /** Converts a sort order that was chosen at run time. */
  static from({ attribute, direction }: ChildSortCriterion): SortCriterion {
    const sortOrder = direction === 'descending' ? 'desc' : 'asc';
    return new SortCriterion({ id: attribute, columnName: attribute, sortOrder });
  }

  getId(): string {
    return this.id;
  }

  getColumnName(): string {
    return this.columnName;
  }

  getSortOrder(): string {
    return this.sortOrder;
  }

  calculateOrderByParam(attributeType?: string): string {
    return `orderBy=${this.toTerm(attributeType)}`;
  }

  calculateGQLSortParam(): string {
    return `sort:{${this.columnName}:${this.sortOrder}}`;
  }

  /**
   * Sorts texts by lower(), to ignore their case. Numbers and dates must not use it: as texts, 9 would come after 10.
   */
  toTerm(attributeType = 'string'): string {
    const column = attributeType === 'string' ? `lower(${this.columnName})` : this.columnName;
    return `${column}:${this.sortOrder}`;
  }
}

/** Returns the server's URL parameter for sorting. Undefined if there are no criteria. */
export function toOrderParameter(
  criteria: readonly SortCriterion[],
  attributes: ReadonlyMap<string, Attribute> | undefined,
): string | undefined {
  const terms = criteria.map((criterion) => criterion.toTerm(attributes?.get(criterion.columnName)?.type));
  return terms.length > 0 ? `orderBy=${terms.join(',')}` : undefined;
}
