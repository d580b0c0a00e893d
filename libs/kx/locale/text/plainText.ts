export function toUpper(text: string): string {
  return text.toUpperCase();
}

export function startsWith(text: string, beginning: string): boolean {
  return text.startsWith(beginning);
}

/** Replaces "{0}", "{1}" and so on. No other character has a special meaning. */
export function formatString(pattern: string, values: readonly unknown[]): string {
  return pattern.replace(/\{(\d+)\}/g, (placeholder, index: string) => String(values[Number(index)] ?? placeholder));
}
