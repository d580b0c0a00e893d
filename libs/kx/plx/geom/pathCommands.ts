/**
 * A path as a list: each letter is followed by its numbers. As in path data, a letter applies to all groups of numbers
 * up to the next letter.
 */
export type PathCommands = readonly (string | number)[];

export interface PathRun {
  readonly letter: string;
  readonly numbers: readonly number[];
}

const number = '([-+]?(?:\\d+\\.?\\d*|\\.\\d+)(?:e[-+]?\\d+)?)';
const numbers = new RegExp(number, 'gi');
/** The two flags of an arc need no separator after them: "a5 5 0 0110 0" ends at (10, 0). */
const arcs = new RegExp([number, number, number, '([01])', '([01])', number, number].join('[\\s,]*'), 'gi');

/** Parses any path data. */
export function createPathArray(data: string): (string | number)[] {
  return [...data.matchAll(/([a-df-z])([^a-df-z]*)/gi)].flatMap(([, letter = '', text = '']) => {
    const found = /a/i.test(letter) ? [...text.matchAll(arcs)].flatMap((arc) => arc.slice(1)) : text.match(numbers);
    return [letter, ...(found ?? []).map(Number)];
  });
}

export function getPathString(commands: PathCommands): string {
  return commands.join(' ');
}

/** Returns each letter with all of its numbers. */
export function runsOf(commands: PathCommands): readonly PathRun[] {
  const runs: { letter: string; numbers: number[] }[] = [];
  for (const piece of commands) {
    if (typeof piece === 'string') runs.push({ letter: piece, numbers: [] });
    else runs.at(-1)?.numbers.push(piece);
  }
  return runs;
}

export const isAbsolute = (letter: string): boolean => letter === letter.toUpperCase();
