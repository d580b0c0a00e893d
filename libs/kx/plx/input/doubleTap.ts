const LIMIT = 600;

/** Tells the second of two taps on one item. */
export class DoubleTap {
  #first: { readonly target: object; readonly time: number } | undefined;

  isSecond(target: object | undefined): boolean {
    const first = this.#first;
    const isSecond = target !== undefined && target === first?.target && Date.now() - first.time < LIMIT;
    this.#first = target && !isSecond ? { target, time: Date.now() } : undefined;
    return isSecond;
  }
}
