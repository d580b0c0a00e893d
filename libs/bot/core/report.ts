/** Reports a failure that no caller can handle. */
export function report(text: string, error: unknown): void {
  // biome-ignore lint/suspicious/noConsole: pages without the app's log use the client, too
  console.error(text, error);
}

/** Tells the host's developers that they use the client in a way that doesn't work. */
export function warn(text: string): void {
  // biome-ignore lint/suspicious/noConsole: as above
  console.warn(text);
}
