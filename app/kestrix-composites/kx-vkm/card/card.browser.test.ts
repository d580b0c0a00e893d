/*
 * Runs the card element in a real browser page and checks what a user would notice: texts,
 * classes, focus, emitted events and links handed to the phone. Each test builds a sample item,
 * shows a card for it and then reads the DOM or presses its controls. The item's fields hold
 * observables, so a test can change a value after the card is shown and wait for the view to
 * follow. Checks that depend on such an update, or on the phone, poll instead of reading once.
 */
import { observable } from 'kxs/kxobservable';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  loadSampleDefinition,
  sampleActions,
  sampleAvatar,
  sampleCards,
  sampleField,
  sampleItem,
} from '../../../dev/cards/samples/sampleItems.ts';
import { openActionSheet } from '../../../dialogs/dialogUtils.ts';
import type { LayoutField } from '../../../layout/layoutField.ts';
import { applyTheme, collectEvents, press, useElementPage } from '../packPage.testing.ts';
import '../contextual-action-sheet/index.ts';
import './index.ts';

const { show, phone, gestures } = useElementPage();

/**
 * Gives one entry per matching element in document order. A match without text gives '' and no
 * match gives no entry, so the expected arrays also check how many elements there are.
 */
const textsOf = (card: Element, selector: string) =>
  [...card.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) => innerText.trim());

/**
 * Writes into the field's observable and keeps the field object, because a card holds on to the
 * fields it was built with. A missing field or value is skipped silently.
 */
function set(field: LayoutField | undefined, value: unknown): void {
  if (field?.value) field.value.value = value;
}

/**
 * The parent stands for the list row around a card. A click arrives here only if it bubbles out of
 * the card, so the spy shows which taps the card has stopped.
 */
function listenToRowClick({ parentElement }: Element) {
  const tap = vi.fn();
  parentElement?.addEventListener('click', tap);
  return tap;
}

test('a card whose layout lists its fields shows them one below the other', async () => {
  const avatar = sampleField('Boat', { rawDisplayType: 'avatar' });
  // The avatar comes first but must not use up the primary place. Once it is filtered out, index 0
  // is "Boat" (primary), 1 is "Cork" (secondary) and 2 is "Ann" (tertiary).
  const items = [avatar, ...['Boat', 'Cork', 'Ann'].map((value) => sampleField(value))];
  const card = await show('kx-vkm-card', { item: { ...sampleItem('mstyle103', {}), items } });
  const places = ['primary', 'secondary', 'tertiary'].map((name) => `.card-${name}-item`);
  expect(places.map((place) => textsOf(card, place))).toEqual([['Boat'], ['Cork'], ['Ann']]);
});

// The columns are the item's own style, additional slots, card properties and the expected
// classes. The third row shows that `cardType` wins over the item's style, and the last that an
// unknown style has no classes but still shows its title.
test.each([
  ['mstyle100', { widgetItem: 42 }, {}, 'widget-card'],
  ['mstyle100', {}, {}, 'widget-card no-widget'],
  ['mstyle100', {}, { cardType: 'mstyle110' }, 'task-card'],
  [
    'mstyle101',
    {},
    { isChild: true, isSelectable: true },
    'avatar-card child background-dark-texture-3 card-no-border',
  ],
  ['mstyle999', {}, {}, ''],
])('%s with %j and %j has the classes "%s"', async (code, slots, properties, classes) => {
  const card = await show('kx-vkm-card', { item: sampleItem(code, { primaryItem: 'Title', ...slots }), ...properties });
  // Compares the whole string, so the order in which `CardFace` joins the classes matters too.
  expect(card.querySelector('.card-container')?.parentElement?.className).toBe(classes);
  expect(textsOf(card, '.card-primary-item')).toEqual(['Title']);
});

// A percentage is scaled, so 0.7 becomes "70". Text that isn't a number counts as 0, while null
// leaves the gauge without a number.
test.each([
  [42, 'text', '42'],
  [0.7, 'percent', '70'],
  ['none', 'text', '0'],
  [null, 'text', ''],
])('the gauge shows %j of the type %s as %s', async (value, rawDisplayType, number) => {
  const item = sampleItem('mstyle100', { widgetItem: sampleField(value, { rawDisplayType }) });
  const card = await show('kx-vkm-card', { item });
  expect(textsOf(card, '.card-widget')).toEqual([number]);
  // Screen readers would otherwise announce 0 percent.
  expect(card.querySelector('.card-widget')?.ariaHidden).toBe(String(number === ''));
});

