import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis } from '../../providers/older/gridContract.ts';
import type { GridHost } from './host.ts';

/** Places far off are estimates, which get better on the way. */
const attempts = 3;

/** Takes the user where the page has put the option `scrollPosition`. Keys that are not drawn are left to the indexes beside them. */
export async function followScrollPosition(host: GridHost): Promise<void> {
  const { read, parts } = host;
  const position = read('scrollPosition') ?? {};
  const { x, y, rowIndex, columnIndex, rowKey, columnKey, offsetX, offsetY } = position;
  const hasKey = (rowKey ?? columnKey ?? null) !== null;
  if (hasKey && read('scrollToKey') === 'never') return;
  let last: readonly unknown[] = [];
  for (let attempt = 0; attempt < attempts; attempt++) {
    const top = placeOn(host, 'row', rowKey, rowIndex, offsetY) ?? y;
    const left = placeOn(host, 'column', columnKey, columnIndex, offsetX) ?? x;
    if (last[0] === top && last[1] === left) return;
    last = [top, left];
    parts.viewport.scrollTo({ top: top ?? parts.viewport.top, left: left ?? parts.viewport.left });
    await parts.viewport.fill();
    // The page may have changed its mind, and the user may have gone on.
    if (read('scrollPosition') !== position) return;
  }
}

function placeOn(
  { cells, windows }: GridHost,
  axis: GridAxis,
  key: unknown,
  index: number | null | undefined,
  offset: number | null | undefined,
): number | undefined {
  const isKnown = key !== null && key !== undefined;
  const found = isKnown ? [...cells.all()].find(({ keys }) => equals(keys[axis], key))?.[axis] : undefined;
  const at = found ?? index ?? undefined;
  return at === undefined ? undefined : windows[axis].placeOf(at) + (offset ?? 0);
}
