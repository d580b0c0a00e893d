import type { model } from 'vkcore';

/** Distinguishes the user's changes to a record from default values and from the changes of scripts. */
export class UserEdits {
  #changesBefore: string | undefined;

  /**
   * Pass the `changesBefore` of earlier edits to continue them. `isSaved` returns false for attributes that only scripts
   * use, such as their proposals.
   */
  constructor(
    changesBefore?: string,
    private readonly isSaved: (name: string, row: model.Row) => boolean = () => true,
  ) {
    this.#changesBefore = changesBefore;
  }

  /** The record's changes before the first edit, as text. */
  get changesBefore(): string | undefined {
    return this.#changesBefore;
  }

  /** Call this before each edit. */
  begin(row: model.Row): void {
    this.#changesBefore ??= this.#serializeChanges(row);
  }

  /** Changes that the user has reverted don't count. */
  hasUnsavedChanges(row: model.Row): boolean {
    return this.#changesBefore !== undefined && this.#changesBefore !== this.#serializeChanges(row);
  }

  /** Whether a save changes the record, no matter who has made the changes. */
  hasChanges(row: model.Row): boolean {
    return this.#serializeChanges(row) !== '[]';
  }

  #serializeChanges(row: model.Row): string {
    return JSON.stringify(Object.entries(row.getChanges()).filter(([name]) => this.isSaved(name, row)));
  }
}