test('an account with the packaged layout shows all parts of the design', async () => {
  applyTheme();
  const [item] = await sampleCards('accounts');
  const card = await show('kx-vkm-card', { item });
  // The last entry is one line made of two fields: the amount and its companion, which gets no
  // line of its own.
  expect(textsOf(card, '.card-avatar, .card-lines > :not(.card-action-container)')).toEqual([
    'BC',
    'Ballymore Creamery',
    'Mallow, Co. Cork',
    '€184,000 in 3 opportunities',
  ]);
  // An exact height in CSS pixels, so a change to line heights, spacing or the number of lines
  // fails here.
  expect(card.offsetHeight).toBe(122);
});

test('updates when a list reuses the item for another record', async () => {
  const flag = sampleField(true, { type: 'boolean', label: 'Key account' });
  const slots = {
    primaryItem: 'Kerrigan',
    primaryItemAlternative: 'C-1',
    footerItem: flag,
    tierItem: 'A',
    scoreItem: 0,
  };
  const item = sampleItem('mstyle101', { avatarItem: sampleAvatar('Kerrigan'), ...slots });
  const card = await show('kx-vkm-card', { item });
  // Empty lines stay in the DOM with the class `card-item-empty`, so they have to be left out to
  // get what the user reads.
  const shown = () => textsOf(card, '.card-lines > :not(.card-item-empty)');
  // "C-1" is missing because the primary item has a value. The flag shows its label instead of
  // "true", and a score of 0 counts as a value, which gives "0-A".
  expect(shown()).toEqual(['Kerrigan', 'Key account', '0-A']);

  // An empty primary item brings up its alternative. Without a tier the score disappears as well,
  // and a flag that is false shows nothing, so only "C-1" is left.
  set(item.primaryItem, '');
  set(item.tierItem, '');
  set(flag, false);
  item.syncStatus.value = 'failed';
  await expect.poll(shown).toEqual(['C-1']);
  await expect.element(page.getByRole('img', { name: 'A change didn’t sync' })).toBeVisible();
});

test('child cards have no star and no sync badge, and avatars need the flag `rendered`', async () => {
  await loadSampleDefinition();
  const item = sampleItem('mstyle101', { avatarItem: sampleField('Anna', { rawDisplayType: 'avatar' }) });
  item.syncStatus.value = 'pending';
  // Both cards share one item, so a difference in star and badge can only come from `isChild`.
  const [child, normalCard] = [await show('kx-vkm-card', { item, isChild: true }), await show('kx-vkm-card', { item })];
  // Waits for the star and the badge of the normal card first. Otherwise their absence from the
  // child card could just mean that nothing had been drawn yet.
  await expect.poll(() => normalCard.querySelectorAll('.card-favorite, .card-sync').length).toBe(2);
  expect(child.querySelector('.card-favorite, .card-sync, .card-avatar')).toBeNull();
});

test('buttons and links emit events, and their taps don’t reach the row', async () => {
  await loadSampleDefinition();
  // A number with the do-not-contact flag gives no link, and neither does the empty email address.
  // The phone number is then the only link, which `getByRole('link')` below relies on, since a
  // click needs exactly one match.
  const doNotContactField = sampleField('087 1', { dncFlag: observable(true) });
  const item = sampleItem('mstyle110', {
    tertiarySubItem: 'OPEN',
    phoneItem: '021 5',
    mobileItem: doNotContactField,
    emailItem: '',
  });
  const card = await show('kx-vkm-card', { item, isSelectable: true, index: 2 });
  const events = collectEvents(card, 'cardToggleTask', 'cardToggleFavorite', 'cardSelection', 'cardContextualAction');
  const row = listenToRowClick(card);
  // The second click must not reopen the task.
  await page.getByRole('button', { name: 'Not completed' }).dblClick();
  // The index 2 is shown as 3, because positions are counted from 1 for the user.
  for (const name of ['Not a favorite', 'Choice #3']) await press(name);
  await page.getByRole('link').click();

  const { itemKey } = item;
  // The double click adds a single `cardToggleTask`. The selection reports position 3, not index
  // 2.
  expect(events).toEqual([
    ['cardToggleTask', { itemKey }],
    ['cardToggleFavorite', { itemKey }],
    ['cardSelection', { itemKey, index: 3 }],
    ['cardContextualAction', { itemKey, action: { id: 'CALL', value: 'CALL', actionTargetValue: '021 5' } }],
  ]);
  expect(row).not.toHaveBeenCalled();
  // The button keeps the focus, but can't be pressed again.
  const button = card.querySelector<HTMLElement>('.card-selection-container');
  // Focus comes before the selection, to prove that selecting the card doesn't take the focus
  // away.
  button?.focus();
  card.selected = true;
  await expect.poll(() => button?.ariaDisabled).toBe('true');
  // `aria-disabled` doesn't block clicks as `disabled` would, so this click still reaches the
  // handler, which must ignore it. The count stays at 4.
  button?.click();
  expect([document.activeElement, events.length]).toEqual([button, 4]);
});

