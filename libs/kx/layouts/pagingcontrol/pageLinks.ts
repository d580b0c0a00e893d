import { isFull, type PageFacts } from './pagedData.ts';

/** A page to link to, or a gap between two links. */
export type PageLink = number | 'gap';

/**
 * Chooses the pages around the current one, plus the first and, if it's known, the last. Returns at most `limit` pages,
 * which must be 5 or more.
 */
export function choosePageLinks(facts: PageFacts, limit: number): readonly PageLink[] {
  const { page, pageCount, confidence } = facts;
  if (page < 0) return [];
  const isExact = confidence === 'actual';
  if (isExact && pageCount >= 0 && pageCount <= limit)
    return Array.from({ length: Math.max(pageCount, 1) }, (_, index) => index);

  const pages = new Set([0, page]);
  if (isExact) pages.add(pageCount - 1);
  let remainingLinks = limit - pages.size;
  const reservedForNextPage = isExact && page >= pageCount - 2 ? 0 : 1;
  for (
    let earlierPage = page - 1;
    earlierPage >= 1 && remainingLinks > reservedForNextPage;
    earlierPage--, remainingLinks--
  )
    pages.add(earlierPage);

  if (pageCount < 0) remainingLinks = isFull(facts) ? 1 : 0;
  else if (confidence === 'atLeast')
    remainingLinks = pageCount <= page + 1 ? 1 : Math.min(remainingLinks, pageCount - (page + 1));
  else if (confidence === 'unknown') remainingLinks = 0;
  for (
    let laterPage = page + 1;
    remainingLinks > 0 && (pageCount < 0 || laterPage <= pageCount);
    laterPage++, remainingLinks--
  )
    pages.add(laterPage);

  const sorted = [...pages].sort((first, second) => first - second);
  const links = sorted.flatMap((linkedPage, index): PageLink[] =>
    index > 0 && linkedPage !== (sorted[index - 1] ?? 0) + 1 ? ['gap', linkedPage] : [linkedPage],
  );
  return !isExact && isFull(facts) ? [...links, 'gap'] : links;
}
