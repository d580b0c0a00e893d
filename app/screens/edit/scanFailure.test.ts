/*
 * Checks which texts are chosen for each kind of failed scan, with codes that arrive as a bare
 * string, as an error code or as an error's message.
 */
import { expect, it } from 'vitest';
import { util } from 'vkcore';
import { describeScanFailure } from './scanFailure.ts';

/**
 * The message is the same for every code, so a case can pass only if `errorCode` is read.
 */
const createError = (code: string) =>
  Object.assign(new util.VKCoreError('BAD_REQUEST' as never, 'Failed'), { errorCode: code });

it.each<[string, unknown, boolean, string | undefined]>([
  ['a scan that the user has stopped', 'VK-10003', false, undefined],
  ['a stopped worker', createError('VK-30002'), false, undefined],
  ['a card without recognizable data', createError('VK-20007'), true, 'SCAN_PARSE_ERROR_BASE () LEAD_ERROR_HINT'],
  ['a dark photo', new Error('VK-30004'), true, 'SCAN_BRIGHTNESS_ERROR_BASE () LEAD_SCAN_BRIGHTNESS_ERROR_HINT'],
  ['a small photo', new Error('VK-30006_640'), false, 'SCAN_RESOLUTION_ERROR_BASE (640) CONTACT_ERROR_HINT'],
  ['a photo without text', new Error('VK-30007'), false, 'SCAN_PREPROCESSING_ERROR_BASE () CONTACT_ERROR_HINT'],
  ['any other error', null, false, 'SCAN_PREPROCESSING_ERROR_BASE () CONTACT_ERROR_HINT'],
])('returns the right message for %s', (_case, error, isLead, text) => {
  const failure = describeScanFailure(error, isLead);
  // Joins the three parts into one string to compare. A stopped scan has no failure, so undefined
  // is compared instead.
  expect(failure && `${failure.base} (${failure.value}) ${failure.hint}`.replaceAll('scan.', '')).toBe(text);
});
