/**
 * A path as a list: each letter is followed by its numbers. As in path data, a letter applies to all groups of numbers
 * up to the next letter.
 */
export type PathCommands = readonly (string | number)[];

export interface PathRun {
  readonly letter: string;
  readonly numbers: readonly number[];
}

const numberPattern = '([-+]?(?:\\d+\\.?\\d*|\\.\\d+)(?:e[-+]?\\d+)?)';
const numbersPattern = new RegExp(numberPattern, 'gi');
/** The two flags of an arc need no separator after them: "a5 5 0 0110 0" ends at (10, 0). */
const arcsPattern = new RegExp(
  [numberPattern, numberPattern, numberPattern, '([01])', '([01])', numberPattern, numberPattern].join('[\\s,]*'),
  'gi',
);

/** Parses any path data. */
export function createPathArray(data: string): (string | number)[] {
  return [...data.matchAll(/([a-df-z])([^a-df-z]*)/gi)].flatMap(([, letter = '', text = '']) => {
    const numberTexts = /a/i.test(letter)
      ? [...text.matchAll(arcsPattern)].flatMap((arc) => arc.slice(1))
      : text.match(numbersPattern);
    return [letter, ...(numberTexts ?? []).map(Number)];
  });
}

export function getPathString(commands: PathCommands): string {
  return commands.join(' ');
}

/** Groups a path by its letters: returns each letter with all numbers that follow it. */
export function runsOf(commands: PathCommands): readonly PathRun[] {
  const runs: { letter: string; numbers: number[] }[] = [];
  for (const piece of commands) {
    if (typeof piece === 'string') runs.push({ letter: piece, numbers: [] });
    else runs.at(-1)?.numbers.push(piece);
  }
  return runs;
}

export const isAbsolute = (letter: string): boolean => letter === letter.toUpperCase();
