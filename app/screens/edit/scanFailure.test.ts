import { expect, it } from 'vitest';
import { util } from 'vkcore';
import { describeScanFailure } from './scanFailure.ts';

const coded = (code: string) =>
  Object.assign(new util.VKCoreError('BAD_REQUEST' as never, 'Failed'), { errorCode: code });

it.each<[string, unknown, boolean, string | undefined]>([
  ['the user’s stop', 'VK-10003', false, undefined],
  ['a stopped worker', coded('VK-30002'), false, undefined],
  ['a card that makes no sense', coded('VK-20007'), true, 'SCAN_PARSE_ERROR_BASE () LEAD_ERROR_HINT'],
  ['the dark', new Error('VK-30004'), true, 'SCAN_BRIGHTNESS_ERROR_BASE () LEAD_SCAN_BRIGHTNESS_ERROR_HINT'],
  ['a small picture', new Error('VK-30006_640'), false, 'SCAN_RESOLUTION_ERROR_BASE (640) CONTACT_ERROR_HINT'],
  ['nothing to read', new Error('VK-30007'), false, 'SCAN_PREPROCESSING_ERROR_BASE () CONTACT_ERROR_HINT'],
  ['whatever else', null, false, 'SCAN_PREPROCESSING_ERROR_BASE () CONTACT_ERROR_HINT'],
])('tells of %s', (_case, error, isLead, text) => {
  const failure = describeScanFailure(error, isLead);
  expect(failure && `${failure.base} (${failure.value}) ${failure.hint}`.replaceAll('scan.', '')).toBe(text);
});
