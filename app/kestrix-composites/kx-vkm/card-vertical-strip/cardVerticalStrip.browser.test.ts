/*
 * Checks what only the vertical strip does: month headings between the rows, and the checkbox for
 * the account's address.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { sampleTitle, sampleVisits } from '../../../dev/cards/samples/sampleRows.ts';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = useElementPage();

test('shows each month above its first row, even after a date has changed', async () => {
  const items = sampleVisits('2026-01-12', '2026-01-27', '2026-02-03');
  const strip = await show('kx-vkm-card-vertical-strip', { items, cardType: 'mstyle119' });
  const read = () =>
    [...strip.querySelectorAll('[date], .strip-row')].map((part) => part.getAttribute('date') ?? 'row');
  expect(read()).toEqual(['January 2026', 'row', 'row', 'February 2026', 'row']);
  // Headings compare neighbors and don't sort. The second row now starts March, and February gets
  // its heading after it, although it's earlier.
  Object.assign(items[1]?.secondaryItem?.rawValue ?? {}, { value: '2026-03-01' });
  await expect.poll(read).toEqual(['January 2026', 'row', 'March 2026', 'row', 'February 2026', 'row']);
});

test('the checkbox for the account’s address reports changes by the user and by the host', async () => {
  const strip = await show('kx-vkm-card-vertical-strip', {
    stripTitle: sampleTitle('Address'),
    showUseAccountAddressCheckbox: true,
    copyPrimaryAddressValue: true,
  });
  const events = collectEvents(strip, 'copyAccountAddress');
  const box = page.getByRole('checkbox');
  await box.click();
  // The tap didn't change the property, which is still true. Setting it to false is therefore a
  // change and emits a second false, although the box is already unchecked.
  strip.copyPrimaryAddressValue = false;
  strip.copyPrimaryAddressValue = true;
  await expect.element(box).toBeChecked();
  expect(events.map(([, isChecked]) => isChecked)).toEqual([false, false, true]);

  // The checkbox depends on the name of the list, so another title removes it.
  strip.stripTitle = sampleTitle('Note');
  await expect.element(box).not.toBeInTheDocument();
});
