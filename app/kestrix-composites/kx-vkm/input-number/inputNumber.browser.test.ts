/*
 * Types into the number field in a browser as a user would, and compares what the input shows with
 * the `valueChange` events it raises. A test makes a field item, shows the element and collects
 * its events before it types. Events come both during typing and when the focus leaves, so the
 * tests press Tab before they check the final value. The language is shared state: the test that
 * changes it sets it back to English.
 */
import { Config } from 'kxs/kxconfig';
import { observable } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

const { show } = useElementPage();

it('ignores letters in front of a number, and accepts arrow keys', async () => {
  const item = makeField('Revenue', 118000);
  const events = collectEvents(await show('kx-vkm-input-number', { item, type: 'currency' }), 'valueChange');
  const change = (value: unknown, userActionUpdate = true) => [
    'valueChange',
    { name: 'Revenue', value, userActionUpdate },
  ];
  const input = page.getByRole('textbox', { name: 'Revenue' });
  await input.click();
  // `x` and `*` are dropped, which leaves "-12.". The arrow key moves the caret in front of the
  // point, so the 5 makes it "-125.".
  await userEvent.keyboard('{Control>}a{/Control}x*-12.{ArrowLeft}5');
  await expect.element(input).toHaveValue('-125.');
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}');
  // An emptied field keeps its value until the user leaves it.
  await expect.poll(() => events.at(-1)).toEqual(change(118000));
  await userEvent.tab();
  // The emptied input first reports the old value, and an empty string once the user leaves. The
  // old value is still 118000, so typing -125 hadn't replaced it in the item.
  expect(events.slice(-2)).toEqual([change(118000), change('')]);
  await expect.element(input).not.toHaveFocus();
  item.value.value = 42;
  await expect.element(input).toHaveValue('42');
  await expect.poll(() => events.at(-1)).toEqual(change(42, false));
});

it('groups digits while the field has no focus, without reporting a change', async () => {
  const item = makeField('Revenue', 118000.5);
  const element = await show('kx-vkm-input-number', { item, type: 'currency' });
  // Without another element, Tab would move the focus out of the page, and couldn't move it back.
  element.after(document.createElement('button'));
  const events = collectEvents(element, 'valueChange');
  const input = page.getByRole('textbox', { name: 'Revenue' });
  // A single decimal is padded to two while the field has no focus, so the same value reads
  // 118,000.50 here and 118000.5 after Tab.
  await expect.element(input).toHaveValue('118,000.50');
  await userEvent.tab();
  await expect.element(input).toHaveFocus();
  await expect.element(input).toHaveValue('118000.5');
  await userEvent.tab();
  await expect.element(input).toHaveValue('118,000.50');
  // Only the format has changed on the way in and out, which must not count as an edit.
  expect(item.props.touched.peek()).toBe(false);
  expect(events).toEqual([]);
  // The text is selected, so that typing replaces it.
  await userEvent.tab({ shift: true });
  // Switching to text without groups would lose the selection, so the view model selects the text
  // again. Otherwise the digits would be added to the old ones.
  await userEvent.keyboard('9000');
  await userEvent.tab();
  await expect.element(input).toHaveValue('9,000');
  // Typed numbers are reported as strings, with a decimal point and without groups.
  expect(events.at(-1)).toEqual(['valueChange', { name: 'Revenue', value: '9000', userActionUpdate: true }]);
});

it('accepts a phone number as people write it, including international ones', async () => {
  const item = makeField('Mobile', '');
  const events = collectEvents(await show('kx-vkm-input-number', { item, type: 'phone' }), 'valueChange');
  await page.getByRole('textbox', { name: 'Mobile' }).click();
  // The letter in front is dropped. The rest keeps its spaces, brackets and signs, since the phone
  // converter changes nothing but Arabic and Persian digits.
  await userEvent.keyboard('o+353 (0)86 123-4567 #7');
  await userEvent.tab();
  const value = '+353 (0)86 123-4567 #7';
  expect(events.at(-1)).toEqual(['valueChange', { name: 'Mobile', value, userActionUpdate: true }]);
});

it.each<['currency' | 'phone', string, string, string, string]>([
  ['currency', 'de', '1234,5', '1234.5', '1.234,50'],
  ['currency', 'de', '70.000,50', '70000.50', '70.000,50'],
  ['currency', 'en', '34.500,50', '34500.50', '34,500.50'],
  ['currency', 'en', '12.500', '12500', '12,500'],
  ['currency', 'en', '1.2.3', '1.2.3', '1.2.3'],
  ['currency', 'en', '3x12000', '3x12000', '3x12000'],
  ['currency', 'en', '١٢٬٥٠٠٫٥', '12500.5', '12,500.50'],
  ['phone', 'en', '+٩٦٦ ٥٠ ١٢٣', '+966 50 123', '+966 50 123'],
])('a %s field in the language "%s" reads %s as %s, and shows %s', async (type, locale, typed, value, shown) => {
  const useLocale = (name: string) => new Promise<void>((resolve) => Config.setLocale(name, resolve));
  await useLocale(locale);
  try {
    const item = makeField('Number', '');
    const events = collectEvents(await show('kx-vkm-input-number', { item, type }), 'valueChange');
    const input = page.getByRole('textbox', { name: 'Number' });
    await input.click();
    await userEvent.keyboard(typed);
    await userEvent.tab();
    expect(events.at(-1)).toEqual(['valueChange', { name: 'Number', value, userActionUpdate: true }]);
    await expect.element(input).toHaveValue(shown);
  } finally {
    // Runs after a failed case too, so that later tests still start in English.
    await useLocale('en');
  }
});

it('accepts a third decimal in amounts that already have one, and names a foreign currency', async () => {
  const foreignCurrency = observable<string | undefined>(undefined);
  const item = Object.assign(makeField('Price', 1.125), { foreignCurrency });
  const events = collectEvents(await show('kx-vkm-input-number', { item, type: 'currency' }), 'valueChange');
  // Another user has changed the deal's currency.
  foreignCurrency.value = 'USD';
  // An amount such as 1.135 is usually refused, since it could also mean 1135. The third decimal
  // in 1.125 makes the field read it as a plain decimal. Finding the input by its new name also
  // checks that the label follows the currency.
  await userEvent.fill(page.getByRole('textbox', { name: 'Price (USD)' }), '1.135');
  await userEvent.tab();
  expect(events.at(-1)).toEqual(['valueChange', { name: 'Price', value: '1.135', userActionUpdate: true }]);
});

it('changes in steps within its limits', async () => {
  const item = makeField('Pallets', 90);
  const limit = { min: 0, max: 100, step: 10 };
  const events = collectEvents(await show('kx-vkm-input-number', { item, type: 'stepNumber', limit }), 'valueChange');
  await page.getByLabelText('Pallets').click();
  // The first step goes from 90 to 100, and the second stays at the limit. The reported value is a
  // number, unlike the strings of typed amounts.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  await userEvent.tab();
  expect(events.at(-1)).toEqual(['valueChange', { name: 'Pallets', value: 100, userActionUpdate: true }]);
  expect(item.value.peek()).toBe(100);
});
