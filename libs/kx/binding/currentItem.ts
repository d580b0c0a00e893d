import { type Observable, observable, type ReadonlyObservable } from '../observable/index.ts';

/** What a repeated view sees of its entry, as `$current` or under the alias. */
export class CurrentItem {
  #position: number;
  /** Made when a view reads it, since most only show the data. */
  #index: Observable<number> | undefined;

  constructor(
    readonly data: unknown,
    position: number,
  ) {
    this.#position = position;
  }

  /** The position among the entries, which views follow. */
  get index(): number {
    return this.observableIndex.value;
  }

  get observableIndex(): ReadonlyObservable<number> {
    this.#index ??= observable(this.#position);
    return this.#index;
  }

  moveTo(position: number): void {
    this.#position = position;
    if (this.#index) this.#index.value = position;
  }
}
