import { readdirSync } from 'node:fs';

/** Who uses a piece: a user by one of three means, or a program that changes the elements themselves. */
export const ways = ['touch', 'mouse', 'keys', 'program'] as const;
export type Way = (typeof ways)[number];

export interface Visit {
  /** Area and name, as the workbench's address has them. */
  readonly piece: string;
  readonly way: Way;
  readonly seed: number;
}

export interface Settings {
  readonly seed: number;
  /** How many seeds, from that one on. Each uses every piece once. */
  readonly seeds: number;
  /** The beginnings of their names. */
  readonly pieces: readonly string[];
  /** Unless given, it changes from piece to piece and from seed to seed. */
  readonly way?: Way | undefined;
  readonly steps: number;
  /** How often the same steps are gone, to see what grows. */
  readonly rounds: number;
  readonly windows: number;
}

/** How the settings reach the process that runs the visits. */
export const variable = 'RANDOM_USE';

export function readSettings(): Settings {
  return JSON.parse(process.env[variable] ?? '{}');
}

const folder = new URL('../../app/dev/', import.meta.url);

function listPieces(): readonly string[] {
  const areas = readdirSync(folder, { withFileTypes: true }).filter((entry) => entry.isDirectory());
  return areas.flatMap(({ name: area }) =>
    readdirSync(new URL(area, folder))
      .filter((file) => /^\w+\.ts$/.test(file))
      .map((file) => `${area}/${file.slice(0, -'.ts'.length)}`),
  );
}

function chooseWay({ piece, seed }: Omit<Visit, 'way'>): Way {
  const letters = [...piece].reduce((sum, letter) => sum + letter.charCodeAt(0), 0);
  return ways[(seed + letters) % ways.length] ?? 'touch';
}

export function planVisits({ seed: first, seeds, pieces: beginnings, way }: Settings): readonly Visit[] {
  const pieces = listPieces().filter((piece) => beginnings.some((beginning) => piece.startsWith(beginning)));
  return Array.from({ length: seeds }, (_, index) => first + index).flatMap((seed) =>
    pieces.map((piece) => ({ piece, seed, way: way ?? chooseWay({ piece, seed }) })),
  );
}
