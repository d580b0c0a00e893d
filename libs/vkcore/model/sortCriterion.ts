import type { SortCriterionJson } from './definitionJson.ts';

/** One of the orders that a shape offers. */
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

  getId(): string {
    return this.id;
  }

  getColumnName(): string {
    return this.columnName;
  }

  getSortOrder(): string {
    return this.sortOrder;
  }

  /** Through lower(), so that the server pays no regard to case. */
  calculateOrderByParam(): string {
    return `orderBy=lower(${this.columnName}):${this.sortOrder}`;
  }

  calculateGQLSortParam(): string {
    return `sort:{${this.columnName}:${this.sortOrder}}`;
  }
}
