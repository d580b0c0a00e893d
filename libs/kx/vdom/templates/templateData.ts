import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import { type Observable, observable } from '../../observable/index.ts';

/**
 * Provides the data of a template to its expressions. A component passes a new record each time it renders. The view
 * stays the same, and only updates what has changed.
 */
export class TemplateData {
  /** Expressions must use this instead of the original data. */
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
    const getters = Object.keys(data).map((name) => [name, { enumerable: true, get: () => record.value[name] }]);
    this.#record = record;
    this.current = Object.defineProperties({}, Object.fromEntries(getters));
  }

  /** Replaces the data. Returns false if the view can't follow the change and has to be created again. */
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
