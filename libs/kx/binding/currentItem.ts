import { type Observable, observable, type ReadonlyObservable } from '../observable/index.ts';

/** What a repeated view sees of its entry, as `$current` or under the alias. */
export abstract class CurrentItem {
  #position: number;
  /** Made when a view reads it, since most only show the data. */
  #index: Observable<number> | undefined;

  constructor(position: number) {
    this.#position = position;
  }

  abstract readonly data: unknown;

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

/** An entry that is what its row shows: another one gets another row. */
export class FixedItem extends CurrentItem {
  constructor(
    readonly data: unknown,
    position: number,
  ) {
    super(position);
  }
}

/** An entry with a key, whose row goes on with new data. */
export class KeyedItem extends CurrentItem {
  readonly #data: Observable<unknown>;

  constructor(data: unknown, position: number) {
    super(position);
    this.#data = observable(data);
  }

  /** Views follow it. */
  get data(): unknown {
    return this.#data.value;
  }

  set data(data: unknown) {
    this.#data.value = data;
  }
}
