import type { Json } from 'platform';

/** The lines that hold something. A phone that dies while it writes can leave NUL characters. */
export function filledLines(text: string): readonly string[] {
  return text
    .replaceAll('\0', '')
    .split('\n')
    .filter((line) => line !== '');
}

/** Undefined when the line is no whole record. */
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
