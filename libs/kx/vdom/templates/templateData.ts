import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import { type Observable, observable } from '../../observable/index.ts';

/**
 * The data of a template as its expressions see it. A component hands over a new record whenever it renders; the view
 * stays, and follows the members that changed.
 */
export class TemplateData {
  /** To be read in place of the data. */
  readonly current: unknown;
  #data: unknown;
  readonly #record: Observable<PlainRecord> | undefined;

  constructor(data: unknown) {
    this.#data = data;
    if (!isPlainRecord(data)) {
      this.current = data;
      return;
    }
    const record = observable(data);
    const members = Object.keys(data).map((name) => [name, { enumerable: true, get: () => record.value[name] }]);
    this.#record = record;
    this.current = Object.defineProperties({}, Object.fromEntries(members));
  }

  /** Takes over newer data. Says whether that could be done, so that the view stays right. */
  update(data: unknown): boolean {
    const before = this.#data;
    if (data === before) return true;
    if (!this.#record || !isPlainRecord(data) || !isPlainRecord(before)) return false;
    const names = Object.keys(data);
    if (names.length !== Object.keys(before).length || !names.every((name) => Object.hasOwn(before, name)))
      return false;
    this.#data = data;
    if (names.some((name) => data[name] !== before[name])) this.#record.value = data;
    return true;
  }
}
