/** A promise that others settle. */
export class Deferred<T> {
  readonly promise: Promise<T>;
  declare readonly resolve: (value: T | PromiseLike<T>) => void;
  declare readonly reject: (reason: unknown) => void;

  constructor() {
    this.promise = new Promise((resolve, reject) => {
      Object.assign(this, { resolve, reject });
    });
  }
}
