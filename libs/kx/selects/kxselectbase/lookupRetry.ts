/** Pauses before the first and before later retries, in milliseconds. */
const delays = { first: 2000, longest: 60_000 };

/**
 * Repeats failed lookups of the text of a field's value: when the user comes to the field, or else after a pause, which
 * gets longer each time. Otherwise, the field would look empty although it has a value.
 */
export class LookupRetry {
  #delay = delays.first;
  #pending: AbortController | undefined;

  constructor(
    private readonly field: HTMLElement,
    private readonly lookUp: () => void,
  ) {}

  /** Call this when a lookup has failed. */
  handleFailure(resources: AbortSignal): void {
    this.#pending?.abort();
    if (resources.aborted) return;
    const pending = new AbortController();
    const signal = AbortSignal.any([pending.signal, resources]);
    const retry = () => {
      pending.abort();
      this.lookUp();
    };
    const timer = setTimeout(retry, this.#delay);
    this.field.addEventListener('focusin', retry, { signal });
    signal.addEventListener('abort', () => clearTimeout(timer));
    this.#pending = pending;
    this.#delay = Math.min(2 * this.#delay, delays.longest);
  }

  handleSuccess(): void {
    this.#pending?.abort();
    this.#delay = delays.first;
  }
}
