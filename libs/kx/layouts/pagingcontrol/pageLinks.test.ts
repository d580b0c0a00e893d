/*
 * Checks the choice of page links with a table of paging states, for exact, unknown and minimum
 * page counts. Each row changes a few facts of a full page, and the result is compared as one
 * string.
 */
import { expect, it } from 'vitest';
import type { PageFacts } from './pagedData.ts';
import { choosePageLinks } from './pageLinks.ts';

/**
 * The count equals the page size, so isFull is true unless a row lowers the count, as the one with
 * 9 items does.
 */
const fullPage = { pageSize: 10, start: 0, count: 10, totalSize: 0, confidence: 'actual' } as const;

it.each<[string, Partial<PageFacts>, string]>([
  ['page 1 of 10', { page: 0, pageCount: 10 }, '1 2 3 4 ... 10'],
  ['page 5 of 10', { page: 4, pageCount: 10 }, '1 ... 4 5 6 ... 10'],
  ['page 9 of 10', { page: 8, pageCount: 10 }, '1 ... 7 8 9 10'],
  ['page 10 of 10', { page: 9, pageCount: 10 }, '1 ... 7 8 9 10'],
  ['page 1 of 5', { page: 0, pageCount: 5 }, '1 2 3 4 5'],
  ['a single page', { page: 0, pageCount: 0 }, '1'],
  ['data that show no page yet', { page: -1, pageCount: 10 }, ''],
  ['page 3, if an unknown number of pages follows', { page: 2, pageCount: -1, confidence: 'unknown' }, '1 2 3 4 ...'],
  [
    'page 3, if it is not full and so the last one',
    { page: 2, pageCount: -1, confidence: 'unknown', count: 9 },
    '1 2 3',
  ],
  ['page 4 of at least 4', { page: 3, pageCount: 4, confidence: 'atLeast' }, '1 2 3 4 5 ...'],
])('chooses up to five page links for %s', (_, facts, expected) => {
  const links = choosePageLinks({ ...fullPage, page: 0, pageCount: 0, ...facts }, 5);
  // Links are indexes from 0, so 1 is added to match the page numbers in the table.
  expect(links.map((link) => (link === 'gap' ? '...' : link + 1)).join(' ')).toBe(expected);
});
