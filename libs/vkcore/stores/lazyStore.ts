/** One store of the registry, made and started when first asked for, and kept. After a failure the next call tries again. */
export class LazyStore<Store> {
  #started: Promise<Store> | undefined;

  constructor(
    private readonly start: () => Promise<Store>,
    private readonly report: (error: unknown) => void,
  ) {}

  async get(): Promise<Store | undefined> {
    this.#started ??= this.start();
    const started = this.#started;
    try {
      return await started;
    } catch (error) {
      // All callers that waited get the failure here, but only the first one reports it.
      if (this.#started === started) {
        this.#started = undefined;
        this.report(error);
      }
      return undefined;
    }
  }
}
