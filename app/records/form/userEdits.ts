import type { model } from 'vkcore';

const describe = (row: model.Row) => JSON.stringify(row.getChanges());

/** Tells what the user has done to a record from the defaults and from what scripts have put into it. */
export class UserEdits {
  #before: string | undefined;

  /** `began` is that of the edits that these go on with. */
  constructor(began?: string) {
    this.#before = began;
  }

  /** What the record was like before the first edit. */
  get began(): string | undefined {
    return this.#before;
  }

  /** To be called before each edit. */
  begin(row: model.Row): void {
    this.#before ??= describe(row);
  }

  /** Whether anything would be lost. What the user has taken back would not. */
  areIn(row: model.Row): boolean {
    return this.#before !== undefined && this.#before !== describe(row);
  }
}
