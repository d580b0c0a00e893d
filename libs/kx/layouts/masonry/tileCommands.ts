/**
 * Decides whether a menu command makes sense for a tile, given the order of the tiles and the one
 * that was cut.
 */
export type TileCommand = 'cut' | 'pasteBefore' | 'pasteAfter';

/** Whether a command on a tile would change anything. */
export function canChoose<Tile>(
  command: TileCommand,
  tiles: readonly Tile[],
  cut: Tile | undefined,
  tile: Tile,
): boolean {
  if (command === 'cut') return tile !== cut;
  const from = cut === undefined ? -1 : tiles.indexOf(cut);
  const to = tiles.indexOf(tile);
  if (from < 0 || from === to) return false;
  // With b cut from a, b, c, pasting it before c or after a would leave the order unchanged.
  return to !== (command === 'pasteBefore' ? from + 1 : from - 1);
}
