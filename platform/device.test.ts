/*
 * Checks how `readUserAgent` takes a model and a version from user agents, with underscores turned
 * to dots and "Browser" for an unknown one.
 */
import { expect, it } from 'vitest';
import { readUserAgent } from './device.ts';

// The Pixel row also contains "Linux", so it passes only while the Android pattern is tried first.
it.each([
  ['(iPhone; CPU iPhone OS 17_5_1 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148', 'iPhone', '17.5.1'],
  ['(Linux; Android 14; Pixel 8) AppleWebKit/537.36 Chrome/156.0.0.0 Mobile', 'Pixel 8', '14'],
  ['(Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Safari/605.1.15', 'Macintosh', '10.15.7'],
  ['(Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/156.0.0.0', 'Windows', '10.0'],
  ['(X11; Linux x86_64) AppleWebKit/537.36 Chrome/156.0.0.0', 'Linux', ''],
  ['curl/8', 'Browser', ''],
])('reads the model and version from %s', (userAgent, model, version) => {
  expect(readUserAgent(`Mozilla/5.0 ${userAgent}`)).toEqual({ model, version });
});
