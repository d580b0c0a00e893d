/** Logs an error that no caller can handle. */
export function report(text: string, error: unknown): void {
  // biome-ignore lint/suspicious/noConsole: pages without the app's log use the client, too
  console.error(text, error);
}

/** Warns the developers of the host, which is the page that embeds the chat, that they use the client incorrectly. */
export function warn(text: string): void {
  // biome-ignore lint/suspicious/noConsole: as above
  console.warn(text);
}
