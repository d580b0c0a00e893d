import { readdirSync } from 'node:fs';

/** How a piece is used: by a user with touch, mouse or keyboard, or by a program that changes the elements. */
export const inputMethods = ['touch', 'mouse', 'keys', 'program'] as const;
export type InputMethod = (typeof inputMethods)[number];

export interface Visit {
  /** Page of the workbench: its area and name, as in its address. */
  readonly piece: string;
  readonly inputMethod: InputMethod;
  readonly seed: number;
}

export interface Settings {
  readonly seed: number;
  /** Number of consecutive seeds. Each one visits every piece once. */
  readonly seeds: number;
  /** Prefixes of the pieces' names. */
  readonly pieces: readonly string[];
  /** By default, it depends on the piece and the seed. */
  readonly inputMethod?: InputMethod | undefined;
  readonly steps: number;
  /** Number of times that the same steps are repeated, to find leaks. There are more if something seems to leak. */
  readonly rounds: number;
  readonly windows: number;
}

/** Environment variable that passes the settings to the process with the visits. */
export const settingsVariable = 'RANDOM_USE';

export function readSettings(): Settings {
  return JSON.parse(process.env[settingsVariable] ?? '{}');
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

function chooseInputMethod({ piece, seed }: Omit<Visit, 'inputMethod'>): InputMethod {
  const letters = [...piece].reduce((sum, letter) => sum + letter.charCodeAt(0), 0);
  return inputMethods[(seed + letters) % inputMethods.length] ?? 'touch';
}

export function planVisits({ seed: first, seeds, pieces: beginnings, inputMethod }: Settings): readonly Visit[] {
  const pieces = listPieces().filter((piece) => beginnings.some((beginning) => piece.startsWith(beginning)));
  return Array.from({ length: seeds }, (_, index) => first + index).flatMap((seed) =>
    pieces.map((piece) => ({ piece, seed, inputMethod: inputMethod ?? chooseInputMethod({ piece, seed }) })),
  );
}
