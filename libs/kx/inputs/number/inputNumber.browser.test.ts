/*
 * Tests the number field in a browser: stepping by button and key, the order of its change events,
 * its limits, and its accessibility.
 */
import axe from 'axe-core';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxinputnumber';

const page = useTestPage();

const buttonOf = (element: Element, name: string) => {
  const button = element.querySelector<HTMLButtonElement>(`button[aria-label="${name}"]`);
  if (!button) throw new Error(`There is no ${name}.`);
  return button;
};

it('changes by steps, starting from the typed number', async () => {
  const element = await page.show(
    '<kx-input-number label-hint="Pallets" min="0" max="1000" step="5" value="990"></kx-input-number>',
  );
  const events: string[] = [];
  for (const name of ['value', 'rawValue']) {
    element.addEventListener(`${name}Changed`, (event) => {
      if (event instanceof CustomEvent)
        events.push(`${name} ${event.detail.value} ${event.detail.originalEvent?.type}`);
    });
  }
  await userEvent.click(buttonOf(element, 'Increase'));
  // 990 plus one step of 5 is 995. The raw value changes before the value, and both events carry
  // the click that caused them.
  expect([element.value, element.rawValue, events]).toEqual([995, '995', ['rawValue 995 click', 'value 995 click']]);
  // The next keys belong in this field.
  expect(document.activeElement).toBe(element.querySelector('input'));
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  // The first key reaches 1000 and the second is held at the maximum, which also disables the
  // button. The raw value is the formatted text, with its thousands separator.
  expect([element.value, element.rawValue, buttonOf(element, 'Increase').disabled]).toEqual([1000, '1,000', true]);
  await userEvent.fill(element.querySelector('input') ?? element, '12');
  await userEvent.keyboard('{ArrowDown}');
  // The step starts from the typed 12, not from the last value of 1000, so the result is 7.
  expect([element.value, buttonOf(element, 'Increase').disabled]).toEqual([7, false]);
  // Running animations could give axe styles that are only passing.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  const { violations } = await axe.run(page.host);
  expect(violations.map(({ id }) => id)).toEqual([]);
});

it('rejects numbers outside its limits, and text that is not a number', async () => {
  const element = await page.show('<kx-input-number label-hint="Pallets" min="1" value="3"></kx-input-number>');
  const input = element.querySelector('input') ?? element;
  for (const text of ['0', 'a few']) {
    await userEvent.fill(input, text);
    await userEvent.tab();
    // Rejected text stays in the raw value, while the value keeps the last accepted number.
    expect([element.valid, element.value, element.rawValue]).toEqual(['invalidShown', 3, text]);
  }
  // Lowering the limit makes the 0 that was rejected above valid.
  element.min = 0;
  await userEvent.fill(input, '0');
  await userEvent.tab();
  expect([element.valid, element.value]).toEqual(['valid', 0]);
});
