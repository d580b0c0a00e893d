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
    return Array.from({ length: Math.max(pageCount, 1) }, (_, at) => at);

  const pages = new Set([0, page]);
  if (isExact) pages.add(pageCount - 1);
  let rest = limit - pages.size;
  const reserved = isExact && page >= pageCount - 2 ? 0 : 1;
  for (let before = page - 1; before >= 1 && rest > reserved; before--, rest--) pages.add(before);

  if (pageCount < 0) rest = isFull(facts) ? 1 : 0;
  else if (confidence === 'atLeast') rest = pageCount <= page + 1 ? 1 : Math.min(rest, pageCount - (page + 1));
  else if (confidence === 'unknown') rest = 0;
  for (let after = page + 1; rest > 0 && (pageCount < 0 || after <= pageCount); after++, rest--) pages.add(after);

  const sorted = [...pages].sort((first, second) => first - second);
  const links = sorted.flatMap((at, index): PageLink[] =>
    index > 0 && at !== (sorted[index - 1] ?? 0) + 1 ? ['gap', at] : [at],
  );
  return !isExact && isFull(facts) ? [...links, 'gap'] : links;
}
