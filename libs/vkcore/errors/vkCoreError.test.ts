/*
 * Checks how an error reports its causes, how a status decides between client and server errors,
 * and that no two error codes share a value.
 */
import { expect, test } from 'vitest';
import { RestError } from './restError.ts';
import { RestResponse } from './restResponse.ts';
import { VKCoreError } from './vkCoreError.ts';
import { VKCoreErrorCode } from './vkCoreErrorCode.ts';

test('the stack trace includes the causes up to the first one from outside the core', () => {
  // The trace follows causes only through errors of the core. It still lists this plain error, but
  // not the cause behind it.
  const plain = new Error('The line broke', { cause: new Error('Never told') });
  const rest = new RestError(VKCoreErrorCode.NETWORK_OFFLINE, 'No answer', plain);
  const trace = new VKCoreError(VKCoreErrorCode.BOOTSTRAP_ERROR, 'Cannot start', rest).getStackTrace();

  expect(trace.match(/ChildError: .*STACK_TRACE/g)).toEqual([
    'ChildError: ERROR_CODE: NETWORK_OFFLINE - Message: No answer - STACK_TRACE',
    'ChildError: Message: The line broke - STACK_TRACE',
  ]);
  expect(trace).not.toContain('Never told');
});

test.each([
  [399, false, false],
  [400, true, false],
  [499, true, false],
  [500, false, true],
  [undefined, false, false],
])('status %s is a client error: %s, a server error: %s', (status, client, server) => {
  const error = new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, 'Failed');
  // Without a status the error keeps no response, as when the server didn't answer. It then
  // belongs to neither side.
  if (status) error.setRestResponse(new RestResponse(false, status, ''));
  expect([error.isClientError(), error.isServerError()]).toEqual([client, server]);
});

test('every error code is unique', () => {
  const codes = Object.values(VKCoreErrorCode);
  expect(new Set(codes).size).toBe(codes.length);
});
