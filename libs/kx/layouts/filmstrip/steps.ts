import type { LoopDirection } from './pagingModel.ts';

export interface Step {
  readonly page: number;
  readonly loopDirection?: LoopDirection;
}

/**
 * Returns the page to turn to. In a looping strip, `page` can also be one before the first or one after the last.
 * Undefined if there is no such page.
 */
export function stepTo(page: number, pageCount: number, isLooping: boolean): Step | undefined {
  if (page >= 0 && page < pageCount) return { page };
  if (!isLooping || pageCount < 2) return undefined;
  if (page === pageCount) return { page: 0, loopDirection: 'next' };
  return page === -1 ? { page: pageCount - 1, loopDirection: 'prev' } : undefined;
}

/** Returns how many items of this length fit on a page. Items of unknown length get a page each. */
export function countItemsPerPage(length: number, itemLength: number, maximum: number): number {
  const fitting = itemLength > 0 ? Math.max(Math.floor(length / itemLength), 1) : 1;
  return maximum < 1 ? fitting : Math.min(Math.floor(maximum), fitting);
}

/** Returns the page that a key leads to, even if there is no such page. Undefined for other keys. */
export function pageForKey(key: string, page: number, pageCount: number, isRtl: boolean): number | undefined {
  switch (key) {
    case 'ArrowRight':
      return isRtl ? page - 1 : page + 1;
    case 'ArrowLeft':
      return isRtl ? page + 1 : page - 1;
    case 'ArrowDown':
      return page + 1;
    case 'ArrowUp':
      return page - 1;
    case 'Home':
      return 0;
    case 'End':
      return pageCount - 1;
    default:
      return undefined;
  }
}
