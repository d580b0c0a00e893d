import { expect, test } from 'vitest';
import { getCacheKey, getMatchedCacheKeys, type MatchOptions } from './cacheKeys.ts';

const url = 'http://crm.test/accounts?q=1';
const load = (headers: Record<string, string> = {}, method = 'GET', address = url) =>
  new Request(address, { method, headers });
const json = { accept: 'application/json' };

const key = getCacheKey(load(json), new Response('', { headers: { vary: 'Accept, Authorization' } }));
const without = getCacheKey(load(), new Response('', { headers: { vary: 'accept' } }));

const cases: readonly [string, string, Request, MatchOptions, boolean][] = [
  ['the same request', key, load(json), {}, true],
  ['another header', key, load(), {}, false],
  ['another header, ignored', key, load(), { ignoreVary: true }, true],
  ['a header missing on both sides', without, load(), {}, true],
  ['another method', key, load(json, 'POST'), {}, false],
  ['another method, ignored', key, load(json, 'POST'), { ignoreMethod: true }, true],
  ['another query', key, load(json, 'GET', `${url}2`), {}, false],
  ['another query, ignored', key, load(json, 'GET', `${url}2`), { ignoreSearch: true }, true],
  ['a header part without an end', `${url}$GET$accept=application/json`, load(json), {}, false],
  ['an older key', `${url}GET`, load(), {}, true],
  ['an older key with a header', `${url}GETaccept=application/json`, load(json), {}, true],
  ['an older key with two', `${url}GETaccept=application/jsonx-user=7`, load({ ...json, 'x-user': '7' }), {}, true],
  ['an older key with another value', `${url}GETaccept=application/json,text`, load(json), {}, false],
  ['an older key of another address', 'http://crm.test/accounts/7GET', load(), { ignoreSearch: true }, false],
];

test.each(cases)('%s', (_, cached, request, options, isMatch) => {
  expect(getMatchedCacheKeys(request, options, ['other$GET$', cached])).toEqual(isMatch ? [cached] : []);
});
