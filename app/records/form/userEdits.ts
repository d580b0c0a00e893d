import type { model } from 'vkcore';

const describe = (row: model.Row) => JSON.stringify(row.getChanges());

/** Tells what the user has done to a record from the defaults and from what scripts have put into it. */
export class UserEdits {
  #before: string | undefined;

  /** To be called before each edit. */
  begin(row: model.Row): void {
    this.#before ??= describe(row);
  }

  /** Whether anything would be lost. What the user has taken back would not. */
  areIn(row: model.Row): boolean {
    return this.#before !== undefined && this.#before !== describe(row);
  }
}
