/*
 * Checks which commands the menu of a tile offers when nothing was cut, or when the cut tile is
 * gone, the same one, a neighbor or further away.
 */
import { expect, it } from 'vitest';
import { canChoose } from './tileCommands.ts';

it.each([
  [undefined, 'b', ['cut']],
  ['gone', 'b', ['cut']],
  ['b', 'b', []],
  ['b', 'a', ['cut', 'pasteBefore']],
  ['b', 'c', ['cut', 'pasteAfter']],
  ['b', 'd', ['cut', 'pasteBefore', 'pasteAfter']],
] as const)('after cutting %s, the menu of tile %s offers %o', (cut, tile, expected) => {
  const commands = ['cut', 'pasteBefore', 'pasteAfter'] as const;
  expect(commands.filter((command) => canChoose<string>(command, ['a', 'b', 'c', 'd'], cut, tile))).toEqual(expected);
});
