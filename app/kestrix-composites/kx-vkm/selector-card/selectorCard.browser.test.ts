/*
 * Renders the selector card in a browser and checks its separators, taps, selection and updates.
 * Each card is put into a host element by `show`, and a click listener on that host can tell
 * whether a tap got past the card.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { sampleField } from '../../../dev/cards/samples/sampleItems.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = useElementPage();

// In the first row the second footer is empty, so "c" follows "a" without a separator.
test.each([
  [['a', '', 'c'], []],
  [['', 'b', 'c'], ['c']],
  [
    ['a', 'b', 'c'],
    ['b', 'c'],
  ],
])('with the footer texts %j, separators are drawn before %j', async (values, textsAfterSeparators) => {
  const [footer1Item, footer2Item, footer3Item] = values.map((value) => sampleField(value));
  const card = await show('kx-vkm-selector-card', { footer1Item, footer2Item, footer3Item });
  const textsOf = (selector: string) => [...card.querySelectorAll(selector)].map((line) => line.textContent?.trim());
  expect(textsOf('.selector-card-footer-item > *')).toEqual(values.filter(Boolean));
  expect(textsOf('.left-border-separator')).toEqual(textsAfterSeparators);
});

test('the checkbox and the drill-down button stop their taps, but a tap on the title reaches the host', async () => {
  const primaryItem = sampleField('Cold rooms');
  const card = await show('kx-vkm-selector-card', { primaryItem, groupItem: true, mode: 'hierarchical' });
  const events = collectEvents(card, 'itemSelection', 'selectorItemAction');
  const onRowClick = vi.fn();
  // Listens on the parent, where a click arrives only if the card hasn't stopped it.
  card.parentElement?.addEventListener('click', onRowClick);
  const checkbox = page.getByRole('checkbox', { name: 'Cold rooms' });
  await press('Drill Down');
  await checkbox.click();
  expect(events.map(([name]) => name)).toEqual(['selectorItemAction', 'itemSelection']);
  expect(events[0]?.[1]).toHaveProperty('data.primaryItem', primaryItem);
  expect(onRowClick).not.toHaveBeenCalled();
  await page.getByText('Cold rooms').click();
  expect(onRowClick).toHaveBeenCalledOnce();

  // The tap only emitted an event. The box stays unchecked until the host sets `selected`.
  await expect.element(checkbox).not.toBeChecked();
  card.selected = true;
  await expect.element(checkbox).toBeChecked();
  card.disableSelection = true;
  await expect.element(checkbox).not.toBeInTheDocument();
});

test('a line still updates with its value after the search has highlighted a part of its text', async () => {
  const secondaryItem = sampleField('Mallow');
  const tertiaryItem = sampleField(true, { type: 'boolean', label: 'Customer' });
  const card = await show('kx-vkm-selector-card', { secondaryItem, tertiaryItem, cssTheme: 'aroundMe', index: 0 });
  // The first-child class needs both the theme and index 0.
  expect(card.querySelector('.selector-card > div')?.className).toBe(
    'selector-card-section-around-me around-me-first-child has-tertiary',
  );
  // Replaces the text with an empty element, much as a highlight changes the line, so only a
  // rebuilt line can show the new value.
  card.querySelector('.ask-corvane-search-secondary-item')?.replaceChildren(document.createElement('mark'));
  if (secondaryItem.value) secondaryItem.value.value = 'Cork';
  await expect.poll(() => card.innerText.trim()).toMatch(/^Cork\s+Customer$/);
});
