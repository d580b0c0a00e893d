import type { model } from 'vkcore';

const serializeChanges = (row: model.Row) => JSON.stringify(row.getChanges());

/** Distinguishes the user's changes to a record from default values and from the changes of scripts. */
export class UserEdits {
  #changesBefore: string | undefined;

  /** Pass the `changesBefore` of earlier edits to continue them. */
  constructor(changesBefore?: string) {
    this.#changesBefore = changesBefore;
  }

  /** The record's changes before the first edit, as text. */
  get changesBefore(): string | undefined {
    return this.#changesBefore;
  }

  /** Call this before each edit. */
  begin(row: model.Row): void {
    this.#changesBefore ??= serializeChanges(row);
  }

  /** Changes that the user has reverted don't count. */
  hasUnsavedChanges(row: model.Row): boolean {
    return this.#changesBefore !== undefined && this.#changesBefore !== serializeChanges(row);
  }
}
