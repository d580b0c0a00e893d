interface Cookie {
  readonly value: string;
  /** Milliseconds since 1970. Without it, the cookie ends with the run. */
  readonly expires?: number;
}

function expiryOf(attributes: readonly string[]): number | undefined {
  let expires: number | undefined;
  for (const attribute of attributes) {
    const [name = '', value = ''] = attribute.split('=', 2).map((part) => part.trim());
    if (name.toLowerCase() === 'max-age') return Date.now() + Number(value) * 1000;
    if (name.toLowerCase() === 'expires') expires = Date.parse(value);
  }
  return expires;
}

/** The phone's cookies by host. Ignores paths and parent domains, since the servers in tests need neither. */
export class Cookies {
  readonly #hosts = new Map<string, Map<string, Cookie>>();

  /** Stores the cookies from `Set-Cookie` headers. */
  store(host: string, lines: readonly string[]): void {
    const cookies = this.#hosts.get(host) ?? new Map<string, Cookie>();
    this.#hosts.set(host, cookies);
    for (const line of lines) {
      const [pair = '', ...attributes] = line.split(';');
      const expires = expiryOf(attributes);
      const separator = pair.indexOf('=');
      cookies.set(pair.slice(0, separator).trim(), {
        value: pair.slice(separator + 1).trim(),
        ...(expires !== undefined && { expires }),
      });
    }
  }

  /** Returns the `Cookie` header for a host. Empty if there are no cookies. */
  headerFor(host: string): string {
    const now = Date.now();
    return [...(this.#hosts.get(host) ?? [])]
      .filter(([, { expires }]) => expires === undefined || expires > now)
      .map(([name, { value }]) => `${name}=${value}`)
      .join('; ');
  }

  clear(): void {
    this.#hosts.clear();
  }

  /** Deletes the cookies that last for only one run. */
  endSession(): void {
    for (const cookies of this.#hosts.values()) {
      for (const [name, { expires }] of cookies) if (expires === undefined) cookies.delete(name);
    }
  }
}
