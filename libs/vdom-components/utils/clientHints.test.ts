/*
 * Checks both sources of client hints through their pure readers, so that no test depends on the
 * browser or environment it runs in. The first tests parse user agent strings, the last ones
 * structured brand data, and both expect results of the same shape.
 */
import { expect, test } from 'vitest';
import { readUserAgent, readUserAgentData } from './clientHints.ts';

const webkit = 'AppleWebKit/605.1.15 (KHTML, like Gecko)';
const blink = 'AppleWebKit/537.36 (KHTML, like Gecko) Chrome/112.0.0.0';

// The rows depend on the order of lookups: the Edge text also names Chrome and Safari, yet gives
// "edge" and 113. Likewise, the iPhone texts contain "Mac OS X", but must give "ios".
test.each([
  [`(iPhone; CPU iPhone OS 17_0 like Mac OS X) ${webkit} Version/17.0 Safari/604.1`, 'ios', 'phone', 'safari', 17],
  [`(iPhone; CPU iPhone OS 17_0 like Mac OS X) ${webkit} FxiOS/120.0 Safari/605`, 'ios', 'phone', 'firefox', 120],
  [`(iPad; CPU OS 16_0 like Mac OS X) ${webkit} CriOS/111.0 Safari/604.1`, 'ios', 'tablet', 'chrome', 111],
  [`(Macintosh; Intel Mac OS X 10_15_7) ${blink} Safari/537.36`, 'mac', 'unknown', 'chrome', 112],
  [`(Linux; Android 13; Pixel 7) ${blink} Mobile Safari/537.36`, 'android', 'unknown', 'chrome', 112],
  [`(Windows NT 10.0; Win64) ${blink} Safari/537.36 Edg/113.0`, 'windows', 'unknown', 'edge', 113],
  ['(Windows NT 10.0; rv:109.0) Gecko/20100101 Firefox/115.0', 'windows', 'unknown', 'firefox', 109],
  ['curl/8.0', 'unknown', 'unknown', 'unknown', -1],
])('reads the user agent "%s"', (text, platform, deviceType, browser, browserMajorVersion) => {
  expect(readUserAgent(`Mozilla/5.0 ${text}`)).toEqual({ platform, deviceType, browser, browserMajorVersion });
});

// The text alone would give "mac", so the second argument decides.
test('recognizes a Mac with a home screen as an iPad', () => {
  const text = `(Macintosh; Intel Mac OS X 10_15_7) ${webkit} Version/17.0 Safari/605.1.15`;
  expect(readUserAgent(text, true)).toMatchObject({ platform: 'ios', deviceType: 'tablet' });
});

const chrome = [
  { brand: 'Not;A=Brand', version: '8' },
  { brand: 'Chromium', version: '111' },
  { brand: 'Google Chrome', version: '112' },
];

// Brands that match no known browser are skipped, so the full list gives version 112, not 8 or
// 111. Without its last entry, "Chromium" remains, which doesn't contain "chrome", hence "unknown"
// and -1.
test.each([
  [chrome, true, 'Android', 'android', 'phone', 'chrome', 112],
  [chrome, false, 'Android', 'android', 'tablet', 'chrome', 112],
  [[{ brand: 'Microsoft Edge', version: '113' }], false, 'Windows', 'windows', 'unknown', 'edge', 113],
  [chrome.slice(0, 2), false, 'macOS', 'mac', 'unknown', 'unknown', -1],
  [[], false, 'Linux', 'unknown', 'unknown', 'unknown', -1],
])(
  'reads the brands %j, mobile %s, on %s',
  (brands, mobile, name, platform, deviceType, browser, browserMajorVersion) => {
    const hints = readUserAgentData({ brands, mobile, platform: name });
    expect(hints).toEqual({ platform, deviceType, browser, browserMajorVersion });
  },
);