test('buttons of suggestions emit the action and the item’s key, and buttons of proposals only the action', async () => {
  const [item, stripTitle] = [sampleItem('mstyle136', {}), { name: 'suggestions' }];
  const suggestion = collectEvents(await show('kx-vkm-card', { item, stripTitle }), 'cardButtonAction');
  const proposal = collectEvents(await show('kx-vkm-card', { item: sampleItem('mstyle133', {}) }), 'cardButtonAction');
  await press('Dismiss');
  await press('Share');
  const action = (id: string) => ({ id, value: id, actionTargetValue: id });
  // The order comes from joining the two lists, not from the time of the taps.
  expect([...suggestion, ...proposal].map(([, detail]) => detail)).toEqual([
    { action: action('dismissSuggestion'), itemKey: item.itemKey, related: stripTitle },
    { action: action('shareAction') },
  ]);
});

test('the menu emits the chosen action, even if it loads after the tap', async () => {
  const item = sampleItem('mstyle111', { primaryItem: 'Kerrigan' });
  item.contextualActions.value = sampleActions;
  const events = collectEvents(await show('kx-vkm-card', { item }), 'cardContextualAction');
  await press('Actions');
  // The sheet is added only after the tap, so the request to open the menu has to wait for it.
  await show('kx-vkm-contextual-action-sheet');
  await page.getByText('Edit', { exact: true }).click();
  expect(events).toEqual([['cardContextualAction', { action: sampleActions[1], itemKey: item.itemKey }]]);
  expect(JSON.stringify(gestures()[0])).toContain('card_open_contextual_actions');
});

test('a tap on an address opens the map, and reaches the row too', async () => {
  const row = listenToRowClick(
    await show('kx-vkm-card', { item: sampleItem('mstyle108', { addressItem: '#12 Main St' }) }),
  );
  await press('#12 Main St');
  // The "#" must be encoded as %23, or the rest of the address would be read as the URL's
  // fragment.
  await expect.poll(() => phone().links.opened).toEqual(['geo:0,0?q=%2312 Main St']);
  expect(row).toHaveBeenCalledOnce();
});

test('sanitizes a note, and opens its links outside the app', async () => {
  // An attachment's content is Base64, hence `btoa`. The markup mixes what must go (an event
  // attribute and a script) with what must stay (bold text and a link).
  const markup = '<b on-click="[[x]]">Hi</b><script>x()</script> <a href="https://example.com/a">plans</a>';
  const primaryItem = sampleField(btoa(markup), { rawDisplayType: 'attachment' });
  const card = await show('kx-vkm-card', { item: sampleItem('mstyle114', { primaryItem }) });
  expect(card.querySelector('.vkm-rich-text b')?.outerHTML).toBe('<b>Hi</b>');
  expect(card.querySelector('script')).toBeNull();
  await page.getByRole('link', { name: 'plans' }).click();
  await expect.poll(() => phone().links.opened).toEqual(['https://example.com/a']);
});

test('the action sheet shows the card that it was last opened with', async () => {
  for (const primaryItem of ['First', 'Second']) {
    const options = { displayCard: true, cardItem: sampleItem('mstyle111', { primaryItem }) };
    openActionSheet({ items: [{ label: 'Open' }], callback: () => {}, options });
    // Expects exactly one title, so in the second round the card "First" must be gone and not
    // merely be joined by "Second".
    await expect.poll(() => textsOf(document.body, '.card-primary-item'), { timeout: 20_000 }).toEqual([primaryItem]);
  }
});
