/*
 * Checks in a browser that the address card shows markup as plain text, hands the joined lines to
 * the phone's map, and has no link without an address.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { sampleField, sampleItem } from '../../../dev/cards/samples/sampleItems.ts';
import { useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show, phone } = useElementPage();

const showAddress = (isPrimary: boolean, tertiaryItem: string) =>
  show('kx-vkm-formatted-address', {
    item: sampleItem('mstyle108', { primaryIndicator: sampleField(isPrimary), secondaryItem: 'Office', tertiaryItem }),
  });

test('shows the address as plain text, and opens the whole address in the map', async () => {
  const address = await showAddress(true, '#12 <i>Main St<BR>Mallow');
  expect(address.innerText).toContain('Main address');
  expect(address.querySelector('a')?.innerText.trim()).toBe('#12 <i>Main St\nMallow');
  await page.getByRole('link').click();
  // A bare "#" would begin the fragment of the URI and cut off the query, so "#12" has to arrive
  // as "%2312".
  await expect.poll(() => phone().links.opened).toEqual(['geo:0,0?q=%2312 <i>Main St Mallow']);
});

test('an empty address has no link', async () => {
  const address = await showAddress(false, '');
  // The full list of words also proves that "Main address" is missing for an address that isn't
  // primary.
  expect([address.querySelector('a'), address.innerText.split(/\s+/)]).toEqual([null, ['location_pin', 'Office']]);
});
