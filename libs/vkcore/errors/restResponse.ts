/** Response of a server. */
export class RestResponse {
  constructor(
    /** Whether the status is 200 to 299. */
    readonly ok: boolean,
    readonly status: number,
    readonly statusText: string,
    /** The parsed document of a successful response. The body of a failed one, as text or already parsed. */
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
