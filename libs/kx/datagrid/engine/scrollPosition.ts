import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis } from '../../providers/older/gridContract.ts';
import type { GridHost } from './host.ts';

/** Places far off are estimates, which get better on the way. */
const attempts = 3;

/** Takes the user where the page has put the option `scrollPosition`. Keys that are not drawn are left to the indexes beside them. */
export class ScrollWish {
  #latest = {};

  constructor(private readonly host: GridHost) {}

  async follow(): Promise<void> {
    const { read, parts } = this.host;
    const { x, y, rowIndex, columnIndex, rowKey, columnKey, offsetX, offsetY } = read('scrollPosition') ?? {};
    const wish = {};
    this.#latest = wish;
    if ((rowKey ?? columnKey ?? null) !== null && read('scrollToKey') === 'never') return;
    let last: readonly unknown[] = [];
    for (let attempt = 0; attempt < attempts && wish === this.#latest; attempt++) {
      const top = placeOn(this.host, 'row', rowKey, rowIndex, offsetY) ?? y ?? parts.viewport.top;
      const left = placeOn(this.host, 'column', columnKey, columnIndex, offsetX) ?? x ?? parts.viewport.left;
      if (last[0] === top && last[1] === left) return;
      last = [top, left];
      parts.viewport.scrollTo({ top, left });
      await parts.viewport.fill();
    }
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
