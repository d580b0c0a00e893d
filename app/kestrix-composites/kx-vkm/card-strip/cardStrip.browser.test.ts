/*
 * Checks the horizontal strip, and runs the behavior that it shares with the vertical strip
 * against both. The tests build rows with the sample helpers, mount a strip through `show`, and
 * compare row ids, class names, labels or recorded events. After a change to a property or an
 * observable they poll, since the view needn't have updated yet.
 */
import { describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { loadSampleDefinition, sampleField } from '../../../dev/cards/samples/sampleItems.ts';
import { samplePeople, sampleRows, sampleTasks, sampleTitle } from '../../../dev/cards/samples/sampleRows.ts';
import { applyTheme, collectEvents, press, useElementPage } from '../packPage.testing.ts';
import '../card-vertical-strip/index.ts';
import './index.ts';

const { show } = useElementPage();

/**
 * Row ids contain the name of the list, so the prefix is removed to leave the keys. `join` without
 * an argument puts commas between them, as in '4,1,2'.
 */
const keysIn = (strip: Element) =>
  [...strip.querySelectorAll('.strip-row')].map(({ id }) => id.replace('Team-', '')).join();
/**
 * The exact match keeps 'Add' from also counting 'Add member'. The count is taken at once, without
 * waiting, so it can also show that a button is absent.
 */
const countButtons = (name: string) => page.getByRole('button', { name, exact: true }).elements().length;

describe.each(['kx-vkm-card-strip', 'kx-vkm-card-vertical-strip'] as const)('%s', (tag) => {
  test('shows three of five items with the owner first, and offers the rest', async () => {
    const [items, stripTitle] = [samplePeople(5), sampleTitle('Team', 5)];
    const strip = await show(tag, { items, stripTitle, cardType: 'mstyle101' });
    const events = collectEvents(strip, 'showMore');
    // The fourth person is the owner and moves to the front. The others keep their order, and the
    // strip ends after three.
    expect(keysIn(strip)).toBe('4,1,2');
    // The host's array must keep its own order, so the strip may not sort it in place.
    expect(items.map(({ itemKey }) => itemKey?.value?.peek())).toEqual([4, 1, 2, 3, 5]);
    await press('Show all');
    // The title with its count is a second way to the full list, and must emit the same event as
    // the button.
    await press('Team 5');
    expect(events).toEqual([
      ['showMore', stripTitle],
      ['showMore', stripTitle],
    ]);

    // Three items fit completely, so the button for the rest has to disappear as well.
    strip.items = samplePeople(3);
    await expect.poll(() => [keysIn(strip), countButtons('Show all')]).toEqual(['1,2,3', 0]);
    strip.items = undefined;
    await expect.poll(() => keysIn(strip)).toBe('');
  });

  // Counts from 50 are cut to '50+', while 49 and even 0 are shown as they are. Without a count,
  // or with `hideCount`, the element for it is missing, so the text is undefined rather than
  // empty.
  test.each([
    [50, false, '50+'],
    [49, false, '49'],
    [0, false, '0'],
    [7, true, undefined],
    [undefined, false, undefined],
  ])('a count of %j with hideCount %j is shown as %j', async (number, hideCount, text) => {
    const strip = await show(tag, { items: [], stripTitle: sampleTitle('Team', number), hideCount });
    expect(strip.querySelector('.card-strip-title-count')?.textContent).toBe(text);
  });

  test('events for taps, keys and actions include the title of the list', async () => {
    const [items, related] = [samplePeople(1), sampleTitle('Team')];
    const strip = await show(tag, { items, stripTitle: related, cardType: 'mstyle101', showCreate: true });
    const events = collectEvents(strip, 'itemSelection', 'contextualActionSelection', 'cardStripCreate');
    // A click on the card and the Enter key on the row must give the same event.
    strip.querySelector<HTMLElement>('.card-primary-item')?.click();
    strip.querySelector<HTMLElement>('.vkm-row-open')?.focus();
    await userEvent.keyboard('{Enter}');
    await page.getByRole('link', { name: 'Call 021 555 0142' }).click();
    await press('Add');
    const itemKey = items[0]?.itemKey;
    // Compares the whole sequence, so a tap on the phone link that also selected the row would
    // fail as an extra event.
    expect(events).toEqual([
      ['itemSelection', { itemKey, related }],
      ['itemSelection', { itemKey, related }],
      ['contextualActionSelection', { itemKey, related, action: expect.objectContaining({ value: 'CALL' }) }],
      ['cardStripCreate', related],
    ]);
  });

  test('offers to add an item while the record is edited, even if the list is empty', async () => {
    const stripTitle = sampleTitle('Team');
    const strip = await show(tag, { items: [], stripTitle, isEdit: true, showCreate: true });
    const events = collectEvents(strip, 'cardStripCreate');
    await press('Add member');
    // In edit mode "Add member" replaces the short "Add", so there is never a second create
    // button.
    expect([events, countButtons('Add')]).toEqual([[['cardStripCreate', stripTitle]], 0]);
    strip.showCreate = false;
    await expect.poll(() => countButtons('Add member')).toBe(0);
  });
});

// A row with 'TRUE' or 'Yes' comes before one with 'y' or '1', and the remaining rows keep their
// order. A "critical" flag moves nothing, so the second row stays second. Sorting the frozen list
// in place would throw.
test.each([
  ['primary', ['y', 'TRUE', 'N'], '2,1,3'],
  ['owner', ['1', 'N', 'Yes'], '3,1,2'],
  ['critical', ['N', 'Y', 'N'], '1,2,3'],
])('%s flags %j sort the rows as %s, even in a frozen list', async (rawDisplayType, flags, order) => {
  const slots = flags.map((flag) => ({ typeItem: sampleField(flag, { rawDisplayType }) }));
  const items = Object.freeze(sampleRows('mstyle101', slots));
  expect(keysIn(await show('kx-vkm-card-strip', { items, stripTitle: sampleTitle('Team') }))).toBe(order);
});

test('labels rows with their values, and moves the owner’s row to the front when the owner changes', async () => {
  const items = samplePeople(4);
  const [first, , , owner] = items;
  const strip = await show('kx-vkm-card-strip', { items, stripTitle: sampleTitle('Team'), cardType: 'mstyle101' });
  const nameOfFirst = () => strip.querySelector('.card-strip-item')?.ariaLabel;
  expect(nameOfFirst()).toBe(' Name : Niamh Doyle, Owner Member,');
  // Changes the flags inside the rows without assigning `items` again, so the strip itself has to
  // notice. The new owner moves to the front of the order shown before: 4,1,2,3 becomes 1,4,2,3,
  // of which three are visible.
  Object.assign(owner?.primaryIndicator?.rawValue ?? {}, { value: 'N' });
  Object.assign(first?.primaryIndicator?.rawValue ?? {}, { value: 'Y' });
  await expect.poll(() => keysIn(strip)).toBe('1,4,2');
});

test('emits events for taps on stars, task checkboxes and choices', async () => {
  applyTheme();
  await loadSampleDefinition();
  const [items, title] = [sampleTasks(2), sampleTitle('Team')];
  const strip = await show('kx-vkm-card-strip', {
    items,
    stripTitle: title,
    cardType: 'mstyle110',
    allowSelection: true,
  });
  const events = collectEvents(strip, 'toggleFavorite', 'toggleTask', 'cardSelection', 'itemSelection');
  // `last()` picks the button in the second row, so an event with the key of the first row would
  // fail.
  for (const name of ['Not a favorite', 'Not completed', 'Choice'])
    await page.getByRole('button', { name }).last().click();
  const itemKey = items[1]?.itemKey;
  // The second row reports index 2, so positions count from 1. "itemSelection" is recorded too but
  // not expected: a tap on a control must not also select its card.
  expect(events).toEqual([
    ['toggleFavorite', { itemKey, relatedObject: title }],
    ['toggleTask', { itemKey, relatedObject: title }],
    ['cardSelection', { itemKey, related: title, index: 2 }],
  ]);
});

// Covers a dark template, a light one that is transparent because of the mode, and one that is
// transparent because of its style. The last one renders no title, so its classes are undefined.
test.each([
  ['mstyle105', undefined, 'background-dark-texture-1', 'card-strip-title dark'],
  ['mstyle101', 'bot', 'container-transparent', 'card-strip-title'],
  ['mstyle136', undefined, 'container-transparent', undefined],
])('%s in mode %j has the background %j and the title classes %j', async (cardType, mode, background, title) => {
  const strip = await show('kx-vkm-card-strip', { items: [], stripTitle: sampleTitle('Team'), cardType, mode });
  expect(strip.firstElementChild?.className).toBe(`vkm-strip card-strip-container ${background}`);
  expect(strip.querySelector('#Team')?.className.replace('strip-head ', '')).toBe(title);
});
