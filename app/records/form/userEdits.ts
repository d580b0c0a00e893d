import type { model } from 'vkcore';

export type Changes = ReturnType<model.Row['getChanges']>;

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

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

  /** Returns the record's changes, without the values and items that it already had before the first edit. */
  findChanges(row: model.Row): Changes {
    if (this.#changesBefore === undefined) return {};
    const parsed = JSON.parse(this.#changesBefore);
    // Older drafts have the changes by name, not as entries.
    const before: Changes = Array.isArray(parsed) ? Object.fromEntries(parsed) : parsed;
    return Object.fromEntries(
      Object.entries(row.getChanges()).flatMap(([name, change]) => {
        const earlier = before[name];
        if (!('children' in change) || !earlier || !('children' in earlier))
          return isSame(change, earlier) ? [] : [[name, change]];
        const children = change.children.filter((item) => !earlier.children.some((each) => isSame(each, item)));
        return children.length > 0 ? [[name, { ...change, children }]] : [];
      }),
    );
  }

  /** Whether a save changes the record, no matter who has made the changes. */
  hasChanges(row: model.Row): boolean {
    return this.#serializeChanges(row) !== '[]';
  }

  #serializeChanges(row: model.Row): string {
    return JSON.stringify(Object.entries(row.getChanges()).filter(([name]) => this.isSaved(name, row)));
  }
}
