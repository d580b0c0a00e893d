/** Tells the developer of a failure that no caller can be told of. */
export function report(text: string, error: unknown): void {
  // biome-ignore lint/suspicious/noConsole: pages without the app's log use the client, too
  console.error(text, error);
}
