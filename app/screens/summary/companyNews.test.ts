import { expect, it } from 'vitest';
import { isNewsAwaited } from './companyNews.ts';

const entries = [{ title: 'A second site' }];

it.each([
  ['that nobody was asked for are not awaited', undefined, false],
  ['of which the device knows none may still come', { stage: 'device', data: {} }, true],
  ['of the device are shown at once', { stage: 'device', data: { entries } }, false],
  ['of which the server has none do not come', { stage: 'final', data: {} }, false],
  ['that did not load do not come', { stage: 'failed' }, false],
] as const)('news %s', (_what, entry, isAwaited) => {
  expect(isNewsAwaited(entry)).toBe(isAwaited);
});
