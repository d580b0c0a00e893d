import type { Json } from 'platform';

/** Returns the lines that aren't empty. A phone that shuts down while writing can leave NUL characters. */
export function filledLines(text: string): readonly string[] {
  return text
    .replaceAll('\0', '')
    .split('\n')
    .filter((line) => line !== '');
}

/** Undefined if the line isn't a complete record. */
export function parseRecord(line: string): Json | undefined {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}

export function isRecord(value: Json | undefined): value is Json {
  return value !== undefined;
}
