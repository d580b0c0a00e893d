import { expect, test } from 'vitest';
import { getCacheKey, getMatchedCacheKeys, type MatchOptions } from './cacheKeys.ts';

const url = 'http://crm.test/accounts?q=1';
const ask = (headers: Record<string, string> = {}, method = 'GET', address = url) =>
  new Request(address, { method, headers });
const json = { accept: 'application/json' };

const key = getCacheKey(ask(json), new Response('', { headers: { vary: 'Accept, Authorization' } }));
const without = getCacheKey(ask(), new Response('', { headers: { vary: 'accept' } }));

const cases: readonly [string, string, Request, MatchOptions, boolean][] = [
  ['the same request', key, ask(json), {}, true],
  ['another header', key, ask(), {}, false],
  ['another header, ignored', key, ask(), { ignoreVary: true }, true],
  ['a header missing on both sides', without, ask(), {}, true],
  ['another method', key, ask(json, 'POST'), {}, false],
  ['another method, ignored', key, ask(json, 'POST'), { ignoreMethod: true }, true],
  ['another query', key, ask(json, 'GET', `${url}2`), {}, false],
  ['another query, ignored', key, ask(json, 'GET', `${url}2`), { ignoreSearch: true }, true],
  ['a header part without an end', `${url}$GET$accept=application/json`, ask(json), {}, false],
  ['an older key', `${url}GET`, ask(), {}, true],
  ['an older key with a header', `${url}GETaccept=application/json`, ask(json), {}, true],
  ['an older key with two', `${url}GETaccept=application/jsonx-user=7`, ask({ ...json, 'x-user': '7' }), {}, true],
  ['an older key with another value', `${url}GETaccept=application/json,text`, ask(json), {}, false],
  ['an older key of another address', 'http://crm.test/accounts/7GET', ask(), { ignoreSearch: true }, false],
];

test.each(cases)('%s', (_, cached, request, options, isMatch) => {
  expect(getMatchedCacheKeys(request, options, ['other$GET$', cached])).toEqual(isMatch ? [cached] : []);
});
