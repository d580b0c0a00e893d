import type { Piece } from './piece.ts';

export interface Entry {
  /** Area and name, as the address has them. */
  readonly path: string;
  readonly area: string;
  readonly name: string;
  load(): Promise<{ readonly piece: Piece }>;
}

/** "recordCard" as "Record card". */
function wordsOf(name: string): string {
  const words = name.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);
  return words.charAt(0).toUpperCase() + words.slice(1);
}

// Loaded one by one, so that a piece that fails to load leaves the others alone.
const files = import.meta.glob<{ piece: Piece }>(['./*/*.ts', '!./*/*.test.ts']);

export const entries: readonly Entry[] = Object.entries(files).map(([file, load]) => {
  const path = file.slice('./'.length, -'.ts'.length);
  const [area = '', name = ''] = path.split('/').map(wordsOf);
  return { path, area, name, load };
});
