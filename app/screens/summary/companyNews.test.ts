/*
 * Checks that waiting for company news ends once the device has entries, or the server has
 * answered or failed.
 */
import { expect, it } from 'vitest';
import { isNewsAwaited } from './companyNews.ts';

const entries = [{ title: 'A second site' }];

// `undefined` selects the parameter's default `{}`, which has no stage, so nothing is awaited.
it.each([
  ['no, if none was requested', undefined, false],
  ['yes, if the device has none', { stage: 'device', data: {} }, true],
  ['no, if the device has some', { stage: 'device', data: { entries } }, false],
  ['no, if the server has none', { stage: 'final', data: {} }, false],
  ['no, if loading failed', { stage: 'failed' }, false],
] as const)('detects whether news may still arrive: %s', (_what, entry, isAwaited) => {
  expect(isNewsAwaited(entry)).toBe(isAwaited);
});
