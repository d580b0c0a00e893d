/*
 * Checks the two texts made from a failed response: the short message, which uses one detail, and
 * the text for the user, which combines all of them. Both tables build their responses with the
 * same helper and a fixed status of 400, so only the body and its content type vary.
 */
import { expect, test } from 'vitest';
import { RestError } from './restError.ts';
import { RestResponse } from './restResponse.ts';
import { extractServerErrorTextFromError, getErrorMessage } from './serverErrorText.ts';
import { VKCoreError } from './vkCoreError.ts';
import { VKCoreErrorCode } from './vkCoreErrorCode.ts';

/**
 * With HTML as the default type, a text body isn't taken for a plain sentence unless a case asks
 * for `text/plain`.
 */
const answer = (data?: unknown, type = 'text/html') =>
  new RestResponse(false, 400, 'Bad request', data, { 'content-type': type });

test.each([
  [
    'a code and details',
    { 'o:errorDetails': [{ 'o:errorCode': 'X', detail: 'Name is missing' }] },
    'Error Code: [X] - Name is missing',
  ],
  [
    'details without a code',
    { 'o:errorDetails': [{ detail: 'Name is missing' }, { detail: 'More' }] },
    'Name is missing',
  ],
  ['JSON as text', '{"o:errorDetails":[{"detail":"Name is missing"}]}', 'Name is missing'],
  ['text that is not JSON', '<html>', 'Bad request'],
  ['no details', { 'o:errorDetails': [] }, 'Bad request'],
  ['no body', undefined, 'Bad request'],
])('returns the message of a failed response with %s', (_case, data, message) => {
  expect(getErrorMessage(answer(data))).toBe(message);
});

function failed(data: unknown, type?: string): RestError {
  const error = new RestError(VKCoreErrorCode.BAD_REQUEST, 'Refused');
  error.setRestResponse(answer(data, type));
  return error;
}

/**
 * The first detail has its own text, so its title is ignored. The second has only a title, which
 * gets the body's title and status in front. The empty third one must not leave a blank line.
 */
const body = {
  title: 'Cannot save',
  status: '400',
  'o:errorDetails': [{ detail: 'Name is missing', title: 'Name' }, { title: 'Phone' }, {}],
};

// A title in the body counts only together with a detail's title, so the body without details
// falls back to the error's own text.
test.each([
  ['a parsed body', failed(body), 'Name is missing\nCannot save - 400 - Phone'],
  ['a body as text', failed(JSON.stringify(body)), 'Name is missing\nCannot save - 400 - Phone'],
  ['a body without details', failed('{"title":"Cannot save"}'), 'Error: Refused'],
  ['a body that is not JSON', failed('<html>'), 'Error: Refused'],
  ['a plain sentence', failed('Name is missing\n', 'text/plain;charset=utf-8'), 'Name is missing'],
  [
    'an error without a response',
    new VKCoreError(VKCoreErrorCode.NETWORK_OFFLINE, 'Network offline'),
    'Error: Network offline',
  ],
  ['no error', undefined, ''],
])('returns the text for the user from %s', (_case, error, text) => {
  expect(extractServerErrorTextFromError(error)).toBe(text);
});
