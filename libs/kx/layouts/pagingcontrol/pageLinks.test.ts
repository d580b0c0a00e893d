import { expect, it } from 'vitest';
import type { PageFacts } from './pagedData.ts';
import { choosePageLinks } from './pageLinks.ts';

const fullPage = { pageSize: 10, start: 0, count: 10, totalSize: 0, confidence: 'actual' } as const;

it.each<[string, Partial<PageFacts>, string]>([
  ['the first of 10', { page: 0, pageCount: 10 }, '1 2 3 4 ... 10'],
  ['the fifth of 10', { page: 4, pageCount: 10 }, '1 ... 4 5 6 ... 10'],
  ['the second to last of 10', { page: 8, pageCount: 10 }, '1 ... 7 8 9 10'],
  ['the last of 10', { page: 9, pageCount: 10 }, '1 ... 7 8 9 10'],
  ['the first of 5', { page: 0, pageCount: 5 }, '1 2 3 4 5'],
  ['a single page', { page: 0, pageCount: 0 }, '1'],
  ['no page yet', { page: -1, pageCount: 10 }, ''],
  ['the third, followed by others', { page: 2, pageCount: -1, confidence: 'unknown' }, '1 2 3 4 ...'],
  ['the third, which is the last', { page: 2, pageCount: -1, confidence: 'unknown', count: 9 }, '1 2 3'],
  ['the fourth of at least 4', { page: 3, pageCount: 4, confidence: 'atLeast' }, '1 2 3 4 5 ...'],
])('chooses up to five page links around %s', (_, facts, expected) => {
  const links = choosePageLinks({ ...fullPage, page: 0, pageCount: 0, ...facts }, 5);
  expect(links.map((link) => (link === 'gap' ? '...' : link + 1)).join(' ')).toBe(expected);
});
