/*
 * Checks the date field from the typed or picked text to the stored value, the reported events and
 * the touched and unreadable states. Stored values are plain dates such as 2026-03-02, without a
 * time. Typed text takes effect when the focus leaves the field, which is why Tab follows the
 * typing.
 */
import { expect, it, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

const change = (value: unknown, userActionUpdate: boolean) => [
  'valueChange',
  { name: 'Close', value, userActionUpdate },
];
const field = () => page.getByRole('textbox', { name: 'Close' });

it('accepts a date that the user types or picks, and one that a script sets', async () => {
  const item = makeField('Close', '2026-02-27');
  const events = collectEvents(await show('kx-vkm-input-date', { item }), 'valueChange');
  await expect.element(field()).toHaveValue('February 27, 2026');
  await userEvent.fill(field(), '3/2/26');
  await userEvent.tab();
  expect([item.value.peek(), item.props.touched.peek()]).toEqual(['2026-03-02', true]);
  await press('Choose a date');
  // The calendar opens at the month of the current value, March 2026, so this is 2026-03-19.
  await page.getByText('19', { exact: true }).click();
  // The picked date has to be reported before the script sets another one, or the order of the
  // events would be uncertain.
  await vi.waitUntil(() => events.length > 1);
  item.value.value = '2026-04-01';
  await expect.element(field()).toHaveValue('April 1, 2026');
  await userEvent.fill(field(), '');
  await userEvent.tab();
  expect(events).toEqual([
    change('2026-03-02', true),
    change('2026-03-19', true),
    change('2026-04-01', false),
    change(null, true),
  ]);
});

it('shows how to write a date only after a text that is none', async () => {
  await show('kx-vkm-input-date', { item: makeField('Close', '2026-02-27') });
  const hint = page.getByText(/Enter a value like this/);
  await field().click();
  await userEvent.fill(field(), 'soon');
  // The hint mustn't disturb users who are still typing. It appears when they come back to a field
  // with a text that couldn't be read.
  expect(hint.elements()).toEqual([]);
  await userEvent.tab();
  await field().click();
  await expect.element(hint).toBeVisible();
});

it("keeps the year of today's date in the evening of a time zone west of Greenwich", async () => {
  await cdp().send('Emulation.setTimezoneOverride', { timezoneId: 'America/Los_Angeles' });
  // At this instant, it is still 5:30 PM on January 13 in Los Angeles, so "1/13" means today and
  // must not move to another year. Only Date is faked, because waiting in the test depends on real
  // timers.
  vi.useFakeTimers({ now: new Date('2027-01-14T01:30:00Z'), toFake: ['Date'] });
  try {
    const item = makeField('Close', null);
    await show('kx-vkm-input-date', { item });
    await userEvent.fill(field(), '1/13');
    await userEvent.tab();
    expect(item.value.peek()).toBe('2027-01-13');
  } finally {
    // The clock and the time zone are restored even if an expectation fails, so that they don't
    // affect later tests.
    vi.useRealTimers();
    await cdp().send('Emulation.setTimezoneOverride', { timezoneId: '' });
  }
});

it('counts as touched while the user types, and reports the date even if it ends up unchanged', async () => {
  const item = makeField('Close', '2026-02-27');
  const events = collectEvents(await show('kx-vkm-input-date', { item }), 'valueChange');
  await field().click();
  // Focus alone doesn't count as touching the field.
  expect(item.props.touched.peek()).toBe(false);
  await userEvent.keyboard('{End}7');
  expect([item.props.touched.peek(), events]).toEqual([true, []]);
  // The text is now the same as at the start, but leaving the field still reports the date as the
  // user's change.
  await userEvent.keyboard('{Backspace}');
  await userEvent.tab();
  expect(events).toEqual([change('2026-02-27', true)]);
});

it('marks a text that is not a date as unreadable until it is corrected, also after another screen', async () => {
  const item = makeField('Close', '2026-02-27');
  const element = await show('kx-vkm-input-date', { item });
  // Returns the text that the item holds as unreadable once the focus has left. A proper date
  // clears it.
  const write = async (text: string) => {
    await userEvent.fill(field(), text);
    await userEvent.tab();
    return item.props.unreadable.peek();
  };
  expect([await write('next Friday'), await write('2/27/2026')]).toEqual(['next Friday', '']);
  await write('31/31/2026');
  // The unreadable text is kept in the item, not in the element, so a new element for the same
  // item shows it again and is marked as invalid.
  element.remove();
  await show('kx-vkm-input-date', { item });
  await expect.element(field()).toHaveValue('31/31/2026');
  await expect.element(field()).toHaveAttribute('aria-invalid', 'true');
  expect([item.props.unreadable.peek(), await write('2/28/2026')]).toEqual(['31/31/2026', '']);
});
