/*
 * Checks which stored cache keys are found for a request, for the current key format and the older
 * one without "$". Keys in the current format are partly built with getCacheKey, so building and
 * matching are tested together, while older keys are written out by hand.
 */
import { expect, test } from 'vitest';
import { getCacheKey, getMatchedCacheKeys, type MatchOptions } from './cacheKeys.ts';

const url = 'http://crm.test/accounts?q=1';
const createRequest = (headers: Record<string, string> = {}, method = 'GET', address = url) =>
  new Request(address, { method, headers });
const json = { accept: 'application/json' };

const key = getCacheKey(createRequest(json), new Response('', { headers: { vary: 'Accept, Authorization' } }));
/**
 * The request has no accept header, so the key ends in "accept=undefined;" and must match another
 * request that lacks the header too.
 */
const keyWithoutHeader = getCacheKey(createRequest(), new Response('', { headers: { vary: 'accept' } }));

/**
 * The columns are the title, the stored key, the request, the match options and whether the key
 * should be found.
 */
const cases: readonly [string, string, Request, MatchOptions, boolean][] = [
  ['the same request', key, createRequest(json), {}, true],
  ['another header', key, createRequest(), {}, false],
  ['another header, ignored', key, createRequest(), { ignoreVary: true }, true],
  ['a header missing on both sides', keyWithoutHeader, createRequest(), {}, true],
  ['another method', key, createRequest(json, 'POST'), {}, false],
  ['another method, ignored', key, createRequest(json, 'POST'), { ignoreMethod: true }, true],
  ['another query', key, createRequest(json, 'GET', `${url}2`), {}, false],
  ['another query, ignored', key, createRequest(json, 'GET', `${url}2`), { ignoreSearch: true }, true],
  ['a header part without an end', `${url}$GET$accept=application/json`, createRequest(json), {}, false],
  ['an older key', `${url}GET`, createRequest(), {}, true],
  ['an older key with a header', `${url}GETaccept=application/json`, createRequest(json), {}, true],
  [
    'an older key with two headers',
    `${url}GETaccept=application/jsonx-user=7`,
    createRequest({ ...json, 'x-user': '7' }),
    {},
    true,
  ],
  ['an older key with another value', `${url}GETaccept=application/json,text`, createRequest(json), {}, false],
  ['an older key of another address', 'http://crm.test/accounts/7GET', createRequest(), { ignoreSearch: true }, false],
];

test.each(cases)('finds a stored key only if it matches the request: %s', (_, cached, request, options, isMatch) => {
  // The first key belongs to another address and must stay out of the result whatever the options
  // are. Comparing the whole list also catches a match that returns too much.
  expect(getMatchedCacheKeys(request, options, ['other$GET$', cached])).toEqual(isMatch ? [cached] : []);
});
