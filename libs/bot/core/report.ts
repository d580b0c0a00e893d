/** Reports a failure that no caller can handle. */
export function report(text: string, error: unknown): void {
  // biome-ignore lint/suspicious/noConsole: pages without the app's log use the client, too
  console.error(text, error);
}
