/*
 * Checks which items the share menu gets from the host's configuration, and the file rules of the
 * host's own items. The built-in items are expected first and in their fixed order, wherever the
 * host lists them.
 */
import { expect, it } from 'vitest';
import { shareItems } from './shareItems.ts';

const megabyte = 1024 * 1024;

it.each<[Parameters<typeof shareItems>[0], readonly string[]]>([
  [[], ['shareVisual', 'shareAudio', 'shareFile', 'shareLocation']],
  [
    ['location', 'FILE', 'unheard of'],
    ['shareFile', 'shareLocation'],
  ],
  [
    [{ type: 'image/*' }, 'audio', { type: 'PDF docx' }],
    ['shareAudio', 'share_all', 'share_pdf_docx'],
  ],
])('offers the items that the host lists, or all built-in ones if it lists none: %j', (configuredItems, keys) => {
  expect(shareItems(configuredItems).map(({ key }) => key)).toEqual(keys);
});

// The host's sizes are in kilobytes: 500 becomes 512,000 bytes. 0 counts as no limit, so it gives
// the maximum.
it.each([
  [{ type: 'pdf docx nonsense', maxSize: 500 }, '.pdf,.docx', 500 * 1024],
  [{ type: 'nonsense', maxSize: 0 }, '', 25 * megabyte],
  [{ type: 'pdf', maxSize: 99_999 }, '.pdf', 25 * megabyte],
])('limits file types and sizes as configured by the host, up to 25 MB: %j', (item, accept, maxSize) => {
  expect(shareItems([item])[0]?.fileRules).toEqual({ accept, maxSize });
});
