import { type Observable, observable, type ReadonlyObservable } from '../observable/index.ts';

/** Entry of a repeated view, which the view reads as `$current` or under its alias. */
export abstract class CurrentItem {
  #position: number;
  /** Created when a view first reads it, since most views only show the data. */
  #index: Observable<number> | undefined;

  constructor(position: number) {
    this.#position = position;
  }

  abstract readonly data: unknown;

  /** Position among the entries. Views are updated when it changes. */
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

/** Entry that is identified by its data. New data gets a new row. */
export class FixedItem extends CurrentItem {
  constructor(
    readonly data: unknown,
    position: number,
  ) {
    super(position);
  }
}

/** Entry that is identified by a key. It keeps its row when its data changes. */
export class KeyedItem extends CurrentItem {
  readonly #data: Observable<unknown>;

  constructor(data: unknown, position: number) {
    super(position);
    this.#data = observable(data);
  }

  /** Views are updated when it changes. */
  get data(): unknown {
    return this.#data.value;
  }

  set data(data: unknown) {
    this.#data.value = data;
  }
}
