/** One answer of a server. */
export class RestResponse {
  constructor(
    /** Whether the status is 200 to 299. */
    readonly ok: boolean,
    readonly status: number,
    readonly statusText: string,
    /** The parsed document of a good answer, the body of a failed one: text, or parsed already. */
    readonly data?: unknown,
    /** By lower-case name. */
    readonly headers: Readonly<Record<string, string>> = {},
  ) {}

  getOk(): boolean {
    return this.ok;
  }

  getStatus(): number {
    return this.status;
  }

  getStatusText(): string {
    return this.statusText;
  }

  getData(): unknown {
    return this.data;
  }
}
