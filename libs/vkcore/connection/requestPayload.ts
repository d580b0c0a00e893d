/** Holds the data of a request's body. */
export class RequestPayload {
  protected data: unknown;

  constructor(data?: unknown) {
    this.data = data;
  }

  setData(data: unknown): void {
    this.data = data;
  }

  getData(): unknown {
    return this.data;
  }

  getPayload(): unknown {
    return this.data;
  }
}

/** For services that expect their data as JSON text inside the body. */
export class WrappedJsonPayload extends RequestPayload {
  override getPayload(): string {
    return JSON.stringify({ payload: JSON.stringify(this.data) });
  }
}
