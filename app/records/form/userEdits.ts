import type { model } from 'vkcore';

const describe = (row: model.Row) => JSON.stringify(row.getChanges());

/** Distinguishes the user's changes to a record from default values and from the changes of scripts. */
export class UserEdits {
  #before: string | undefined;

  /** Pass the `began` of earlier edits to continue them. */
  constructor(began?: string) {
    this.#before = began;
  }

  /** The record's changes before the first edit, as text. */
  get changesBefore(): string | undefined {
    return this.#before;
  }

  /** Call this before each edit. */
  begin(row: model.Row): void {
    this.#before ??= describe(row);
  }

  /** Whether any changes would be lost. Changes that the user has reverted don't count. */
  hasUnsavedChanges(row: model.Row): boolean {
    return this.#before !== undefined && this.#before !== describe(row);
  }
}
