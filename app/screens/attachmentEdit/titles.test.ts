/*
 * Checks default titles against a table of addresses and file names, with a fixed time so that the
 * suffix is predictable.
 */
import { expect, it } from 'vitest';
import { proposeTitle } from './titles.ts';

const now = new Date('2026-03-10T08:52:00.123Z');
const time = '2026-03-10T08:52:00.123Z';

// A file name takes precedence over the address. An address without a slash is used unchanged,
// without a time.
it.each([
  ['file:///temp/7/Store%203.jpg', undefined, `Store 3.jpg_${time}`],
  [`https://acme.example/${'a'.repeat(45)}`, undefined, `${'a'.repeat(45)}_${time}`],
  // Names of more than 45 characters are replaced.
  [`https://acme.example/${'a'.repeat(46)}`, undefined, `File_${time}`],
  ['www.acme.example', undefined, 'www.acme.example'],
  ['https://acme.example/100%', undefined, `100%_${time}`],
  ['', 'offer.v2.pdf', 'offer'],
  ['', '.notes', '.notes'],
])('proposes a title for the address "%s" and the file name "%s"', (address, fileName, title) => {
  expect(proposeTitle(address, fileName, now)).toBe(title);
});
