/*
 * Tests in a browser how settings, single values and media queries are read from the real theme. A
 * test puts its own rules into the shared `sheet`, calls the utilities and compares the result
 * with what was logged in `messages`. Before and after each test the cache is cleared, since
 * values read under one set of rules would otherwise show up in the next test.
 */
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import kx from '../../ids/kxcore.ts';
import { Logger } from '../../ids/kxlogger.ts';
import { ResponsiveObservableUtils } from '../../ids/kxresponsiveobservableutils.ts';
import { ResponsiveUtils } from '../../ids/kxresponsiveutils.ts';
import { ThemeUtils } from '../../ids/kxthemeutils.ts';

const options = Logger.option();
const sheet = new CSSStyleSheet();
let messages: string[];

beforeEach(() => {
  messages = [];
  // Joins the parts of a message without a separator, so that a test can look for text that spans
  // several parts.
  const record = (...message: unknown[]) => void messages.push(message.join(''));
  Logger.option({ level: Logger.LEVEL_WARN, writer: { warn: record, error: record } });
  document.adoptedStyleSheets.push(sheet);
  ThemeUtils.clearCache();
});

afterEach(() => {
  Logger.option(options);
  sheet.replaceSync('');
  // Removes only this sheet and keeps others that the page has adopted.
  document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet);
  ThemeUtils.clearCache();
});

test('the theme contains every setting that components read', () => {
  const markers = ['theme-json', 'form-control', 'form-layout', 'inputdatetime', 'refresher', 'select', 'searchselect'];
  const otherMarkers = ['combobox', 'messaging-popup', 'messaging-inline', 'dialog'];
  // The marker for the theme itself is the only one without the suffix `-option-defaults`.
  const records = [...markers, ...otherMarkers].map((name) =>
    ThemeUtils.parseJSONFromFontFamily(name === 'theme-json' ? `kx-${name}` : `kx-${name}-option-defaults`),
  );
  expect(records.filter((record) => record === null)).toEqual([]);
  expect([ThemeUtils.getThemeName(), records[0]]).toMatchObject(['fernwick', { behavior: 'fernwick' }]);
  expect(messages).toEqual([]);
});

// The second row has another font in front of the record, which is skipped up to the comma and the
// quote after it. The third shows that spaces vanish even inside values: “a b” becomes “ab”.
test.each([
  [`'{"name":"x"}'`, { name: 'x' }],
  [`Arial, '{"name":"x"}'`, { name: 'x' }],
  [`'{"name":"a b","list":[1, 2]}'`, { name: 'ab', list: [1, 2] }],
])('reads the font %s as %j', (font, expected) => {
  sheet.replaceSync(`.kx-test { font-family: ${font} }`);
  const record = ThemeUtils.parseJSONFromFontFamily('kx-test');
  expect(record).toEqual(expected);
  // The same object, not just an equal one, because the second call takes it from the cache.
  expect(ThemeUtils.parseJSONFromFontFamily('kx-test')).toBe(record);
});

test('returns null for a class that the theme lacks, and logs one warning', () => {
  // The null of the first call is cached as well, so the second call logs nothing.
  expect([1, 2].map(() => ThemeUtils.parseJSONFromFontFamily('kx-none'))).toEqual([null, null]);
  expect(messages).toEqual([expect.stringContaining('no value was sent down for selector kx-none. Null will be')]);
});

test('throws for invalid JSON each time, and removes its test element', () => {
  sheet.replaceSync(`.kx-test { font-family: '{"name":' }`);
  const read = () => ThemeUtils.parseJSONFromFontFamily('kx-test');
  expect(read).toThrow(SyntaxError);
  // A failure isn't cached: the second call reads and logs again, which is why `messages[1]`
  // exists.
  expect(read).toThrow(SyntaxError);
  expect(messages[1]).toContain(
    'Error parsing json for selector kx-test.\nString being parsed is {"name":. Error is:\n',
  );
  expect(document.querySelector('.kx-test')).toBeNull();
});

test('reads single values only once', () => {
  // The sheet sets the first two in the opposite order, to show that the results follow `names`.
  const names = ['--kx-private-test-global-b', '--kx-private-test-global-a', '--kx-private-test-global-none'];
  sheet.replaceSync(`:root { ${names[1]}: "4 px"; ${names[0]}: 200ms }`);
  expect(ThemeUtils.getCachedCSSVarValues(names)).toEqual(['200ms', '4px', '']);
  sheet.replaceSync('');
  // The sheet is empty now, so these values can only come from the cache. This includes the empty
  // one.
  expect(ThemeUtils.getCachedCSSVarValues(names)).toEqual(['200ms', '4px', '']);
});

test('returns a media query for each range of screen sizes, unless the theme has none', () => {
  const queries = Object.values(ResponsiveUtils.FRAMEWORK_QUERY_KEY).map((key) =>
    ResponsiveUtils.getFrameworkQuery(key),
  );
  // `matchMedia` reports “not all” for a query that it can't parse.
  expect(queries.filter((query) => !query || matchMedia(query).media === 'not all')).toEqual([]);
  sheet.replaceSync('.kx-mq-md-up { font-family: "null" }');
  expect(ResponsiveUtils.getFrameworkQuery('md-up')).toBeNull();
  expect(messages).toEqual([expect.stringMatching(/^Framework query not found/)]);
});

test('compares ranges by size', () => {
  expect(ResponsiveUtils.compare('sm', 'xl')).toBe(-3);
  expect(ResponsiveUtils.compare('md', 'md')).toBe(0);
  // `Reflect.apply` gets around the type check, which doesn't allow `huge`.
  expect(() => Reflect.apply(ResponsiveUtils.compare, undefined, ['huge', 'md'])).toThrow(/^size1 param huge illegal/);
});

test('updates the screen range when the window changes', async () => {
  expect(kx).toMatchObject({ ResponsiveObservableUtils });
  const range = ResponsiveObservableUtils.createScreenRangeObservable();
  expect(range.value).toBe('sm');
  // Subscribes before the window changes. The promise keeps the first value reported, so the range
  // must go from `sm` to `lg` without stopping at `md`.
  const changed = new Promise((resolve) => range.subscribe(resolve));
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(1100, 844);
  expect(await changed).toBe('lg');
});
